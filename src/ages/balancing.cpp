#include "ages/balancing.h"

#include "app/game_mode.h"
#include "host/errors.h"

#include <cmath>

namespace Balancing {

namespace {

constexpr int kFoodCosts[]{3, 5, 7, 8, 9, 10}; // of the first unit, by age
/// More health for the player's first unit, and more damage for the enemy's second. Single precision, widened.
constexpr double kFirstAgeFactor = 1.1f;

double EnemyTimeLine(int timeLineIdx) { return timeLineIdx < 1 ? 1 : TimeLineDifficultyMulti(timeLineIdx); }

/// For the enemy, this is only the first battle; for the player, every battle before the first evolution. Races have
/// it, too, but no story event.
bool IsFirstAge(const GameContext& game, int ageIdx, int timeLineIdx)
{
    return ageIdx == 0 && timeLineIdx == 0 && !IsGameMode(game, GameMode::EventStory);
}

} // namespace

double TimeLineDifficultyMulti(int timeLineIdx) { return std::pow(1.2, timeLineIdx - 1); }
double GetAgeMultiplier(int ageIdx) { return std::pow(3.0, ageIdx); }

double UnitDamageMultiplier(const GameContext& game, int ageIdx, int timeLineIdx, bool isPlayer, int unitIdx)
{
    if (isPlayer) return GetAgeMultiplier(ageIdx);
    if (unitIdx == 1 && IsFirstAge(game, ageIdx, timeLineIdx)) return kFirstAgeFactor;
    return EnemyTimeLine(timeLineIdx) * GetAgeMultiplier(ageIdx);
}

double UnitHpMultiplier(const GameContext& game, int ageIdx, int timeLineIdx, bool isPlayer, int unitIdx)
{
    if (!isPlayer) return EnemyTimeLine(timeLineIdx) * GetAgeMultiplier(ageIdx);
    return unitIdx == 0 && IsFirstAge(game, ageIdx, timeLineIdx) ? kFirstAgeFactor : GetAgeMultiplier(ageIdx);
}

double UnitUnlockCost(int unitIdx, int ageIdx, int timeLineIdx)
{
    const double base = unitIdx == 1 ? 200 : unitIdx == 2 ? 525 : 0;
    return std::nearbyint(base * std::pow(8.0, ageIdx) * std::pow(1.01, timeLineIdx));
}

/// The floats belong to the rule: with doubles alone, some costs would be rounded the other way.
int UnitFoodCost(int unitIdx, int ageIdx, int timeLineIdx)
{
    constexpr double kFactors[]{1, 1.666666, 2.3333333};
    if (unitIdx < 0 || unitIdx > 2) throw host::ArgumentOutOfRangeError("unitIdx");
    if (ageIdx < 0 || ageIdx > 5) throw host::ArgumentOutOfRangeError("ageIdx");
    const float timeLine = float(timeLineIdx) * 0.03f + 1;
    return int(std::nearbyint(float(kFoodCosts[ageIdx] * kFactors[unitIdx] * double(timeLine))));
}

double GetCoinsPerKill(int unitIdx, int ageIdx)
{
    const double coins = unitIdx == 0 ? 12 : unitIdx == 1 ? 16 : unitIdx == 2 ? 20 : 0;
    return coins * std::pow(8.0, ageIdx);
}

double EnemyStrongholdBaseHp(int ageIdx, int timeLineIdx)
{
    return 500 * GetAgeMultiplier(ageIdx) * EnemyTimeLine(timeLineIdx);
}

double EnemyStrongholdHp(GameContext& game, int ageIdx, int timeLineIdx)
{
    constexpr int32_t kEnemy = 1;
    const GameEntity* node =
        game.contexts().UniqueStatNodesByStatId.Find({StatType::StrongholdHealth, StatLayerType::All, kEnemy});
    return EnemyStrongholdBaseHp(ageIdx, timeLineIdx) * (node ? node->totalMultiplier() : 1);
}

double GetCoinsPerBaseHit(GameContext& game, double damage, int ageIdx, int timeLineIdx)
{
    return std::pow(2.f, float(3 * ageIdx)) * 500.f / EnemyStrongholdHp(game, ageIdx, timeLineIdx) * damage;
}

double StrongholdHpUpgradeCost(int level, int ageIdx)
{
    return std::pow(1.2, level) * (std::pow(8.f, float(ageIdx)) * 40.f);
}

double PlayerStrongholdHp(int level, int ageIdx)
{
    if (ageIdx == 0 && level <= 15) return level + 2;
    return std::pow(1.15, level) * (2.f * std::pow(3.f, float(ageIdx)));
}

double FoodProductionUpgradeCost(int level) { return 10.5 * std::pow(1.18, level) - 0.5; }
double FoodProduction(int level) { return 0.18 + 0.02 * level; }

} // namespace Balancing

double RoundToNearestFive(double value) { return std::nearbyint(value / 5) * 5; }
