// Levels: whoever has one may have a highest one.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Keeps each `Level` at or below its `MaxLevel`, and flags who has reached that as `Maxed`.
class LevelFeature final : public ecs::Feature {
public:
    explicit LevelFeature(Contexts& contexts);
};
