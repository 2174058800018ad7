// Tutorial: the hand that shows a new player what to press next.
#pragma once

#include "ecs/contexts.h"
#include "ecs/subscriptions.h"
#include "host/scene/behaviour.h"
#include "ui/motion.h"

/// On the first unit's button, until it was bought once in the very first battle.
class UnitBuyTutorialView final : public host::Behaviour {
public:
    void Init(Contexts& contexts, GameEntity& unit, int32_t unitIdx);

private:
    host::Child<host::Object> tutorialIndicator_{*this, "TutorialIndicator"};
    Motion showing_;
    Subscriptions subscriptions_;
};
