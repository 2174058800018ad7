// Bosses: a battle against one very strong enemy and what it spawns, for items that the player's companions can wear.
#pragma once

#include "ecs/system.h"

class Contexts;

class BossesFeature final : public ecs::Feature {
public:
    explicit BossesFeature(Contexts& contexts);
};
