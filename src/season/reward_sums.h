// Reward sums: the rewards of many tiers as one list, each thing once.
#pragma once

#include "ecs/contexts.h"

struct Reward;

/// Whatever their amounts.
bool AreSameRewards(const GameEntity& a, const GameEntity& b);
/// Adds its amount to the same reward in the list, or else a copy.
void AddRewardEntityToList(GameContext& game, std::vector<GameEntityRef>& list, const GameEntity& reward);

/// The reward's worth, or the reward itself when it has none.
Reward InGems(Contexts& contexts, const Reward& reward);
/// An entity whose `Rewards` are these, summed up and ready to be claimed; what the player has at its best already
/// becomes gems.
GameEntity& CreateLeftoverRewards(Contexts& contexts, std::span<const Reward> rewards);
/// With all that it lists.
void DestroyRewardSum(GameEntity& sum);
