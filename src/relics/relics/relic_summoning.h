// Relic summoning: the workshop sells one draw or ten for shards.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

bool IsRelicPackage(const GameEntity& entity);
/// The package to which the badge and the tutorial point.
bool IsLargeRelicPackage(const GameEntity& entity);
/// The workshop has a badge while the player can pay the large package and hasn't seen that.
void UpdateRelicSummoningNotification(GameContext& game);

class RelicSummoningFeature final : public ecs::Feature {
public:
    explicit RelicSummoningFeature(Contexts& contexts);
};
