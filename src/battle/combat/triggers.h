// Triggers: a unit skill happens when a blow lands, a unit falls or time passes. These systems set `Trigger` on the
// skills that wait for it.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Makes a skill of this unit wait for one kind of event.
void AddRespectiveFlagComponent(GameEntity& skill, Trigger trigger, GameEntity& unit);

// HpFeature runs them around the hits of a frame: the first react to the hits to come, the others to deaths.
class TriggerSystemsBeforeHit final : public ecs::Feature {
public:
    explicit TriggerSystemsBeforeHit(Contexts& contexts);
};
class TriggerSystemsAfterHit final : public ecs::Feature {
public:
    explicit TriggerSystemsAfterHit(Contexts& contexts);
};
