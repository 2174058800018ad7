// Triggers: what units have learned happens when a blow lands, somebody falls or time passes. These systems tell the
// skills that wait for it.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Makes a skill of this unit wait for one kind of event.
void AddRespectiveFlagComponent(GameEntity& skill, Trigger trigger, GameEntity& unit);

// nullptr: no unit did it, or it is gone.
GameEntity* TryGetLastUnitThatAttackedMe(const GameEntity& victim);
GameEntity* TryGetUnitFromHitSource(const GameEntityRef& source);

// The hit points' feature runs them around the hits of a frame: the first see what will hurt, the others who fell.
class TriggerSystemsBeforeHit final : public ecs::Feature {
public:
    explicit TriggerSystemsBeforeHit(Contexts& contexts);
};
class TriggerSystemsAfterHit final : public ecs::Feature {
public:
    explicit TriggerSystemsAfterHit(Contexts& contexts);
};
