// Runes: a tree of nodes that are levelled with rune potions. They raise stats or change rules of the game for ever. A
// node above others is `Locked` until one of these is `Maxed`.
#pragma once

#include "ecs/system.h"

class Contexts;

class RunesFeature final : public ecs::Feature {
public:
    explicit RunesFeature(Contexts& contexts);
};
