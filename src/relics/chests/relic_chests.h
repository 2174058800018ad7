// Relic chests: each holds some draws with odds of its own, and waits until the player opens it. Each story event has
// its chest, with an ultimate relic that no other gives.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct RelicChestConfig;

const RelicChestConfig* findRelicChestConfig(const GameContext& game, RelicChestType type);
/// None of those that only this chest gives can take another copy. So it is with a chest that has none.
bool AreUltimateRelicsMaxed(GameContext& game, const RelicChestConfig& chest);

/// One that the player owns; `Claim` opens it. nullptr for a type that the configuration doesn't know.
GameEntity* CreateRelicChest(GameContext& game, RelicChestType type);

/// Strikes the running story's chest from all lists of rewards, once it has nothing left of its own.
void CheckChestRewards(GameContext& game);

class RelicChestsFeature final : public ecs::Feature {
public:
    explicit RelicChestsFeature(Contexts& contexts);
};
