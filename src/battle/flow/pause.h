// Battle pause: the way out of a battle that is going badly. Nothing pauses: the fight continues above the panel.
#pragma once

#include "ecs/system.h"

class Contexts;

/// For BattleFeature.
void AddPauseSystems(ecs::Feature& battle, Contexts& contexts);
