// Rewards: entities with a type, an amount, and what the kind needs. They are granted in the frame in which they, or an
// owner that lists them as `Reward` or `Rewards`, are flagged `Claim`.
#pragma once

#include "config/reward_config.h"
#include "ecs/reference.h"
#include "ecs/system.h"

class Contexts;
using GameEntityRef = ecs::Ref<GameEntity>;

/// From a text such as "currency-Gems", "card-LuckySock" or "progress-3-2-7" (timeline, age, battle). nullptr when it
/// can't be read, or was granted at once.
GameEntity* CreateReward(Contexts& contexts, const Reward& reward);
/// The rewards of those texts that can be read.
std::vector<GameEntityRef> CreateRewards(Contexts& contexts, std::span<const Reward> rewards);

/// Destroys it in the next frame: chests and badges that are claimed in this one are granted only then.
void EndReward(GameEntity& reward);
/// Destroys an entity with its `Rewards`, which aren't granted.
void DestroyWithRewards(GameEntity& owner);

/// The coins that the player earns at present in so many seconds of battle.
double GetInstantCoins(const GameContext& game, double seconds);

class RewardFeature final : public ecs::Feature {
public:
    explicit RewardFeature(Contexts& contexts);
};
