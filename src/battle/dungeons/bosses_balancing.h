// Balancing of bosses: how those of the dungeon grow.
#pragma once

#include "ecs/contexts.h"

/// `difficulty` is the level of the dungeon, the first being 0.
namespace BossesBalancing {

double GetBossHpMulti(const GameContext& game, int32_t difficulty);
double GetBossDmgMulti(const GameContext& game, int32_t difficulty);

} // namespace BossesBalancing
