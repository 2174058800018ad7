// Attribution: finds out where players come from and what they are worth.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Starts the attribution service with the player's consent.
class AttributionFeature final : public ecs::Feature {
public:
    explicit AttributionFeature(Contexts& contexts);
};
