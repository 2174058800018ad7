// Skull drops: the chance of one fills with the time in battle and falls with each drop, so that skulls come at a
// steady pace however fast the player kills. They wait in the battle's cache until its rewards are collected.
#pragma once

#include "ecs/system.h"

class Contexts;

void AddSkullDropSystems(ecs::Feature& season, Contexts& contexts);
