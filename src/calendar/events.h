// Live events, and what other features ask about them. An event is an entity with `EventName`, `StartTimeRef` and
// `EndTimeRef`; it has `UpcomingEvent` while it is announced, and `ActiveEvent` and a record in the savegame while it
// runs. Stories and the race are instanced: while one is played, it replaces the normal game.
#pragma once

#include "app/event_names.h"
#include "ecs/enums.h"
#include "host/draw/sprite.h"

class Contexts;
class GameContext;
class GameEntity;
struct EventConfig;
struct EventSavegame;
struct EventStoryConfig;
struct LeagueConfig;

// ---- One event

/// False for an entity without `EventName`. Boards' results and rewards carry their event's name as well.
bool IsEvent(const GameEntity& entity, std::string_view eventName);
bool IsEventActive(const GameEntity& entity, std::string_view eventName);
bool IsStoryEventActive(const GameEntity& event);
bool HasEventEnded(const GameEntity& event);
/// For a running event: it has ended, or it began while the clock was ahead.
bool MustEventStop(const GameEntity& event);
/// What counts down to its start while it is announced, and to its end afterwards.
GameEntity* GetEventTimer(const GameEntity& event);

const EventConfig& GetBaseEventConfig(const GameEntity& event);
const EventStoryConfig& StoryConfigOf(const GameEntity& event);
/// A story shows the player's age in it, the league the crest of the player's league.
host::Sprite GetEventSprite(const GameEntity& event);

// ---- Finding one; nullptr when there is none

GameEntity* TryGetActiveEventEntity(GameContext& game, std::string_view eventName);
/// The story or race that runs, or else the one that is announced to begin next.
GameEntity* GetInstancedEventEntity(GameContext& game);

// ---- Whether there is one

bool IsAnyEventActive(GameContext& game);
/// A story or the race.
bool IsAnyNonMainGameEventActive(GameContext& game);
bool IsAnyInstancedEventUpcoming(GameContext& game);
/// The league counts as one, too.
bool IsAnyRaceEventActive(GameContext& game);
/// The season runs, and the player has come far enough for it.
bool IsSlayerSeasonEventActiveAndEnabled(GameContext& game);

// ---- Its record

bool IsEventActiveInSavegame(const GameContext& game, std::string_view eventName);
/// The record of an event that runs; nullptr without one. Don't keep it across a wait.
EventSavegame* GetEventSavegame(const GameContext& game, std::string_view eventName);
EventSavegame* GetEventSavegame(const GameEntity& event);
/// The same until the event is stopped, though its time may be up: the clock can be ahead of the timers.
EventSavegame* GetEventSavegameUntilStopped(const GameEntity& event);

// ---- Its offers

/// The running events with which offers of this type are sold.
std::vector<GameEntity*> GetActiveEventEntities(GameContext& game, OfferType offer);
/// The product that is sold with a story, or else the race's; nullptr while the shop has none.
GameEntity* GetEventOfferEntity(const GameEntity& event);
/// From Monday to Wednesday, UTC; those of the league as well.
bool AreRaceOffersActiveToday();

// ---- The league

GameEntity* TryGetVanguardLeaguesEventEntity(GameContext& game);
bool IsVanguardLeaguesEventActive(const GameEntity& entity);
/// The league that runs, unless it is turned off because nobody is signed in.
GameEntity* TryGetVanguardLeaguesActiveAndEnabledEntity(GameContext& game);
/// The player is signed in, the game is new enough, and there is a league that counts trophies.
bool CanEarnTrophies(Contexts& contexts);
/// 0 before the player is on a board.
int32_t GetLeaguesTrophyAmount(const EventSavegame* league);
const LeagueConfig& GetLeagueConfig(const GameContext& game, LeagueType league);
