// Main battles: the numbered ones of an age, which one comes next, and how far the player has come. Once the player is
// back from winning the last one, the entity of `CurrentBattle` is `Maxed`.
#pragma once

#include "ecs/system.h"

#include <cstdint>

class Contexts;

/// Goes to the start of that timeline, without a reward.
void ChangeCurrentTimeLine(Contexts& contexts, int32_t timeline);

/// Reports how many battles the player has fought in the present age.
void TrackBattleAttemptsBeforeEvolve(Contexts& contexts);

/// Restores the battle, and keeps the savegame in step with it.
class MainBattleFeature final : public ecs::Feature {
public:
    explicit MainBattleFeature(Contexts& contexts);
};
