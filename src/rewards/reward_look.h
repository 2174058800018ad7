// Reward look: the picture, the colour and the name of a reward.
#pragma once

#include "host/draw/sprite.h"
#include "host/math.h"

#include <string>

class GameEntity;

struct RewardLook {
    host::Sprite icon;
    host::Color color;  ///< of its cell: the colour of its rarity, if it has one
    std::string amount; ///< "150", "x2"; empty when there can be only one
    std::string name;
};

/// For every kind of reward. `event`: the event of the coins and boosts; unless given, the one that is played.
RewardLook LookOf(const GameEntity& reward, const GameEntity* event = nullptr);

/// For sorting rewards, lowest first: gems, then collectibles from the rarest down, then the rest.
int DisplayOrder(const GameEntity& reward);
