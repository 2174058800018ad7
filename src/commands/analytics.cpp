/*
 * Writes the player's group for an experiment straight into the savegame, where it replaces an
 * earlier assignment; VARIANT may be any whole number from 0.
 */
#include "commands/commands.h"
#include "savegame/records/savegame.h"

namespace {

void JoinExperiment(Contexts& contexts, const Arguments& words)
{
    contexts.app.savegame()->Data.ExperimentsSavegame.Assignments[int32_t(words.Named<Experiment>(0))] =
        words.Integer(1);
}

const SetupCommands kAnalyticsCommands{
    {"experiment NAME VARIANT", "joins an experiment (1) or its control group (0); most take effect at the next start",
     JoinExperiment},
};

} // namespace
