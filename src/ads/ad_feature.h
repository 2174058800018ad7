// Advertising.
#pragma once

#include "ecs/system.h"

class Contexts;

class AdFeature final : public ecs::Feature {
public:
    explicit AdFeature(Contexts& contexts);
};
