// Block screen: takes all touches while a purchase, a video or a sign-in is under way.
#pragma once

#include "ecs/system.h"

class Contexts;

class BlockScreenFeature final : public ecs::Feature {
public:
    explicit BlockScreenFeature(Contexts& contexts);
};
