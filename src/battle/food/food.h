// Food: the money of a battle. It grows by itself, and units are bought with it.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// With its icon, as every number of food is shown in battle.
std::string FormatFood(const GameContext& game, int32_t food);

class FoodFeature final : public ecs::Feature {
public:
    explicit FoodFeature(Contexts& contexts);
};
