// App version: the way to a newer game. No rule forces an update; a backend that wants one says so in its answers.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameContext;

/// To be asked before an event panel opens.
inline bool IsValidAppVersion(const GameContext&) { return true; }

/// The game's page in the store.
void OpenStore();

/// Sends a player whose version isn't valid to the store: at the start, and after each pause.
class AppVersionFeature final : public ecs::Feature {
public:
    explicit AppVersionFeature(Contexts& contexts);
};
