// Season feature: the systems of the season, with its quests, tracks and pass.
#pragma once

#include "ecs/system.h"

class Contexts;

class SlayerSeasonFeature final : public ecs::Feature {
public:
    explicit SlayerSeasonFeature(Contexts& contexts);
};
