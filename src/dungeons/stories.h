// Stories: two ages that never met. The player's people hold their ground and talk too much.
#pragma once

#include "ecs/system.h"

class Contexts;

class StoriesFeature final : public ecs::Feature {
public:
    explicit StoriesFeature(Contexts& contexts);
};
