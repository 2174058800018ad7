// Ui particles: bursts of coins, potions and keys that fly to their counters.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Holds back a burst that has a `Delay`; the counters' views play it when `DelayedParticlesSpawn` is removed.
class ParticlesFeature final : public ecs::Feature {
public:
    explicit ParticlesFeature(Contexts& contexts);
};
