// Relic chests: each holds some draws with odds of its own, and waits until the player opens it. Each story event has
// its chest, with an ultimate relic that no other gives.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct RelicChestConfig;

const RelicChestConfig* FindRelicChestConfig(const GameContext& game, RelicChestType type);
/// True when no relic that only this chest gives can take another copy, or when it has none of its own.
bool AreUltimateRelicsMaxed(GameContext& game, const RelicChestConfig& chest);

/// Makes a chest that the player owns; `Claim` opens it. nullptr for a type that the configuration doesn't know.
GameEntity* CreateRelicChest(GameContext& game, RelicChestType type);

/// Removes the running story's chest from all rewards but the wheel's once all of its own relics are complete.
void CheckChestRewards(GameContext& game);

class RelicChestsFeature final : public ecs::Feature {
public:
    explicit RelicChestsFeature(Contexts& contexts);
};
