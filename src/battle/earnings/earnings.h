// Earnings: what a battle earns. It collects in caches, one for each currency, and is paid out after the fight.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// The cache of the running battle; nullptr when it earns none of this currency.
GameEntity* FindBattleCache(GameContext& game, CurrencyType type);
/// The first battle always earns something, unless the player gave up.
void AddConsolation(GameContext& game);
/// Adds the skulls to the report of the battle's end.
void ReportSkulls(GameContext& game);
/// Everything that was earned is paid out, and the battle's session ends.
void CollectBattleRewards(GameContext& game);

class BattleRewardsFeature final : public ecs::Feature {
public:
    explicit BattleRewardsFeature(Contexts& contexts);
};
