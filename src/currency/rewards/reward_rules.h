// Reward rules: what a reward is called, whether the player can use it yet, and what he gets when he can't use it any
// more.
#pragma once

#include "ecs/enums.h"

#include <string>

class GameContext;
class GameEntity;
class RewardConfig;

/// Turns the reward into gems, in place. False for kinds that have no worth in gems.
bool TryConvertRewardToGems(GameEntity& reward);
/// The same for the entity's `Reward`.
bool TryConvertNestedRewardToGems(const GameEntity& owner);

/// The feature that it is for is open.
bool IsRewardTypeUnlocked(const GameEntity& reward);
/// It is for something that can't get any better.
bool IsRewardMaxed(const GameEntity& reward);

/// "<gem> 50", "3 cards". `event`: whose boosts and coins they are.
std::string FormatRewardString(const GameEntity& reward, const GameEntity* event = nullptr);
std::string FormatRewardString(GameContext& game, RewardConfig& config, const GameEntity* event = nullptr);
