// Experiments: some players get a changed game. The device itself decides who, so that no server has to be asked.
#pragma once

#include "ecs/enums.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

class AppContext;

/// Whether this player gets the changed game.
bool IsExperimentActive(const AppContext& app, Experiment experiment);
/// The variant of a player who takes part, 0 for those who keep the unchanged game to compare with.
std::optional<int32_t> TryGetExperimentVariant(const AppContext& app, Experiment experiment);

/// A number from the text form of a savegame's id: the seed of its player's draws, the same on every device.
int32_t GetStableHashCode(std::string_view guid);

/// The variants that a player with this seed gets in the experiments that run; 0 is the unchanged game.
std::map<Experiment, int32_t> GetPossibleAssignments(int32_t seed);

/// For each experiment's number a draw from 0 up to 1. Experiments that ended keep their draw: those of the others must
/// not change.
std::vector<double> CreateDraws(int32_t seed);
/// `audience` is the share of all players who take part. Empty for the others.
std::optional<int32_t> TryGetVariant(double draw, double audience, int32_t variantCount);
