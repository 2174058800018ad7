// Relic skills: a battle begins with a proxy for each skill of the equipped relics, and each unit that appears on the
// field gets those of its slot.
#pragma once

#include "ecs/system.h"

class Contexts;

void AddRelicSkillSystems(ecs::Feature& relics, Contexts& contexts);
