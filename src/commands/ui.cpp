/*
 * Opens a view by its template name for the set-up commands: an event's panel needs an event that
 * would open with it, while another name goes straight to the unique views.
 */
#include "commands/commands.h"
#include "events/panels.h"
#include "host/errors.h"
#include "ui/unique_views.h"

namespace {

void OpenTemplate(Contexts& contexts, const Arguments& words)
{
    const std::string name = words.Rest(0);
    if (!IsEventPanel(name)) return void(OpenUniqueView(contexts.ui, name));
    GameEntity* event = TryGetEventWithPanel(contexts.game, name);
    if (!event) throw host::ArgumentError("no event would open with " + name + " now");
    OpenEventPanel(contexts.ui, *event);
}

const SetupCommands kUiCommands{
    {"open TEMPLATE…", "opens a unique view, even when the game wouldn't", OpenTemplate},
};

} // namespace
