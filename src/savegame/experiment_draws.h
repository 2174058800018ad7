// Experiment draws: which players get a changed game. The device draws them, so that no server has to be asked.
#pragma once

#include "ecs/enums.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

/// A number from the text form of a savegame's id: the seed of its player's draws, the same on every device.
int32_t GetStableHashCode(std::string_view guid);

/// The variants that a player with this seed gets in the experiments that run; 0 is the unchanged game.
std::map<Experiment, int32_t> GetPossibleAssignments(int32_t seed);

/// For each experiment's number a draw from 0 up to 1. Experiments that ended keep their draw: those of the others must
/// not change.
std::vector<double> CreateDraws(int32_t seed);
/// `audience` is the share of all players who take part. Empty for the others.
std::optional<int32_t> TryGetVariant(double draw, double audience, int32_t variantCount);
