/*
 * Exercises server time, pauses and the daily reset with just their systems, on a clock that the
 * tests set by hand. Begin lets the first request for the time happen; BeAway moves the clock
 * during a pause, and the return makes the game ask again. clockError is how far the device's
 * clock is ahead of the server's, so it must be changed before the request that should notice it.
 * Tests then look at the sync status, the drift in the savegame and the new-day flag of a daily
 * entity.
 */
#include "backend/server_time.h"

#include "app/pause.h"
#include "app/timers.h"
#include "backend/backend_config.h"
#include "backend/date_timers.h"
#include "ecs/systems.h"
#include "host/device.h"
#include "savegame/records/savegame.h"
#include "support/app_test.h"

using host::DateTime;
using host::TimeSpan;

namespace {

class ServerTimeTest : public AppTest {
protected:
    ServerTimeTest()
    {
        host::SetTimeZone("UTC");
        host::clock().SetUtcNow(DateTime::Utc(2026, 3, 1, 12));
        contexts.service.SetLoggingService(std::make_shared<LoggingService>(loggingConfig_));
        contexts.game.SetServerTimeConfig(&config);
        contexts.game.SetBackendsConfig(&backends_);
        contexts.app.SetSavegame(std::make_shared<Savegame>());
        contexts.game.SetGameSavegame(savegame);
        systems.Add<DateTimerFeature>(contexts);
        systems.Add<TimerFeature>(contexts);
        systems.Add<ServerTimeFeature>(contexts);
        systems.Add<AppPauseFeature>(contexts);
        systems.Add<GameCleanupSystems>(contexts);
        systems.Initialize();
        Run(0.1f);
    }
    // The time zone belongs to the whole process, and some tests change it.
    ~ServerTimeTest() override { host::SetTimeZone("UTC"); }

    void Begin()
    {
        contexts.app.isCloudProviderInit(true);
        Run(0.1f);
    }
    /// The player leaves the game and comes back.
    void BeAway(TimeSpan time, AppPauseType reason = AppPauseType::User)
    {
        contexts.game.isVideoAdPlaying(reason == AppPauseType::Ad);
        contexts.app.isAppPaused(true);
        // A frame of no length lets the systems see the pause before the clock jumps. Without it,
        // the app would be paused and resumed between two frames, and nobody would notice.
        Run(0);
        host::clock().SetUtcNow(host::clock().utcNow() + time);
        contexts.app.isAppPaused(false);
        Run(0.1f);
    }
    bool isReliable() const { return IsServerTimeInSyncAndReliable(contexts.game); }
    const ServerTimeStatusComponent& status() { return contexts.game.serverTimeFeatureEntity()->serverTimeStatus(); }

    GameEntity& AddDaily()
    {
        GameEntity& entity = contexts.game.CreateEntity();
        entity.isResetDaily(true);
        return entity;
    }
    /// Whether a new day has come since the last call.
    static bool TakeNewDay(GameEntity& entity)
    {
        // Clears the flag as it reads it, so that a later true means another new day.
        const bool isNew = entity.isNewDay();
        entity.isNewDay(false);
        return isNew;
    }

    ServerTimeConfig config{.FetchRetryDelaySeconds = 3,
                            .MaxSystemClockDriftSeconds = 300,
                            .MaxDriftChangeThresholdSeconds = 60,
                            .HardRefreshIntervalSeconds = 3600,
                            .ActiveEventChangedFetchDelaySeconds = 2};
    std::shared_ptr<VanguardsSavegame> savegame = std::make_shared<VanguardsSavegame>();
    TimeSpan& clockError = host::outside().deviceClockError;

private:
    LoggingConfig loggingConfig_;
    BackendsConfig backends_;
};

TEST_F(ServerTimeTest, CorrectsTheDevicesClock)
{
    EXPECT_FALSE(isReliable());
    Begin();
    EXPECT_TRUE(isReliable());

    struct Case {
        int secondsAhead;
        bool isInSync;
        int change;
    };
    // The change is measured from the drift of the case before, even if that one was out of sync:
    // from 301 to -300 it is -601, and from -301 to 0 it is 301. Steps of one second, as from 300
    // to 301, lie below the threshold of 60 and count as none. In sync means at most 300 seconds
    // either way.
    for (const Case& c :
         {Case{300, true, 300}, {301, false, 0}, {-300, true, -601}, {-301, false, 0}, {0, true, 301}}) {
        SCOPED_TRACE(c.secondsAhead);
        clockError = TimeSpan::Seconds(c.secondsAhead + (c.secondsAhead < 0 ? -0.9 : 0.9)); // the fraction is cut off
        BeAway({});
        EXPECT_EQ(isReliable(), c.isInSync);
        EXPECT_EQ(DateTimeProvider::UtcNow(), host::clock().utcNow() - TimeSpan::Seconds(c.secondsAhead));
        EXPECT_EQ(status().DriftChange, TimeSpan::Seconds(c.change));
        EXPECT_EQ(status().NeedsDriftCorrection, c.change != 0);
        EXPECT_EQ(savegame->TimeSavegame.LocalFromServerTimeDriftSeconds, c.secondsAhead);
    }
}

TEST_F(ServerTimeTest, AsksAgainAfterPausesEventsAndTheInterval)
{
    Begin();
    // Keeps the last answer's time between calls and tells whether a newer answer has come since.
    // This is why the lambda is mutable.
    auto asked = [this, last = status().LastServerTimeUtc]() mutable {
        return std::exchange(last, status().LastServerTimeUtc) != last;
    };
    // An advertisement also pauses the app, but a return from it causes no request; a return of
    // the player does.
    BeAway(TimeSpan::Minutes(1), AppPauseType::Ad);
    EXPECT_FALSE(asked());
    BeAway(TimeSpan::Minutes(1));
    EXPECT_TRUE(asked());

    GameEntity& event = contexts.game.CreateEntity();
    event.isActiveEvent(true);
    Run(3);
    event.isActiveEvent(false);
    // The end of an event is followed by a request after 2 seconds: none at 1.9, one at 2.1.
    Run(1.9f);
    EXPECT_FALSE(asked());
    Run(0.2f);
    EXPECT_TRUE(asked());

    // Leaves ten seconds on the timer, so nothing happens in the first 9 and the request comes
    // within the next 2.
    contexts.game.serverTimeFeatureEntity()->EditTimer() -= 2870; // of 2880 seconds
    Run(9);
    EXPECT_FALSE(asked());
    Run(2);
    EXPECT_TRUE(asked());
}

TEST_F(ServerTimeTest, NoticesAClockThatIsSetWhileTheGameRuns)
{
    GameEntity& daily = AddDaily();
    Begin();
    TakeNewDay(daily);
    const DateTime today = host::clock().utcNow();
    // Device and error move by the same day, so for the server it is still today. The jump alone
    // makes the time unreliable in the same frame; the answer then confirms it, and no new day is
    // given.
    clockError = TimeSpan::Days(1);
    host::clock().SetUtcNow(today + TimeSpan::Days(1));
    Run(0);
    EXPECT_FALSE(isReliable());
    Run(0.1f);
    EXPECT_FALSE(isReliable() || TakeNewDay(daily));

    clockError = {}; // the clock wasn't set: the device has slept
    host::clock().SetUtcNow(today + TimeSpan::Days(2));
    Run(0.1f);
    EXPECT_TRUE(isReliable() && TakeNewDay(daily));

    host::SetTimeZone("Asia/Tokyo"); // where it is nine in the evening
    Run(0.1f);
    // It is 12:00 UTC and thus 21:00 in Tokyo, which leaves three hours until midnight there. The
    // tolerance covers the few seconds by which the reset follows midnight.
    EXPECT_NEAR(daily.timer(), 3 * 3600, 10);

    // The clock advances while frames have no length, in steps too small to look like a clock that
    // was set. The timer may lag by the permitted drift, but no further: 7200 seconds are left,
    // give or take 310.
    for (int second = 0; second < 3600; ++second) { // with the screen off
        host::clock().SetUtcNow(host::clock().utcNow() + TimeSpan::Seconds(1));
        Run(0);
    }
    EXPECT_NEAR(daily.timer(), 2 * 3600, config.MaxSystemClockDriftSeconds + 10);
}

TEST_F(ServerTimeTest, NoNewDayWithoutServerTime)
{
    GameEntity& daily = AddDaily();
    host::device().SetReachability(host::Reachability::None);
    Begin();
    EXPECT_TRUE(contexts.game.isOfflineError());
    EXPECT_FALSE(contexts.game.playerOnline() || isReliable() || TakeNewDay(daily));

    host::device().SetReachability(host::Reachability::Lan);
    // A failed request is repeated after 3 seconds: 2.5 after the network's return it is too
    // early, 3.5 is enough.
    Run(2.5f);
    EXPECT_FALSE(isReliable());
    Run(1);
    EXPECT_TRUE(contexts.game.playerOnline() && isReliable() && TakeNewDay(daily));
    EXPECT_FALSE(contexts.game.isOfflineError());

    // The device's clock says tomorrow.
    clockError = TimeSpan::Days(1);
    BeAway(TimeSpan::Days(1));
    EXPECT_FALSE(isReliable() || TakeNewDay(daily));
    // The corrected time stays on 1 March although the device shows the 2nd, so setting the clock
    // ahead gains nothing.
    EXPECT_EQ(DateTimeProvider::Now().date(), DateTime(2026, 3, 1));

    clockError = {};
    BeAway({});
    EXPECT_TRUE(TakeNewDay(daily));
}

TEST_F(ServerTimeTest, OneNewDayForEachDate)
{
    GameEntity& daily = AddDaily();
    // The start date already counts as reset, so the first day must not be given again.
    savegame->ResetDailySavegame.LastResetUtc = DateTime(2026, 3, 1);
    Begin();
    EXPECT_FALSE(TakeNewDay(daily) || TakeNewDay(AddDaily()));

    BeAway(TimeSpan::Days(3));
    EXPECT_TRUE(TakeNewDay(daily));
    // Back to 2 March and forward to the 4th again: that date has had its reset.
    BeAway(TimeSpan::Days(-2));
    BeAway(TimeSpan::Days(2));
    EXPECT_FALSE(TakeNewDay(daily)) << "the clock was set back";

    GameEntity& late = AddDaily();
    Run(0);
    EXPECT_TRUE(TakeNewDay(late));
    BeAway({});
    EXPECT_FALSE(TakeNewDay(late) || TakeNewDay(daily));
    EXPECT_EQ(savegame->ResetDailySavegame.LastResetUtc.text(), "2026-03-04T00:00:00") << "saved without a time zone";
}

TEST_F(ServerTimeTest, TheDayBeginsAtThePlayersMidnight)
{
    GameEntity& daily = AddDaily();
    Begin();
    for (const char* zone : {"UTC", "America/New_York", "Asia/Tokyo"}) {
        SCOPED_TRACE(zone);
        host::SetTimeZone(zone);
        // Two days ahead, so that coming back already crosses a date. TakeNewDay below then clears
        // that flag, and what follows can only come from the midnight under test.
        const DateTime tomorrow = DateTimeProvider::Now().date() + TimeSpan::Days(2);
        host::clock().SetUtcNow((tomorrow - TimeSpan::Seconds(10)).toUtc());
        BeAway({});
        TakeNewDay(daily);
        // The clock starts 10 seconds before midnight and the reset comes 5 seconds after it.
        // After 9 seconds it isn't due; after 16 it has passed.
        Run(9);
        EXPECT_FALSE(TakeNewDay(daily));
        Run(7);
        EXPECT_TRUE(TakeNewDay(daily));
        EXPECT_EQ(daily.endDate(), tomorrow + TimeSpan::Days(1) + TimeSpan::Seconds(5));
    }
}

} // namespace
