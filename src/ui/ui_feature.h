// Ui feature: keeps the links between interfaces and what they show.
#pragma once

#include "ecs/system.h"

class Contexts;

/// What shows an entity ends with it; what belongs to an interface ends when that closes.
class UiFeature final : public ecs::Feature {
public:
    explicit UiFeature(Contexts& contexts);
};
