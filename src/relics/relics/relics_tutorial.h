// Relics tutorial: leads through the relics once: open the screen, summon, equip. Its step is the `Level` of the
// feature "RelicsTutorial"; the entity at which the hand points is flagged `Tutorial`.
#pragma once

#include "ecs/system.h"

#include <cstdint>

class Contexts;

enum class RelicsTutorialSteps : int32_t { Unlock, Open, Craft, Equip, Completed };

class RelicsTutorialFeature final : public ecs::Feature {
public:
    explicit RelicsTutorialFeature(Contexts& contexts);
};
