// The relics' tutorial leads through them once: open the screen, summon, equip. Its step is the `Level` of the feature
// "RelicsTutorial"; whatever the hand points at is flagged `Tutorial`.
#pragma once

#include "ecs/system.h"

#include <cstdint>

class Contexts;

enum class RelicsTutorialSteps : int32_t { Unlock, Open, Craft, Equip, Completed };

class RelicsTutorialFeature final : public ecs::Feature {
public:
    explicit RelicsTutorialFeature(Contexts& contexts);
};
