// Targeting: which opponent each fighter attacks.
#pragma once

#include "ecs/system.h"

class Contexts;

/// For CombatFeature.
void AddTargetSystem(ecs::Feature& combat, Contexts& contexts);
