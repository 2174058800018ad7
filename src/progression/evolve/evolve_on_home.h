// Evolve on home: an experiment in which the player can evolve from the home screen.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Keeps the badge of the button, and in `BaseValue` of its feature from where the player has opened the evolution: 1
/// from the home screen, 0 from the tab of evolution. Runs for everybody; only the button is part of the experiment.
class EvolveOnHomeV2Feature final : public ecs::Feature {
public:
    explicit EvolveOnHomeV2Feature(Contexts& contexts);
};
