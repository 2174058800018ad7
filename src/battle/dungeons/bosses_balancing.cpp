/*
 * Multiplies a boss's hit points and damage by 1.2 per level, on top of the general unit
 * multipliers of Balancing.
 */
#include "battle/dungeons/bosses_balancing.h"

#include "ages/balancing.h"
#include "unlocks/unlocks.h"

namespace {

constexpr double kGrowth = 1.2; // from one level to the next

} // namespace

// Level 0 contributes a factor of 1, level 3 one of 1.2 * 1.2 * 1.2 = 1.728.
double BossesBalancing::GetBossHpMulti(const GameContext& game, int32_t difficulty)
{
    return std::pow(kGrowth, difficulty) *
           Balancing::UnitHpMultiplier(game, 0, TimeLineCountUnlocks::DungeonBosses, false, 0);
}

double BossesBalancing::GetBossDmgMulti(const GameContext& game, int32_t difficulty)
{
    return std::pow(kGrowth, difficulty) *
           Balancing::UnitDamageMultiplier(game, 0, TimeLineCountUnlocks::DungeonBosses, false, 0);
}
