// Timelines: each is one run through the ages. A player who has won all its battles travels to the next one (`Claim`),
// where everything begins again against stronger enemies. The entity is `Complete` while that way is open, also during
// a story, and `Disabled` when the player has refused to skip the rest.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameContext;

// What a journey from the present age pays. Red potions are those for runes, blue ones those for skills.
double GetTimelineRedPotionAmount(const GameContext& game);
double GetTimelineBluePotionAmount(const GameContext& game);
double GetTimelineTrophyAmount(Contexts& contexts);

class TimeLineFeature final : public ecs::Feature {
public:
    explicit TimeLineFeature(Contexts& contexts);
};
