// Food boost: a meal for a video, a few times a day. Its entity is `Active` while one is left today, and `Hidden` once
// this battle has had one.
#pragma once

#include "ecs/system.h"

class Contexts;

class FoodBoostFeature final : public ecs::Feature {
public:
    explicit FoodBoostFeature(Contexts& contexts);
};
