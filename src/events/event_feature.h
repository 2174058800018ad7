// Event feature: all that runs the live events, but for the season, which follows the battle.
#pragma once

#include "ecs/system.h"

class Contexts;

class EventFeature final : public ecs::Feature {
public:
    explicit EventFeature(Contexts& contexts);
};
