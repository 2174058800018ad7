// App version: the way to a newer game. No rule forces an update; a backend that wants one says so in its answers.
#pragma once

class GameContext;

/// Event panels ask before they open.
inline bool IsValidAppVersion(const GameContext&) { return true; }

/// The game's page in the store.
void OpenStore();
