// Zombie Rush: wave after wave of the undead, for gems.
#pragma once

#include "ecs/system.h"

class Contexts;

class ZombieRushFeature final : public ecs::Feature {
public:
    explicit ZombieRushFeature(Contexts& contexts);
};
