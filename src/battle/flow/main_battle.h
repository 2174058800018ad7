// Main battles: the numbered ones of an age, which one comes next, and how far the player has come.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Restores the battle, and keeps the savegame in step with it.
class MainBattleFeature final : public ecs::Feature {
public:
    explicit MainBattleFeature(Contexts& contexts);
};
