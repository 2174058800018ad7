// Levels: entities with a `Level`, which may have a highest one.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Keeps each `Level` at or below its `MaxLevel`, and flags entities that have reached it as `Maxed`.
class LevelFeature final : public ecs::Feature {
public:
    explicit LevelFeature(Contexts& contexts);
};
