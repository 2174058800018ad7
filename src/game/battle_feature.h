// Battle feature: the systems of a battle, with those of dungeons, relics and unit skills. The active skills run before
// them (features.cpp). The order matters: what a system sets reaches those below it in the same frame.
#pragma once

#include "ecs/system.h"

class Contexts;

class BattleFeature final : public ecs::Feature {
public:
    explicit BattleFeature(Contexts& contexts);
};
