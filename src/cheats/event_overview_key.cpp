/*
 * Listens for F2 and opens the events overview; the listener is created once at set-up, and
 * without the debug option it doesn't exist, so the key does nothing.
 */
#include "cheats/event_overview_key.h"

#include "host/engine.h"
#include "ui/unique_views.h"

namespace {

class EventOverviewKey final : public host::Behaviour, public host::IShortcuts {
public:
    explicit EventOverviewKey(UiContext& ui) : ui_(ui) {}

private:
    void OnShortcut(const host::Key& key) override
    {
        if (key.name == "F2") OpenUniqueView(ui_, "EventsOverviewUiView");
    }
    UiContext& ui_;
};

} // namespace

void EventOverviewCheatViewSystem::Initialize()
{
    if (host::engine().options().debugBuild) host::Object::Create("EventOverviewKey").Add<EventOverviewKey>(ui);
}
