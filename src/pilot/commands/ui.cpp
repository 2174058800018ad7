/*
 * Opens a unique view by its template, or a speech bubble, by handing a command's words to the
 * interface's own functions.
 */
#include "pilot/commands/commands.h"
#include "ui/popup.h"
#include "ui/unique_views.h"

namespace {

void OpenTemplate(Contexts& contexts, const Arguments& words) { OpenUniqueView(contexts.ui, words.rest(0)); }

void SaySomething(Contexts& contexts, const Arguments& words)
{
    // The third word and all after it are the text.
    OpenSpeechBubble(contexts, words.rest(2), {float(words.number(0)), float(words.number(1))});
}

const SetupCommands kUiCommands{
    {"open TEMPLATE…", "a unique view, whether the game would or not", OpenTemplate},
    {"say X Y TEXT…", "a speech bubble at a place of the canvas", SaySomething},
};

} // namespace
