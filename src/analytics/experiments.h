// Experiments: some players get a changed game. Who they are is drawn when their savegame begins
// (savegame/experiment_draws.h).
#pragma once

#include "ecs/enums.h"

#include <cstdint>
#include <optional>

class AppContext;

/// Whether this player gets the changed game.
bool IsExperimentActive(const AppContext& app, Experiment experiment);
/// The variant of a player who takes part, 0 for those who keep the unchanged game to compare with.
std::optional<int32_t> TryGetExperimentVariant(const AppContext& app, Experiment experiment);
