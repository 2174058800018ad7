/*
 * Gives the strengths, prices and rewards of a story event. Formulas shared with the main game are
 * passed on to `Balancing`, with timeline 0 where one is asked for, which leaves the timeline
 * factor at 1. Unlocks, food and both upgrade prices follow numbers kept here.
 */
#include "ages/event_battle_balancing.h"

#include "ages/balancing.h"
#include "host/errors.h"

#include <cmath>

namespace EventBattleBalancing {

double UnitHpMultiplier(int ageIdx, bool, int) { return Balancing::GetAgeMultiplier(ageIdx); }
double UnitDamageMultiplier(int ageIdx, bool, int) { return Balancing::GetAgeMultiplier(ageIdx); }
double GetCoinsPerKill(int unitIdx, int ageIdx) { return Balancing::GetCoinsPerKill(unitIdx, ageIdx); }

// In age 1, unit 2 costs 1550 * 8 = 12400. Index 0 and unknown indices cost 0.
double UnitUnlockCost(int unitIdx, int ageIdx)
{
    const double base = unitIdx == 1 ? 525 : unitIdx == 2 ? 1550 : 0;
    return std::nearbyint(base * std::pow(8.0, ageIdx));
}

// The rounding makes up for the shortened factors: in age 1, unit 2 gives 6 * 2.3333333, just
// below 14, and costs 14.
int UnitFoodCost(int unitIdx, int ageIdx)
{
    constexpr int kFirst[]{3, 6, 8};
    constexpr double kFactors[]{1, 1.666666, 2.3333333};
    if (ageIdx < 0 || ageIdx > 2) throw host::ArgumentOutOfRangeError("ageIdx");
    if (unitIdx < 0 || unitIdx > 2) throw host::ArgumentOutOfRangeError("unitIdx");
    return int(std::nearbyint(float(kFirst[ageIdx] * kFactors[unitIdx])));
}

double EnemyStrongholdHp(GameContext& game, int ageIdx) { return Balancing::EnemyStrongholdHp(game, ageIdx, 0); }

double GetCoinsPerBaseHit(GameContext& game, double damage, int ageIdx)
{
    return Balancing::GetCoinsPerBaseHit(game, damage, ageIdx, 0);
}

// In age 0, level 0 costs 40 and level 1 costs 50; one age more multiplies this by 8.
double StrongholdHpUpgradeCost(int level, int ageIdx)
{
    return std::pow(1.25, level) * (std::pow(8.f, float(ageIdx)) * 40.f);
}

double PlayerStrongholdHp(int level, int ageIdx) { return Balancing::PlayerStrongholdHp(level, ageIdx); }
double FoodProductionUpgradeCost(int level) { return 15.5 * std::pow(1.14, level) - 0.5; }
double FoodProduction(int level) { return Balancing::FoodProduction(level); }

} // namespace EventBattleBalancing

// The weights needn't add up to 1: 10 with weight 1 and 20 with weight 3 give 2.5 + 15 = 17.5. An
// empty list gives 0.
float GetWeightedAverage(std::span<const WeightedValue> values)
{
    float weights = 0, average = 0;
    for (const WeightedValue& entry : values) weights += entry.weight;
    for (const WeightedValue& entry : values) average += entry.value * (entry.weight / weights);
    return average;
}
