// A timeline is one run through the ages. Who has won all its battles travels to the next, where everything begins
// again against stronger enemies.
#pragma once

#include "ecs/system.h"

class Contexts;

class TimeLineFeature final : public ecs::Feature {
public:
    explicit TimeLineFeature(Contexts& contexts);
};
