// Relic badges: on a relic that is new, on the slot that has a new one or one to upgrade, and on the tabs that lead
// there. Outside the normal game only the relics keep theirs.
#pragma once

#include "ecs/system.h"

class Contexts;

void AddRelicBadgeSystems(ecs::Feature& relics, Contexts& contexts);
