// Stat tree: all stats. Each unit's damage hangs under the damage of its side, every speed under the speed of the
// battle, and what makes a node higher also lifts those below it. Features never touch the nodes; they make a source:
//     GameEntity& card = game.CreateEntity();
//     card.AddStatId({StatType::UnitDamageMultiplier});
//     card.AddMultiplier(1.2); // or AddIncreaseFactor(0.2), which adds up with others
//     card.isApply(true);
#pragma once

#include "ecs/stat_id.h"
#include "ecs/system.h"

class Contexts;
class GameContext;
class GameEntity;

/// nullptr: there is no such stat.
GameEntity* GetStatNode(const GameContext& game, const StatId& id);

// A stat that doesn't exist changes nothing, and leaves a word in the log.

/// All that makes this stat higher, multiplied.
double GetTotalMultiplier(const GameContext& game, const StatId& id);
/// 0.05 for a total of 1.05.
double GetStatChance(const GameContext& game, const StatId& id);
/// The base value with all that makes it higher, such as the health of the player's stronghold.
double GetStatValue(const GameContext& game, const StatId& id);
double GetStatBaseValue(const GameContext& game, const StatId& id);

/// Of one of the three units of a side.
StatId OfUnit(StatType type, int32_t unitIdx, bool isPlayer);
/// Of the unit's own node, if it has one, otherwise of its side.
StatId OfUnit(StatType type, const GameEntity& fighter);

/// These hang under the speed of the player's battles, the enemy's units as well.
bool IsBattleSpeedChild(StatType type);
/// Chances and critical damage add up along the tree; all others multiply.
bool IsIncreaseFactor(StatType type);

class StatTreeFeature final : public ecs::Feature {
public:
    explicit StatTreeFeature(Contexts& contexts);
};

/// Folds the sources into the tree whenever one changes, and tells of the player's new totals by `StatUpdate`.
class StatsCalculateFeature final : public ecs::Feature {
public:
    explicit StatsCalculateFeature(Contexts& contexts);
};
