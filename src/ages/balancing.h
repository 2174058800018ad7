// Balancing: how the main game grows with ages and timelines. The rules are exact: prices and strengths are shown to
// the last digit.
#pragma once

#include "ecs/contexts.h"

/// Ages, timelines and units count from 0. For the enemy, the age is the number of the battle.
namespace Balancing {

double TimeLineDifficultyMulti(int timeLineIdx);
double GetAgeMultiplier(int ageIdx);
double UnitDamageMultiplier(const GameContext& game, int ageIdx, int timeLineIdx, bool isPlayer, int unitIdx);
double UnitHpMultiplier(const GameContext& game, int ageIdx, int timeLineIdx, bool isPlayer, int unitIdx);
double UnitUnlockCost(int unitIdx, int ageIdx, int timeLineIdx);
int UnitFoodCost(int unitIdx, int ageIdx, int timeLineIdx);
double GetCoinsPerKill(int unitIdx, int ageIdx);

double EnemyStrongholdBaseHp(int ageIdx, int timeLineIdx);
/// With what the enemy's stats add.
double EnemyStrongholdHp(GameContext& game, int ageIdx, int timeLineIdx);
double GetCoinsPerBaseHit(GameContext& game, double damage, int ageIdx, int timeLineIdx);

double StrongholdHpUpgradeCost(int level, int ageIdx);
double PlayerStrongholdHp(int level, int ageIdx);
double FoodProductionUpgradeCost(int level);
double FoodProduction(int level); ///< per second

} // namespace Balancing

/// Makes prices and gifts look as if people had chosen them.
double RoundToNearestFive(double value);
