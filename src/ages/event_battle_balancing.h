// Balancing of story events: how one grows with its three ages. The main game has formulas of its own.
#pragma once

#include "ecs/contexts.h"

/// Ages and units count from 0. For the enemy, the age is the number of the battle.
namespace EventBattleBalancing {

double UnitHpMultiplier(int ageIdx, bool isPlayer, int unitIdx);
double UnitDamageMultiplier(int ageIdx, bool isPlayer, int unitIdx);
double GetCoinsPerKill(int unitIdx, int ageIdx);
double UnitUnlockCost(int unitIdx, int ageIdx);
int UnitFoodCost(int unitIdx, int ageIdx);

double EnemyStrongholdHp(GameContext& game, int ageIdx);
double GetCoinsPerBaseHit(GameContext& game, double damage, int ageIdx);

double StrongholdHpUpgradeCost(int level, int ageIdx);
double PlayerStrongholdHp(int level, int ageIdx);
double FoodProductionUpgradeCost(int level);
double FoodProduction(int level); ///< per second

} // namespace EventBattleBalancing

struct WeightedValue {
    float value;
    float weight;
};
/// No rule needs it yet.
float GetWeightedAverage(std::span<const WeightedValue> values);
