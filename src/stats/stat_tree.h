// Stat tree: all stats. Each unit's damage is below the damage of its side, every speed below the speed of the battle,
// and a source of a node also raises those below it. Features never touch the nodes; they make a source:
//     GameEntity& card = game.CreateEntity();
//     card.AddStatId({StatType::UnitDamageMultiplier});
//     card.AddMultiplier(1.2); // or AddIncreaseFactor(0.2), which adds up with others
//     card.isApply(true); // a source counts while it has `Apply`
#pragma once

#include "ecs/stat_id.h"
#include "ecs/system.h"

class Contexts;
class GameContext;
class GameEntity;

/// nullptr: there is no such stat.
GameEntity* GetStatNode(const GameContext& game, const StatId& id);

// For a stat that doesn't exist, these return a neutral value and log an error.

/// The product of everything that raises this stat.
double GetTotalMultiplier(const GameContext& game, const StatId& id);
/// 0.05 for a total of 1.05.
double GetStatChance(const GameContext& game, const StatId& id);
/// The base value times everything that raises it, such as the health of the player's stronghold.
double GetStatValue(const GameContext& game, const StatId& id);
double GetStatBaseValue(const GameContext& game, const StatId& id);

/// The stat of one of the three units of a side.
StatId OfUnit(StatType type, int32_t unitIdx, bool isPlayer);
/// The unit's own node, if it has one, otherwise that of its side.
StatId OfUnit(StatType type, const GameEntity& fighter);

/// Whether it is below the speed of the player's battles. That affects the enemy's units as well.
bool IsBattleSpeedChild(StatType type);
/// Chances and critical damage add up along the tree; all others multiply.
bool IsIncreaseFactor(StatType type);

class StatTreeFeature final : public ecs::Feature {
public:
    explicit StatTreeFeature(Contexts& contexts);
};

/// Computes the tree again whenever a source changes, and reports the player's new totals in `StatUpdate`.
class StatsCalculateFeature final : public ecs::Feature {
public:
    explicit StatsCalculateFeature(Contexts& contexts);
};
