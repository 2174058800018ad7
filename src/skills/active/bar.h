// Skill bar: a bubble for each open slot, above the food.
#pragma once

#include "ecs/contexts.h"

/// At the end of the bar, until the fight ends. Without a skill, it is the bubble of an empty slot.
void AddSkillBubble(UiContext& ui, GameEntity* skill);
