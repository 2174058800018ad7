// Bosses: one enemy, but a lot of it. It guards items for the player's companions.
#pragma once

#include "ecs/system.h"

class Contexts;

class BossesFeature final : public ecs::Feature {
public:
    explicit BossesFeature(Contexts& contexts);
};
