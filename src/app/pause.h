// Pause: the app goes to the background and comes back.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Notes why the app was left (by the player, for an ad, for the shop) and asks for a cloud copy on return.
class AppPauseFeature final : public ecs::Feature {
public:
    explicit AppPauseFeature(Contexts& contexts);
};
