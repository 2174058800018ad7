// Tracking: installs the tracking service and its trackers.
#pragma once

#include "ecs/system.h"

class Contexts;

class TrackingFeature final : public ecs::Feature {
public:
    explicit TrackingFeature(Contexts& contexts);
};
