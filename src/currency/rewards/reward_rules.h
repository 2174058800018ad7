// Reward rules: what a reward is called, whether the player can use it yet, and what replaces it when it is of no more
// use.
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

/// Gems for a copy that the player can't use any more.
double GetCardRarityConversionAmount(const GameContext& game, Rarity rarity);
double GetItemRarityConversionAmount(const GameContext& game, Rarity rarity);

/// Whether the feature of the reward is open.
bool IsRewardTypeUnlocked(const GameEntity& reward);
/// Whether it is for something that is complete already.
bool IsRewardMaxed(const GameEntity& reward);

/// "<gem> 50", "3 cards". `event`: the event of the boosts and coins.
std::string FormatRewardString(const GameEntity& reward, const GameEntity* event = nullptr);
std::string FormatRewardString(GameContext& game, RewardConfig& config, const GameEntity* event = nullptr);
