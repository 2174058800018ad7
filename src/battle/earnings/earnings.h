// Earnings: what a battle earns. It piles up in caches, one for each currency, and is paid out after the fight.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Of the running battle; nullptr when it earns none of this currency.
GameEntity* findBattleCache(GameContext& game, CurrencyType type);
/// Nobody goes home from his first battle with nothing, unless he gave up.
void AddConsolation(GameContext& game);
/// Everything that was earned is paid out, and the battle's session ends.
void CollectBattleRewards(GameContext& game);

class BattleRewardsFeature final : public ecs::Feature {
public:
    explicit BattleRewardsFeature(Contexts& contexts);
};
