#include "commands/commands.h"
#include "savegame/records/savegame.h"

namespace {

void JoinExperiment(Contexts& contexts, const Arguments& words)
{
    contexts.app.savegame()->Data.ExperimentsSavegame.Assignments[int32_t(words.named<Experiment>(0))] =
        words.integer(1);
}

const SetupCommands kAnalyticsCommands{
    {"experiment NAME VARIANT", "1 joins it, 0 its control group; most count from the next start", JoinExperiment},
};

} // namespace
