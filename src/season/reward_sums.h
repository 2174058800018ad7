// Reward sums: the rewards of many tiers as one list, with each reward only once.
#pragma once

#include "ecs/contexts.h"

struct Reward;

/// The amounts may differ.
bool AreSameRewards(const GameEntity& a, const GameEntity& b);
/// What it gives, without the source that is reported.
GameEntity& CopyRewardEntity(GameContext& game, const GameEntity& reward);
/// Adds its amount to the same reward in the list. Without one, adds a copy.
void AddRewardEntityToList(GameContext& game, std::vector<GameEntityRef>& list, const GameEntity& reward);

/// The reward's worth, or the reward itself when it has none.
Reward InGems(Contexts& contexts, const Reward& reward);
/// An entity whose `Rewards` are these, summed up and ready to be claimed; rewards for something that is complete
/// already become gems.
GameEntity& CreateLeftoverRewards(Contexts& contexts, std::span<const Reward> rewards);
