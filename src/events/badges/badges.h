// Badges: what a player keeps of an event. Each kind is an entity with `EventBadge` and a `Count`, made from the past
// events; those of boards have one for each `Level`, and a better place counts for the lower ones too.
#pragma once

#include "ecs/system.h"

class Contexts;

/// What each badge adds to the multiplier of unit damage, unit health and stronghold health, in the normal game.
inline constexpr double kBadgePower = 0.05;

class BadgeFeature final : public ecs::Feature {
public:
    explicit BadgeFeature(Contexts& contexts);
};
