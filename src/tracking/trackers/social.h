// Social tracker: tells a social network which of its players bring ad revenue.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Starts the network's client. What it may collect is up to the player's consent.
class SocialFeature final : public ecs::Feature {
public:
    explicit SocialFeature(Contexts& contexts);
};
