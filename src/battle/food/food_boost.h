// Food boost: a meal for a video, a few times a day.
#pragma once

#include "ecs/system.h"

class Contexts;

class FoodBoostFeature final : public ecs::Feature {
public:
    explicit FoodBoostFeature(Contexts& contexts);
};
