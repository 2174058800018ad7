/*
 * Tells which events run and finds their entities and savegame records. Entities are judged by
 * their `ActiveEvent` flag, records by their dates against the present time, and
 * `GetEventSavegame` leads from the one to the other. Nothing is cached, so an answer holds only
 * for the moment of the call.
 */
#include "events/events.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "events/event_names.h"
#include "progression/unlocks/unlocks.h"
#include "savegame/records/savegame.h"

bool IsStoryEventActive(const GameEntity& event)
{
    return event.isActiveEvent() && event.hasEventName() &&
           std::ranges::count(EventNames::EventStories, event.eventName()) > 0;
}

GameEntity* TryGetStoryEventEntity(GameContext& game)
{
    for (GameEntity& event : game.GetGroup(ecs::AllOf(GameMatcher::ActiveEvent(), GameMatcher::EventName())))
        if (IsStoryEventActive(event)) return &event;
    return nullptr;
}

bool IsSlayerSeasonEventActiveAndEnabled(GameContext& game)
{
    if (!IsFeatureUnlocked(game, Features::SlayerSeason)) return false;
    for (const GameEntity& event : game.GetGroup(ecs::AllOf(GameMatcher::ActiveEvent(), GameMatcher::EventName())))
        if (event.eventName() == EventNames::SlayerSeason) return true;
    return false;
}

bool IsEventActive(const EventSavegame& event)
{
    const host::DateTime now = DateTimeProvider::UtcNow();
    // The start belongs to the event, the end doesn't. An event from 10:00 to 12:00 with a forced
    // end at 11:00 is over at 11:00 sharp.
    return now >= event.StartDateUtc && now < event.ForcedEarlyEndDateUtc.value_or(event.EndDateUtc);
}

EventSavegame* GetEventSavegame(const GameEntity& event)
{
    // The name alone isn't enough, since a record whose time is over may still be in the list.
    for (const auto& record : event.context().contexts().game.gameSavegame()->EventsSavegame.ActiveEvents)
        if (record->EventName == event.eventName() && IsEventActive(*record)) return record.get();
    return nullptr;
}

GameEntity* TryGetVanguardLeaguesActiveAndEnabledEntity(GameContext& game)
{
    GameEntity* league = nullptr;
    for (GameEntity& event : game.GetGroup(ecs::AllOf(GameMatcher::ActiveEvent(), GameMatcher::EventName())))
        if (event.eventName() == EventNames::VanguardLeagues && !event.isDestroyed()) league = &event;
    // A league that is turned off gives nullptr, the same as none at all.
    return league && !league->isDisabled() ? league : nullptr;
}

bool CanEarnTrophies(Contexts& contexts)
{
    return TryGetVanguardLeaguesActiveAndEnabledEntity(contexts.game) && contexts.app.isLoggedIn() &&
           !contexts.game.isClientUpdatedRequiredForLeaderboards();
}
