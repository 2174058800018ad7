// Reward look: the picture, colour and words by which a player knows a reward.
#pragma once

#include "host/draw/sprite.h"
#include "host/math.h"

#include <string>

class GameEntity;

struct RewardLook {
    host::Sprite icon;
    host::Color color;  ///< of its cell: that of its rarity, where it has one
    std::string amount; ///< "150", "x2"; empty for what there is only one of
    std::string name;
};

/// For every kind of reward. `event`: whose coins and boosts they are; that of the event that is played unless given.
RewardLook lookOf(const GameEntity& reward, const GameEntity* event = nullptr);

/// Where a reward stands among others, lowest first: gems, then collectibles from the rarest down, then the rest.
int displayOrder(const GameEntity& reward);
