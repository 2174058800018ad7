// Upgrades: what the player buys for the present age, more food in each battle and a stronger stronghold. Each upgrade
// is an entity with its level and the price of the next one:
// contexts.game.GetEntityWithUpgradeStat(StatType::FoodProduction)
#pragma once

#include "ecs/enums.h"
#include "ecs/system.h"

class Contexts;
class GameContext;

/// Coins for the step from this level to the next.
double GetUpgradePrice(const GameContext& game, StatType stat, int32_t level);
/// The stat's base value at this level.
double GetUpgradeBaseValue(const GameContext& game, StatType stat, int32_t level);

class UpgradesFeature final : public ecs::Feature {
public:
    explicit UpgradesFeature(Contexts& contexts);
};
