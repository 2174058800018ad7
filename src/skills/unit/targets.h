// Targets: those that a unit skill finds by the selector of its configuration.
#pragma once

#include "ecs/contexts.h"

struct TargetSelector;

/// Of equally near or far ones, the first on the field. The current target may have fallen.
std::vector<GameEntityRef> FindTargets(const TargetSelector& selector, GameEntity& initiator);
