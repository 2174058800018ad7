// Main screen: between battles there are a top bar, one of five screens, and a bottom bar that switches between them.
#pragma once

#include "ecs/system.h"

class Contexts;

class MainScreenFeature final : public ecs::Feature {
public:
    explicit MainScreenFeature(Contexts& contexts);
};
