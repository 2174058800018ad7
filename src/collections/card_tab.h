// Card tab: the main screen that holds the pages of cards, skills, runes and the hero. It opens with the first of them
// and gathers their badges and tutorial pointers.
#pragma once

#include "ecs/system.h"

class Contexts;

class CardTabFeature final : public ecs::Feature {
public:
    explicit CardTabFeature(Contexts& contexts);
};
