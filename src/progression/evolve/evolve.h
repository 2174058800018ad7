// Evolve: the step to the next age of the timeline, for coins, or free once the player has won the battle against the
// present age. The feature gets `Claim` when the player takes that step, and is `Maxed` at the last age.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Whether the next age has a price, is free or doesn't exist.
void UpdateEvolveCosts(GameContext& game);
/// Opens the map of ages. When the ages differ, it shows the way from one to the other. Once it closes, new potions fly
/// to their counter.
void OpenEvolveMap(Contexts& contexts, int32_t previousAge, int32_t nextAge);

class EvolveFeature final : public ecs::Feature {
public:
    explicit EvolveFeature(Contexts& contexts);
};
