/*
 * Keeps the game's event entities and saved event records in line with the calendar. The reactions
 * below mostly lead to RefreshEvent, which ends what is over, turns planned events into records,
 * gives running records an entity and then announces what lies ahead. A running event has both a
 * record in the savegame and an entity, while an announced one is an entity without a record.
 * Name, start and end together identify an event, so the steps can be repeated without creating a
 * second one. The order matters: an announcement has to go before the same event can start.
 */
#include "events/lifecycle.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/logging.h"
#include "backend/server_time.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "calendar/schedule.h"
#include "config/event_configs.h"
#include "config/event_feature_config.h"
#include "currency/currencies.h"
#include "ecs/bases.h"
#include "events/boards/boards.h"
#include "events/leagues/league_rewards.h"
#include "events/views/overview.h"
#include "platform/push_notifications.h"
#include "savegame/records/savegame.h"
#include "ui/destroy.h"
#include "unlocks/unlocks.h"

using host::DateTime;

namespace {

using EventRecords = std::vector<std::shared_ptr<EventSavegame>>;

EventRecords& RunningRecords(const GameContext& game) { return game.gameSavegame()->EventsSavegame.ActiveEvents; }

bool IsEventAlreadyActive(const GameContext& game, const EventInfo& event)
{
    return std::ranges::any_of(RunningRecords(game), [&](const auto& record) { return AreTheSame(*record, event); });
}

/// Also at other hours: stories follow the local time, and the player may have travelled.
bool WasEventAlreadyActive(const GameContext& game, const EventInfo& event)
{
    return std::ranges::any_of(game.gameSavegame()->EventsSavegame.PastEvents, [&](const auto& past) {
        // Two spans overlap when each begins before the other ends. A past run from 10:00 to 20:00
        // blocks the same event planned for 12:00 to 22:00, but not one that begins at 20:00, as
        // the comparisons are strict.
        return past->EventName == event.EventName && past->StartDateUtc < event.EndDateUtc &&
               past->EndDateUtc > event.StartDateUtc;
    });
}

// Takes a calendar entry or a record, since both carry a name and two dates. Both dates must match
// exactly: a story moved by an hour counts as another event. The entity must have both time
// references.
bool StandsFor(const GameEntity& entity, const auto& event)
{
    return IsEvent(entity, event.EventName) && entity.startTimeRef().StartTimeUtc == event.StartDateUtc &&
           entity.endTimeRef().EndTimeUtc == event.EndDateUtc;
}

bool DoesEventEntityExists(GameContext& game, const auto& event)
{
    // Announced and running events are both found here, so an announcement that is still alive
    // keeps its event from starting. Entities marked as destroyed don't count, which lets a new
    // entity take over within the same refresh.
    for (const GameEntity& entity : game.GetGroup(ecs::AllOf(GameMatcher::StartTimeRef(), GameMatcher::EndTimeRef())))
        if (!entity.isDestroyed() && StandsFor(entity, event)) return true;
    return false;
}

// ---- Entities

GameEntity& CreateEventEntity(GameContext& game, const auto& event)
{
    GameEntity& entity = game.CreateEntity();
    // The event and its timers point at each other: the timer through EventRef, the event through
    // its two time references. IsEventTimer and DestroyEventEntity need both directions. Whether
    // the event is announced or running is left to the caller.
    const auto createTimer = [&](DateTime date) -> GameEntity& {
        GameEntity& timer = game.CreateEntity();
        timer.AddEndDate(date);
        timer.isShowRemainingSeconds(true);
        timer.AddEventRef(entity);
        return timer;
    };
    entity.AddEventName(event.EventName);
    entity.AddStartTimeRef(event.StartDateUtc, createTimer(event.StartDateUtc));
    entity.AddEndTimeRef(event.EndDateUtc, createTimer(event.EndDateUtc));
    return entity;
}

void DestroyEventEntity(GameEntity& event)
{
    DestroyWithChildren(event); // the children strengthen a story's enemies
    // The timers are entities of their own and must be marked one by one. They are read after the
    // event was destroyed, so this relies on the event keeping its components for the moment.
    for (const GameEntityRef& timer : {event.startTimeRef().TimerEntityRef, event.endTimeRef().TimerEntityRef})
        if (timer) timer->isDestroyed(true);
}

/// At the game's start there are no currencies yet: they load their amounts themselves.
void LoadEventCurrency(GameContext& game, const EventSavegame& record)
{
    // The trophies stand for all currencies here: without them the skulls aren't touched either.
    // Amounts are replaced and not added, so starting an event again from its record doesn't count
    // anything twice.
    if (!game.GetEntityWithCurrency(CurrencyType::Trophy)) return;
    if (record.EventVanguardLeaguesSavegame)
        ReplaceCurrencyAmount(game, CurrencyType::Trophy, GetLeaguesTrophyAmount(&record));
    if (record.EventSlayerSeasonSavegame)
        ReplaceCurrencyAmount(game, CurrencyType::Skulls, record.EventSlayerSeasonSavegame->SkullAmount);
}

// Works from the record and not from the calendar, so an event that was begun keeps its saved
// dates and progress even if the calendar no longer lists it.
void StartEvent(GameContext& game, const EventSavegame& record)
{
    GameEntity& event = CreateEventEntity(game, record);
    event.isActiveEvent(true);
    if (const auto& story = record.EventStorySavegame;
        story && story->EventStoryCompletionSavegame && story->EventStoryCompletionSavegame->Prestige) {
        event.AddPrestige(*story->EventStoryCompletionSavegame->Prestige);
        // Brings back the completion from the saved badge. StopEvent reads this flag when it
        // chooses between completed and failed content, so without it a story finished in an
        // earlier session would end as failed.
        event.isComplete(record.BadgeTier != 0);
    }
    LoadEventCurrency(game, record);
    Logger::Log("Starting Event: " + record.EventName);
}

// ---- Following the calendar

/// Uses the clock and not the timers, which stand still while the game is away.
void CheckEventsEnded(Contexts& contexts)
{
    GameContext& game = contexts.game;
    for (GameEntity& event : game.GetGroup(GameMatcher::ActiveEvent()))
        if (MustEventStop(event)) StopEvent(event);
    const DateTime now = DateTimeProvider::UtcNow();
    const std::vector<EventInfo> calendar = contexts.service.eventScheduleProvider()->GetEvents(now, true);
    for (GameEntity& event : game.GetGroup(GameMatcher::UpcomingEvent())) {
        // Stories follow the local time, and the player may have travelled since it was announced.
        const auto isThis = [&](const EventInfo& planned) { return StandsFor(event, planned); };
        // An announcement stays only while its start is ahead and the calendar still has it with
        // the same dates. With a start at 12:00, a refresh at 12:00 drops it, and TryStartEvents
        // then creates a new entity from the record.
        if (event.startTimeRef().StartTimeUtc > now && std::ranges::any_of(calendar, isThis)) continue;
        // The flag goes at once because EventPushNotificationSystem takes announced events from
        // their group without asking whether they are destroyed.
        event.isUpcomingEvent(false);
        DestroyEventEntity(event);
    }
}

void AddActiveEventsFromScheduler(Contexts& contexts)
{
    const GameContext& game = contexts.game;
    const DateTime now = DateTimeProvider::UtcNow();
    // Only notes the event in the savegame; its entity comes later from StartEvent. Both ends of
    // the span are included. Past events are checked too, or one that was already settled would
    // get a second record while the calendar still lists it.
    for (const EventInfo& event : contexts.service.eventScheduleProvider()->GetEvents(now, true))
        if (event.StartDateUtc <= now && now <= event.EndDateUtc && !WasEventAlreadyActive(game, event) &&
            !IsEventAlreadyActive(game, event))
            RunningRecords(game).push_back(CreateEventSavegame(game, event));
}

/// A clock that was set back ends nothing: the record of an event that seems to lie ahead waits for its time.
bool IsOver(const EventSavegame& record)
{
    // A record can therefore be active, over or still ahead. The last is neither of the first two,
    // and TryStartEvents leaves it as it is.
    return record.StartDateUtc <= DateTimeProvider::UtcNow() && !IsEventActive(record);
}

/// An online event begins only when the one before it is settled.
bool WaitsForEarlierWeek(GameContext& game, const EventSavegame& record)
{
    // The record asked about is active itself and so isn't found by the second check. If last
    // week's record is over but not yet erased, this week's gets no entity; a later pass of the
    // loop or a later refresh starts it.
    return TryGetActiveEventEntity(game, record.EventName) ||
           std::ranges::any_of(RunningRecords(game), [&](const auto& other) {
               return other->EventName == record.EventName && IsOver(*other);
           });
}

/// A record that is cleared doesn't come back, so the device's clock alone isn't enough.
bool MayClearRecords(const Contexts& contexts)
{
    // This holds for records without a leaderboard too. While it is false, a record that is over
    // stays in the list and is tried again at the next refresh.
    return IsServerTimeInSyncAndReliable(contexts.game) && contexts.service.hasLeaderboardsService();
}

host::Task<> TryStartEvents(Contexts& contexts)
{
    GameContext& game = contexts.game;
    AddActiveEventsFromScheduler(contexts);
    // A copy, because the loop erases from the savegame's list and other refreshes may change that
    // list during the wait. The shared pointers keep the records alive meanwhile, and sorting
    // leaves the saved order alone.
    EventRecords records = RunningRecords(game);
    // Online events come last: the others must not wait for their final scores. And a clock that was ahead may have
    // noted a later week before an earlier one, which must be settled first.
    std::ranges::stable_sort(records, {}, [](const auto& record) {
        // False sorts before true, then the earlier start wins. A story from Friday and online
        // events from Monday and from the Monday after are handled in the order story, first
        // Monday, second Monday, so the second can start in the same pass that settles the first.
        return std::pair(EventNames::IsOnlineEvent(record->EventName), record->StartDateUtc);
    });
    for (const std::shared_ptr<EventSavegame>& record : records) {
        const bool isOnline = EventNames::IsOnlineEvent(record->EventName);
        if (IsEventActive(*record)) {
            // A running record is met again at each refresh, so only one without an entity is
            // started.
            if (!DoesEventEntityExists(game, *record) && !(isOnline && WaitsForEarlierWeek(game, *record)))
                StartEvent(game, *record);
        } else if (IsOver(*record) && MayClearRecords(contexts)) {
            if (HasLeaderboard(*record)) {
                // Holds the board itself, so it outlives the wait even if the record's own pointer
                // changes.
                const std::shared_ptr<LeaderBoardSavegame> board = record->LeaderBoardSavegame;
                auto settling = FetchLeaderboardFinalScore(contexts, board->LeaderboardId);
                co_await settling;
                if (!IsOver(*record)) continue; // the clock was set right meanwhile
                PayPromisedDay(game, *board);
            }
            // Compares pointers, so just this record goes. If another refresh has removed it
            // during the wait, nothing happens.
            std::erase(RunningRecords(game), record);
        }
    }
}

void TryStartUpcomingEvent(Contexts& contexts)
{
    GameContext& game = contexts.game;
    const DateTime now = DateTimeProvider::UtcNow();
    for (const EventInfo& event : contexts.service.eventScheduleProvider()->GetEvents(now, true)) {
        // Announcements aren't saved. After a restart they are built again from the calendar.
        if (event.StartDateUtc <= now || DoesEventEntityExists(game, event) || WasEventAlreadyActive(game, event))
            continue;
        // Online events aren't announced on the device's clock alone; the next refresh after the
        // server's answer can do it.
        if (EventNames::IsOnlineEvent(event.EventName) && !IsServerTimeInSyncAndReliable(game)) continue;
        CreateEventEntity(game, event).isUpcomingEvent(true);
    }
}

/// A timer adds up frames, and may run out a moment before the clock has reached its date. False when that has come.
bool ContinueUntil(GameEntity& timer, DateTime date)
{
    // Keeps a tiny rest from giving a timer that ends at once. With 0.01 seconds left the timer
    // gets 0.05, and when it runs out the date has passed and the answer is false.
    constexpr double kShortest = 0.05;
    const double left = (date - DateTimeProvider::UtcNow()).totalSeconds();
    if (left > 0) timer.ReplaceTimer(std::max(left, kShortest));
    return left > 0;
}

// ---- Systems

struct EventScheduleInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    // RefreshEvent does nothing until this provider is set.
    void Initialize() override { contexts.service.SetEventScheduleProvider(CreateEventSchedule(game)); }
};

struct StartEventOnUnlockSystem final : GameReaction {
    explicit StartEventOnUnlockSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Locked())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::Event) || IsFeature(entity, Features::Race) ||
               IsFeature(entity, Features::VanguardLeagues) || IsFeature(entity, Features::SlayerSeason);
    }
    // One refresh covers all features unlocked together. The task isn't awaited here or in the
    // other systems, so they don't wait for final scores.
    void Execute(GameEntities) override { RefreshEvent(contexts); }
};

struct EventScheduleFeature final : ecs::Feature {
    explicit EventScheduleFeature(Contexts& contexts)
    {
        Add<EventScheduleInitializeSystem>(contexts);
        Add<EventOverviewCheatViewSystem>(contexts);
        Add<StartEventOnUnlockSystem>(contexts);
    }
};

/// Also starts the events of the savegame, before other features look for them.
struct EventFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        Logger::Log("EventFeatureInitializeSystem Initialize");
        GameEntity& feature = game.CreateEntity();
        feature.AddFeature(Features::Event);
        feature.AddTimeLineUnlock(TimeLineCountUnlocks::Event);
        // Lifting this lock later is what triggers StartEventOnUnlockSystem.
        feature.isLocked(true);
        RefreshEvent(contexts);
    }
};

/// Whether the event that the timer belongs to waits for it.
bool IsEventTimer(const GameEntity& timer)
{
    // An event has two timers, and the one it isn't waiting for must not start or stop it. The
    // checks before the comparison keep an empty reference from being followed.
    return timer.hasEventRef() && timer.eventRef() && GetEventTimer(*timer.eventRef().get()) == &timer;
}

struct EventRunOutOfTimeSystem final : GameReaction {
    explicit EventRunOutOfTimeSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& timer) const override
    {
        return IsEventTimer(timer) && timer.eventRef()->isActiveEvent();
    }
    void Execute(GameEntities timers) override
    {
        for (GameEntity* timer : timers) {
            GameEntity& event = *timer->eventRef().get();
            // If the timer was early it is set again, and its next end brings it back here.
            // Stopping leaves the record in the savegame until a refresh settles it.
            if (!ContinueUntil(*timer, event.endTimeRef().EndTimeUtc)) StopEvent(event);
        }
    }
};

struct StartEventFromUpcomingSystem final : GameReaction {
    explicit StartEventFromUpcomingSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& timer) const override
    {
        return IsEventTimer(timer) && timer.eventRef()->isUpcomingEvent();
    }
    void Execute(GameEntities timers) override
    {
        bool isDue = false;
        // The |= has no short circuit, so each timer is looked at even after one was due. If the
        // first is due and the second is 0.3 seconds early, the second still gets its new timer;
        // with || it would be left without one.
        for (GameEntity* timer : timers)
            isDue |= !ContinueUntil(*timer, timer->eventRef()->startTimeRef().StartTimeUtc);
        if (isDue) RefreshEvent(contexts);
    }
};

struct StartOrStopEventFromPauseSystem final : AppReaction {
    explicit StartOrStopEventFromPauseSystem(Contexts& all) : AppReaction(all, Removed(AppMatcher::AppPaused())) {}
    // Asks again because the app may have been paused anew before the reaction runs.
    bool Accepts(const AppEntity&) const override { return !app.isAppPaused(); }
    void Execute(AppEntities) override { RefreshEvent(contexts); }
};

/// Also when the device's clock is wrong: from now on the game's own is right. Without an answer, the device's counts.
struct StartOrStopEventOnServerTimeSystem final : GameReaction {
    // Pending can also end without a status, when no answer came. Other entities may be pending
    // too, so Accepts lets only the server time's entity through.
    explicit StartOrStopEventOnServerTimeSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::ServerTimeStatus()), Lost(GameMatcher::Pending()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isServerTimeFeature(); }
    void Execute(GameEntities) override { RefreshEvent(contexts); }
};

// Gives a refresh that had to leave something undone another try whenever a battle of the normal
// game begins.
struct StartEventOnCurrentBattleSystem final : GameReaction {
    explicit StartEventOnCurrentBattleSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrentBattle())) {}
    bool Accepts(const GameEntity&) const override { return IsGameMode(game, GameMode::Normal); }
    void Execute(GameEntities) override { RefreshEvent(contexts); }
};

/// Calls the player back for the event that begins next.
struct EventPushNotificationSystem final : AppReaction {
    explicit EventPushNotificationSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::AppPaused())) {}
    bool Accepts(const AppEntity&) const override
    {
        return IsServerTimeInSyncAndReliable(game) && IsFeatureUnlocked(game, Features::Event) &&
               contexts.service.hasPushNotificationService();
    }
    void Execute(AppEntities) override
    {
        const auto startOf = [](const GameEntity* event) { return event->startTimeRef().StartTimeUtc; };
        const std::vector<GameEntity*> announced = game.GetGroup(GameMatcher::UpcomingEvent()).entities();
        const auto next = std::ranges::min_element(announced, {}, startOf);
        // The first check covers an empty list and must come before the iterator is used. With
        // events at 14:00 and 18:00, a pause at 13:00 schedules the one at 14:00.
        if (next == announced.end() || startOf(*next) <= DateTimeProvider::UtcNow()) return;
        const std::string title = game.eventFeatureConfig()->PushNoteTitle.Text();
        const std::string text = GetBaseEventConfig(**next).EventTitle.Text();
        Logger::Log("Schedule push notification: " + startOf(*next).text() + " message: " + title + ", " + text);
        ScheduleGameNotification(contexts, title, startOf(*next), text);
    }
};

} // namespace

host::Task<> RefreshEvent(Contexts& contexts)
{
    if (!contexts.service.hasEventScheduleProvider()) co_return;
    // The order counts: ended events and due announcements go first, since their entities would
    // keep new ones from being created.
    CheckEventsEnded(contexts);
    auto starting = TryStartEvents(contexts);
    // New announcements wait here as well, for as long as a final score is being fetched. The
    // contexts are held by reference and must outlive the task.
    co_await starting;
    TryStartUpcomingEvent(contexts);
}

void StopEvent(GameEntity& event)
{
    // Makes a second call harmless: the flags below and the cleanup of daily rewards happen once
    // per event.
    if (!event.isActiveEvent()) return;
    const std::string& name = event.eventName();
    event.isActiveEvent(false);
    DestroyEventEntity(event);
    // The name and the flags belong to an event that is already marked as destroyed, so its
    // components must last until the end of this method. Exactly one of the two flags is set,
    // depending on completion.
    if (EventNames::IsEventStory(name) || EventNames::IsSlayerEvent(name)) {
        event.isCompleteContent(event.isComplete());
        event.isFailContent(!event.isComplete());
    }
    if (EventNames::IsLeaguesEvent(name)) CleanupAllUnclaimedDailyRewardsBecauseEventEnded(GameOf(event));
    Logger::Log("Stopping Event: " + name);
}

void AddEventLifecycleSystems(ecs::Feature& feature, Contexts& contexts)
{
    // This comes first because EventFeatureInitializeSystem refreshes while it initializes, and
    // without the schedule that refresh would do nothing.
    feature.Add<EventScheduleFeature>(contexts);
    feature.Add<EventFeatureInitializeSystem>(contexts);
    // Events are announced one timeline before they open.
    feature.AddNamed<FeatureInitializeSystem>("EventUnlockFeatureInitializeSystem", contexts, Features::EventUnlock,
                                              &GameEntity::AddTimeLineUnlock, TimeLineCountUnlocks::EventUnlock);
    feature.Add<EventRunOutOfTimeSystem>(contexts);
    feature.Add<StartEventFromUpcomingSystem>(contexts);
    feature.Add<StartOrStopEventFromPauseSystem>(contexts);
    feature.Add<StartOrStopEventOnServerTimeSystem>(contexts);
    feature.Add<StartEventOnCurrentBattleSystem>(contexts);
    feature.Add<EventPushNotificationSystem>(contexts);
}
