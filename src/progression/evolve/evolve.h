// Evolve: the step to the next age of the timeline, for coins, or for nothing once the player has won the battle that
// stands for his age.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Whether the next age has a price, is free or doesn't exist.
void UpdateEvolveCosts(GameContext& game);
/// The player owns them in this frame, and sees them fly so many seconds later.
void GiveSkillPotions(GameContext& game, double amount, const char* source, float flightDelay);
/// The road of ages; when the ages differ, the player sees how he moves on.
void OpenEvolveMap(Contexts& contexts, int32_t previousAge, int32_t nextAge);

class EvolveFeature final : public ecs::Feature {
public:
    explicit EvolveFeature(Contexts& contexts);
};
