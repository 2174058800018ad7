/*
 * Looks up experiment assignments in the savegame by the enum's number; nothing is drawn or stored
 * here.
 */
#include "analytics/experiments.h"

#include "savegame/records/savegame.h"

bool IsExperimentActive(const AppContext& app, Experiment experiment)
{
    // An empty optional compares as less than 0, so a player without an assignment is not active.
    return TryGetExperimentVariant(app, experiment) > 0;
}

std::optional<int32_t> TryGetExperimentVariant(const AppContext& app, Experiment experiment)
{
    const int32_t* variant = app.savegame()->Data.ExperimentsSavegame.Assignments.find(int32_t(experiment));
    return variant ? std::optional(*variant) : std::nullopt;
}
