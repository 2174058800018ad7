// Reward texts: a reward as a line of text.
#pragma once

#include <string>

class GameContext;
class GameEntity;
class RewardConfig;

/// "<gem> 50", "3 cards". `event`: the event of the boosts and coins.
std::string FormatRewardString(const GameEntity& reward, const GameEntity* event = nullptr);
std::string FormatRewardString(GameContext& game, RewardConfig& config, const GameEntity* event = nullptr);
