// The tree of all stats: each node multiplies what stands above it.
#pragma once

#include "ecs/stat_id.h"

class GameContext;

/// All that makes this stat higher, multiplied. 1 for a stat that doesn't exist, and a word in the log.
double GetTotalMultiplier(const GameContext& game, const StatId& id);
/// The same times what the stat begins with.
double GetStatValue(const GameContext& game, const StatId& id);
