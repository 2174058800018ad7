// Reward rules: whether a reward is of use to the player yet, and what comes in its place when it isn't any more.
#pragma once

class GameEntity;

/// Turns the reward into gems, in place. False for kinds that have no worth in gems.
bool TryConvertRewardToGems(GameEntity& reward);
/// The same for the entity's `Reward`.
bool TryConvertNestedRewardToGems(const GameEntity& owner);

/// Whether the feature of the reward is open.
bool IsRewardTypeUnlocked(const GameEntity& reward);
/// Whether it is for something that is complete already.
bool IsRewardMaxed(const GameEntity& reward);
