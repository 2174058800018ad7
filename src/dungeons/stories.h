// Stories: units of two ages meet. The player's units hold a line, and talk.
#pragma once

#include "ecs/system.h"

class Contexts;

class StoriesFeature final : public ecs::Feature {
public:
    explicit StoriesFeature(Contexts& contexts);
};
