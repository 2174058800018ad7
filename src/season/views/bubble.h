// Season bubble: the season's button on the home screen of the normal game.
#pragma once

#include "ecs/system.h"

class Contexts;

void AddSeasonBubbleSystems(ecs::Feature& season, Contexts& contexts);
