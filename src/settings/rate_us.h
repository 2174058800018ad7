// Rate us: after the first victories, the player is asked for stars. Five lead to the store, fewer to a letter.
#pragma once

#include "ecs/system.h"

class Contexts;

/// The stars are for released versions only: a newer one than remote configuration knows has two plain buttons.
bool ShouldShowNewPanel(const Contexts& contexts);

class GameRateUsFeature final : public ecs::Feature {
public:
    explicit GameRateUsFeature(Contexts& contexts);
};
