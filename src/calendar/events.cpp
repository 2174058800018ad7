/*
 * Answers questions about live events from two sources: the entities, found by group and name, and
 * the records in the savegame. The checks of a single entity build on IsEvent, and the searches
 * for running events go through ActiveEvents. An entity leads to its record by name and start
 * time, with the name alone as a fallback. Nothing is remembered between calls and no event or
 * record is changed, so an answer holds only for the moment of the call.
 */
#include "calendar/events.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "config/event_configs.h"
#include "config/iap_ids.h"
#include "host/errors.h"
#include "savegame/records/savegame.h"
#include "unlocks/unlocks.h"

namespace {

ecs::Group<GameEntity>& ActiveEvents(GameContext& game)
{
    return game.GetGroup(ecs::AllOf(GameMatcher::ActiveEvent(), GameMatcher::EventName()));
}

// Serves running and announced events alike. It reads the name without a check, so the entities of
// the group passed in must have one. Those marked as destroyed can still be in the group and don't
// count.
bool HasInstancedEvent(ecs::Group<GameEntity>& events)
{
    for (const GameEntity& event : events)
        if (!EventNames::IsMainGameEvent(event.eventName()) && !event.isDestroyed()) return true;
    return false;
}

} // namespace

bool IsEvent(const GameEntity& entity, std::string_view eventName)
{
    return entity.hasEventName() && entity.eventName() == eventName;
}

bool IsEventActive(const GameEntity& entity, std::string_view eventName)
{
    return entity.isActiveEvent() && IsEvent(entity, eventName);
}

bool IsStoryEventActive(const GameEntity& event)
{
    return event.isActiveEvent() && event.hasEventName() && EventNames::IsEventStory(event.eventName());
}

// An event without an end time never ends; the end moment itself already counts as ended.
bool HasEventEnded(const GameEntity& event)
{
    return event.hasEndTimeRef() && event.endTimeRef().EndTimeUtc <= DateTimeProvider::UtcNow();
}

bool MustEventStop(const GameEntity& event)
{
    const auto correction = host::TimeSpan::Minutes(5); // more than server time changes a right clock
    // The start time is read without a check, so the event must have one. At 12:00 on the clock,
    // an event that starts at 12:05 goes on, and one that starts at 12:06 is stopped.
    return HasEventEnded(event) || event.startTimeRef().StartTimeUtc > DateTimeProvider::UtcNow() + correction;
}

GameEntity* GetEventTimer(const GameEntity& event)
{
    // The announced state is asked first, because such an event may already have an end time too.
    if (event.isUpcomingEvent()) return event.startTimeRef().TimerEntityRef.get();
    return event.hasEndTimeRef() ? event.endTimeRef().TimerEntityRef.get() : nullptr;
}

const EventConfig& GetBaseEventConfig(const GameEntity& event)
{
    return GameOf(event).eventConfigs()->GetBase(event.eventName());
}

const EventStoryConfig& StoryConfigOf(const GameEntity& event)
{
    return GameOf(event).eventConfigs()->GetStory(event.eventName());
}

host::Sprite GetEventSprite(const GameEntity& event)
{
    const GameContext& game = GameOf(event);
    // A league type on the entity itself comes before the player's current league, so an entity
    // that carries one shows that league's crest.
    if (event.hasLeagueType()) return GetLeagueConfig(game, event.leagueType()).LeagueIcon;
    if (IsEvent(event, EventNames::VanguardLeagues))
        return GetLeagueConfig(game, game.gameSavegame()->EventsSavegame.ActiveLeagueType).LeagueIcon;
    if (!EventNames::IsEventStory(event.eventName())) return GetBaseEventConfig(event).Icon;

    const auto& ages = StoryConfigOf(event).TimeLineConfig.Ages;
    const EventSavegame* record = GetEventSavegame(event);
    // Without a record or a story in it, the first age is shown. The index is clamped to the list:
    // with 5 ages, an age of 7 gives the last one, index 4.
    const int32_t age = record && record->EventStorySavegame ? record->EventStorySavegame->AgeSavegame.AgeId : 0;
    // The icon of some ages is their stronghold, which has a back and a front but no whole picture.
    const std::string& icon = ages[size_t(std::clamp(age, 0, int32_t(ages.size()) - 1))]->Icon;
    const host::Sprite sprite = host::Sprite::Find(icon);
    return sprite ? sprite : GetBaseEventConfig(event).Icon;
}

GameEntity* TryGetActiveEventEntity(GameContext& game, std::string_view eventName)
{
    GameEntity* newest = nullptr;
    // Doesn't stop at the first match: if several entities have this name, the last in the group's
    // order is returned.
    for (GameEntity& event : ActiveEvents(game))
        if (event.eventName() == eventName && !event.isDestroyed()) newest = &event;
    return newest;
}

// A running event wins over announced ones, however soon those begin.
GameEntity* GetInstancedEventEntity(GameContext& game)
{
    for (GameEntity& event : ActiveEvents(game))
        if (!EventNames::IsMainGameEvent(event.eventName())) return &event;

    GameEntity* next = nullptr;
    for (GameEntity& event : game.GetGroup(GameMatcher::UpcomingEvent())) {
        if (EventNames::IsMainGameEvent(event.eventName())) continue;
        // Keeps the earliest start; of equal starts the first one found stays.
        if (!next || event.startTimeRef().StartTimeUtc < next->startTimeRef().StartTimeUtc) next = &event;
    }
    return next;
}

bool IsAnyEventActive(GameContext& game) { return !ActiveEvents(game).isEmpty(); }

bool IsAnyNonMainGameEventActive(GameContext& game) { return HasInstancedEvent(ActiveEvents(game)); }

bool IsAnyInstancedEventUpcoming(GameContext& game)
{
    return HasInstancedEvent(game.GetGroup(GameMatcher::UpcomingEvent()));
}

bool IsAnyRaceEventActive(GameContext& game)
{
    return TryGetActiveEventEntity(game, EventNames::Race) || TryGetVanguardLeaguesEventEntity(game);
}

bool IsSlayerSeasonEventActiveAndEnabled(GameContext& game)
{
    return IsFeatureUnlocked(game, Features::SlayerSeason) && TryGetActiveEventEntity(game, EventNames::SlayerSeason);
}

bool IsEventActiveInSavegame(const GameContext& game, std::string_view eventName)
{
    return GetEventSavegame(game, eventName) != nullptr;
}

EventSavegame* GetEventSavegame(const GameContext& game, std::string_view eventName)
{
    // Records can stay in this list after their time is up, so the name alone isn't enough.
    for (const auto& record : game.gameSavegame()->EventsSavegame.ActiveEvents)
        if (record->EventName == eventName && IsEventActive(*record)) return record.get();
    return nullptr;
}

EventSavegame* GetEventSavegame(const GameEntity& event)
{
    // Finds the record without regard to time first, then drops it if it is no longer active.
    EventSavegame* record = GetEventSavegameUntilStopped(event);
    return record && IsEventActive(*record) ? record : nullptr;
}

EventSavegame* GetEventSavegameUntilStopped(const GameEntity& event)
{
    // Found by its start alone: a step of prestige moves the entity's end.
    for (const auto& record : GameOf(event).gameSavegame()->EventsSavegame.ActiveEvents)
        if (record->EventName == event.eventName() && event.hasStartTimeRef() &&
            record->StartDateUtc == event.startTimeRef().StartTimeUtc)
            return record.get();
    // Reached when the entity has no start time or no record shares it. Here the name decides, and
    // the record must still be active.
    return GetEventSavegame(GameOf(event), event.eventName());
}

std::vector<GameEntity*> GetActiveEventEntities(GameContext& game, OfferType offer)
{
    std::vector<GameEntity*> events;
    // Stories match one type of offer and the league another; for other types the list stays
    // empty.
    for (GameEntity& event : ActiveEvents(game))
        if (offer == OfferType::Event ? IsStoryEventActive(event)
                                      : offer == OfferType::VanguardLeaguesEvent && IsVanguardLeaguesEventActive(event))
            events.push_back(&event);
    return events;
}

GameEntity* GetEventOfferEntity(const GameEntity& event)
{
    return GameOf(event).GetEntityWithIapId(IsStoryEventActive(event) ? IapIds::EventOffer1 : IapIds::RaceEventOffer1);
}

bool AreRaceOffersActiveToday()
{
    constexpr int kMonday = 1, kWednesday = 3;
    const int day = DateTimeProvider::UtcNow().dayOfWeek();
    // Both ends are included, so the offers last until Wednesday ends in UTC.
    return day >= kMonday && day <= kWednesday;
}

GameEntity* TryGetVanguardLeaguesEventEntity(GameContext& game)
{
    return TryGetActiveEventEntity(game, EventNames::VanguardLeagues);
}

bool IsVanguardLeaguesEventActive(const GameEntity& entity)
{
    return IsEventActive(entity, EventNames::VanguardLeagues);
}

GameEntity* TryGetVanguardLeaguesActiveAndEnabledEntity(GameContext& game)
{
    GameEntity* league = TryGetVanguardLeaguesEventEntity(game);
    return league && !league->isDisabled() ? league : nullptr;
}

bool CanEarnTrophies(Contexts& contexts)
{
    return TryGetVanguardLeaguesActiveAndEnabledEntity(contexts.game) && contexts.app.isLoggedIn() &&
           !contexts.game.isClientUpdatedRequiredForLeaderboards();
}

int32_t GetLeaguesTrophyAmount(const EventSavegame* league)
{
    // A missing record, a missing board and an empty list of scores all lead to 0, so callers may
    // pass nullptr.
    const LeaderBoardSavegame* board = league ? league->LeaderBoardSavegame.get() : nullptr;
    return board && !board->FinalScores.empty() ? board->FinalScores.front() : 0;
}

// The configuration must list each league that is asked for: a missing one throws instead of
// giving a default, and GetEventSprite passes that on.
const LeagueConfig& GetLeagueConfig(const GameContext& game, LeagueType league)
{
    for (const LeagueConfig& config : game.eventConfigs()->EventVanguardLeaguesConfig.LeagueConfigs)
        if (config.LeagueType == league) return config;
    throw host::ArgumentOutOfRangeError("league");
}
