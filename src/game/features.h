// Features, all of them in their run order: the table of contents of the game.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Runs from the start of the program until the player's consent is known.
class InitSystems final : public ecs::Feature {
public:
    explicit InitSystems(Contexts& contexts);
};

/// The whole frame of the running app.
class AppSystems final : public ecs::Feature {
public:
    explicit AppSystems(Contexts& contexts);
};

/// The game itself, in the middle of that frame.
class GameSystems final : public ecs::Feature {
public:
    explicit GameSystems(Contexts& contexts);
};
