// Age feature: the player's age, and the step to the next one.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Restores the age, and begins a new record whenever the player moves to another one.
class AgeFeature final : public ecs::Feature {
public:
    explicit AgeFeature(Contexts& contexts);
};
