// Battle feature: all systems of a battle, with what dungeons, relics and skills add to it. Their order matters: what a
// system sets reaches those below it in the same frame.
#pragma once

#include "ecs/system.h"

class Contexts;

class BattleFeature final : public ecs::Feature {
public:
    explicit BattleFeature(Contexts& contexts);
};
