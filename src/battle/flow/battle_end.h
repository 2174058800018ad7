// Battle end: how a fight ends, and what the player has won by it. BattleFeature adds these systems among its others.
#pragma once

#include "ecs/system.h"

class Contexts;

/// From the last blow to the home screen with the next battle.
void AddBattleEndSystems(ecs::Feature& battle, Contexts& contexts);
/// When no enemy unit is left, the stronghold should fall soon: these make the player's units stronger.
void AddAllEnemiesDefeatedSystems(ecs::Feature& battle, Contexts& contexts);
