/*
 * Starts a new day for entities with ResetDaily, once the calendar has moved on and server time is
 * reliable. A feature entity carries the next midnight as its end date, from which date_timers.cpp
 * makes a timer. When that timer ends, server time is asked for again, and the status that arrives
 * makes ResetDailySystem compare dates. The last day begun is kept in the savegame, so a restart
 * on the same day doesn't begin it twice. A separate feature schedules the reminder when the app
 * is paused.
 */
#include "backend/daily_reset.h"

#include "app/date_time_provider.h"
#include "app/logging.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "backend/server_time.h"
#include "ecs/bases.h"
#include "platform/push_notifications.h"
#include "savegame/records/savegame.h"

#include <unordered_set>

namespace {

struct ResetDailyFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // ResetDailyTimerSystem and RequestServerTimeOnTimerSystem rely on this one entity; the
        // former uses it without a null check.
        GameEntity& feature = game.CreateEntity();
        feature.isResetDailyFeature(true);
        feature.isLocalTime(true); // its end is the player's midnight
    }
};

struct ResetDailyLocalTimeSystem final : GameReaction {
    explicit ResetDailyLocalTimeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ResetDaily())) {}
    void Execute(GameEntities entities) override
    {
        // The end date set below is a local time, so the time left must be measured with the local
        // clock too.
        for (GameEntity* entity : entities) entity->isLocalTime(true);
    }
};

struct ResetDailySystem final : GameReaction {
    explicit ResetDailySystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::ResetDaily()), Added(GameMatcher::ServerTimeStatus()))
    {}
    void Execute(GameEntities) override
    {
        // Nothing is lost by leaving: the next server time status runs this again for the whole
        // group.
        if (!IsServerTimeInSyncAndReliable(game)) return;
        const host::DateTime today = DateTimeProvider::Now().date();
        // A reference into the savegame, so assigning to it changes what is saved. It holds a date
        // of the local calendar.
        host::DateTime& lastReset = game.gameSavegame()->ResetDailySavegame.LastResetUtc;
        // A clock that was once far ahead must not stop the days until then.
        if (lastReset.date() > today + host::TimeSpan::Days(7)) lastReset = today;
        // A date up to seven days ahead is kept: if it is 3 days ahead, the next day begins 4 days
        // from now. One 10 days ahead has just become today, so the next begins tomorrow.
        if (lastReset.date() < today) {
            lastReset = today;
            served_.clear();
            hasDayBegun_ = true;
        }
        for (GameEntity& entity : daily_) {
            entity.ReplaceEndDate(GetStartOfNextDayLocal());
            // After a restart on the same day the flag is still false, so entities get an end date
            // but no second NewDay. The insert succeeds once for each entity until served_ is
            // cleared.
            if (hasDayBegun_ && served_.insert(entity).second) entity.isNewDay(true);
        }
    }

    ecs::Group<GameEntity>& daily_ = game.GetGroup(GameMatcher::ResetDaily());
    bool hasDayBegun_ = false; ///< in this run; entities that come later then get their `NewDay` at once
    std::unordered_set<GameEntityRef> served_;
};

struct ResetDailyTimerSystem final : GameReaction {
    explicit ResetDailyTimerSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ServerTimeStatus())) {}
    void Execute(GameEntities) override
    {
        GameEntity& feature = *game.resetDailyFeatureEntity();
        // Without reliable time there is no midnight to wait for; the next good status sets the
        // date again.
        if (IsServerTimeInSyncAndReliable(game))
            feature.ReplaceEndDate(GetStartOfNextDayLocal());
        else if (feature.hasEndDate())
            feature.RemoveEndDate();
    }
};

/// At midnight, asks for server time: it must agree that a new day has begun.
struct RequestServerTimeOnTimerSystem final : GameReaction {
    explicit RequestServerTimeOnTimerSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isResetDailyFeature(); }
    // No day starts here. ResetDailySystem decides that when a server time status is added.
    void Execute(GameEntities) override { game.serverTimeFeatureEntity()->isReset(true); }
};

/// A second after the player's midnight.
struct DailyPushNotesSystem final : AppReaction {
    explicit DailyPushNotesSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::AppPaused())) {}
    bool Accepts(const AppEntity&) const override { return IsServerTimeInSyncAndReliable(game); }
    void Execute(AppEntities) override
    {
        // Truncating puts the time within the first second after midnight: at 23:59:50.4 the wait
        // is 10.6, cut to 10, which gives 00:00:00.4. The wait comes from the local clock but is
        // added to UTC.
        const double seconds = std::trunc(86401 - DateTimeProvider::Now().timeOfDay().totalSeconds());
        const host::DateTime now = DateTimeProvider::UtcNow(), fireTime = now + host::TimeSpan::Seconds(seconds);
        Logger::Log("Now: " + now.text());
        Logger::Log("Schedule push notification: " + fireTime.text());
        ScheduleGameNotification(contexts, Translate("General/TaskNewTasksAvailable"), fireTime);
    }
};

} // namespace

ResetDailyFeature::ResetDailyFeature(Contexts& contexts)
{
    Add<ResetDailyFeatureInitializeSystem>(contexts);
    Add<ResetDailyLocalTimeSystem>(contexts);
    Add<ResetDailySystem>(contexts);
    Add<ResetDailyTimerSystem>(contexts);
    Add<RequestServerTimeOnTimerSystem>(contexts);
}

PushNotesFeature::PushNotesFeature(Contexts& contexts) { Add<DailyPushNotesSystem>(contexts); }
