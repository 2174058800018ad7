// Runes change rules of the game for good.
#pragma once

#include "ecs/enums.h"

class GameContext;

/// The player has it, and it is in force in the present game mode.
bool IsRuneApplied(GameContext& game, RuneType type);
