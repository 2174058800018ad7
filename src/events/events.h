// Questions about the live events. A running event is an entity with `ActiveEvent` and `EventName`.
#pragma once

class Contexts;
class GameContext;
class GameEntity;
struct EventSavegame;

bool IsStoryEventActive(const GameEntity& event);
/// The first one that runs, or nullptr.
GameEntity* TryGetStoryEventEntity(GameContext& game);

/// The season runs, and the player has come far enough for it.
bool IsSlayerSeasonEventActiveAndEnabled(GameContext& game);

/// Whether the event runs at this moment.
bool IsEventActive(const EventSavegame& event);

/// The record of an event that runs; nullptr without one.
EventSavegame* GetEventSavegame(const GameEntity& event);

/// The league that runs, unless it is turned off; nullptr without one.
GameEntity* TryGetVanguardLeaguesActiveAndEnabledEntity(GameContext& game);
/// The player is signed in, his game is new enough, and there is a league that counts his trophies.
bool CanEarnTrophies(Contexts& contexts);
