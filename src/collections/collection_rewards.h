// Collection rewards: companions, cards, skills and items that are granted rather than bought.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Appends their systems to the feature that grants all rewards.
void AddCollectionRewardSystems(ecs::Feature& rewards, Contexts& contexts);
