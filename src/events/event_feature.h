// Event feature: the systems of all live events except the season, whose feature runs after the battle's.
#pragma once

#include "ecs/system.h"

class Contexts;

class EventFeature final : public ecs::Feature {
public:
    explicit EventFeature(Contexts& contexts);
};
