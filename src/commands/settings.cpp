/*
 * Marks the game as rated by setting a flag in the UI context, without showing any dialog.
 */
#include "commands/commands.h"

namespace {

void SetRated(Contexts& contexts, const Arguments&) { contexts.ui.isRated(true); }

const SetupCommands kSettingsCommands{
    {"rated", "the game no longer asks for a rating after the first victories", SetRated},
};

} // namespace
