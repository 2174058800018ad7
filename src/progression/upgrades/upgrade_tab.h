// Upgrade tab: the screen with the upgrades of the age and the way into the next one.
#pragma once

#include "ecs/system.h"

class Contexts;

class UpgradeTabFeature final : public ecs::Feature {
public:
    explicit UpgradeTabFeature(Contexts& contexts);
};
