// Runes: a tree of nodes that are levelled with rune potions. They raise stats or change rules of the game for ever.
#pragma once

#include "ecs/enums.h"
#include "ecs/system.h"

class Contexts;
class GameContext;

/// Whether the player has it, and it counts in the present game mode.
bool IsRuneApplied(GameContext& game, RuneType type);

class RunesFeature final : public ecs::Feature {
public:
    explicit RunesFeature(Contexts& contexts);
};
