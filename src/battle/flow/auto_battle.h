// Auto battle: lets the main battles play themselves until the player switches it off. The switch is the entity
// `AutoBattle`, which is `Active` while it is on; it isn't saved.
#pragma once

#include "ecs/system.h"

class Contexts;

class AutoBattleFeature final : public ecs::Feature {
public:
    explicit AutoBattleFeature(Contexts& contexts);
};
