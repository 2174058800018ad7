// Remote configuration, notifications and the watchdog.

#include "app/translate.h"
#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "platform/remote_config.h"
#include "support/running_game.h"

#include <semaphore>

using namespace std::chrono_literals;

namespace {

class PlatformServices : public RunningGame {
protected:
    const RemoteConfigData& remote() { return contexts().service.remoteConfigService()->data(); }
    // Replaces what the service will answer. The running game notices it only with its next fetch.
    void Publish(const char* json) { host::WriteFile(dataFolder() / "cloud/remote_config.json", json); }
    // Cuts the network after the restart but before the home screen, so that the values can come
    // only from the cache or the defaults.
    void RestartOffline()
    {
        HeadlessGame::Restart();
        host::device().SetReachability(host::Reachability::None);
        RunToHomeScreen();
        Run(0.2f);
    }
};

TEST_F(PlatformServices, FetchedValuesCountAtOnceAndAtAnOfflineStart)
{
    Publish(R"({"NewestGameVersion": "2.0.0", "BattleBannersEnabled": true, "FbAdRevReportWindowDays": "soon"})");
    ExpectError("Failed to parse FbAdRevReportWindowDays");
    // Starts from the defaults, so the comparison also covers the values that the service doesn't
    // name.
    RemoteConfigData expected = game().remoteConfigServiceConfig()->DefaultConfig;
    expected.NewestGameVersion = "2.0.0";
    expected.BattleBannersEnabled = true;
    // A value that can't be parsed becomes 0 and doesn't fall back to its default.
    expected.SocialAdRevReportWindowDays = 0;
    Restart();
    Run(0.2f);
    EXPECT_EQ(AsDictionary(remote()), AsDictionary(expected));
    // The cache holds texts, so the true of the service is stored as "True".
    EXPECT_NE(host::preferences().GetText("TW.RemoteConfig.Cache").find(R"("BattleBannersEnabled": "True")"),
              std::string::npos);

    // The service now names nothing, but the offline start can't know this and must still show the
    // cached values.
    Publish("{}");
    RestartOffline();
    EXPECT_EQ(AsDictionary(remote()), AsDictionary(expected));
    host::device().SetReachability(host::Reachability::Lan);
    Run(20);
    EXPECT_FALSE(remote().BattleBannersEnabled) << "what the service no longer names goes back to its default";
}

TEST_F(PlatformServices, DamagedCacheIsReadInPartAndRetriesEnd)
{
    // Lets the fetch of this start finish first, so that it can't overwrite the cache written
    // next.
    Run(0.2f);
    // Each entry is odd in its own way. Spaces, a sign and a thousands separator still give 1000,
    // null gives the version of the device, "x" gives 0, and "TRUE" counts despite its capitals.
    host::preferences().Set("TW.RemoteConfig.Cache",
                            R"({"FbAdRevReportThresholdCents": " +1,000 ", "NewestGameVersion": null,
        "FbAdRevReportWindowDays": "x", "BattleBannersEnabled": "TRUE"})");
    RestartOffline();
    EXPECT_EQ(remote().SocialAdRevReportThresholdCents, 1000);
    EXPECT_EQ(remote().SocialAdRevReportWindowDays, 0);
    EXPECT_EQ(remote().NewestGameVersion, host::device().version) << "otherwise the stars of the rating never show";
    EXPECT_TRUE(remote().BattleBannersEnabled);

    // Six minutes offline use up the retries. After that even a working network changes nothing,
    // and the cached 1000 stays for this session.
    for (int seconds = 0; seconds < 360; ++seconds) Step(1);
    host::device().SetReachability(host::Reachability::Lan);
    for (int seconds = 0; seconds < 30; ++seconds) Step(1);
    EXPECT_EQ(remote().SocialAdRevReportThresholdCents, 1000);
}

TEST_F(PlatformServices, AThrottledFetchIsTriedAgain)
{
    Publish(R"({"BattleBannersEnabled": true})");
    HeadlessGame::Restart();
    // The fetch is refused for 30 seconds. After 25 seconds the value can't be there yet, and
    // after 50 a later attempt must have brought it.
    host::outside().remoteConfig.throttledUntil = host::clock().utcNow() + host::TimeSpan::Seconds(30);
    RunToHomeScreen();
    for (int seconds = 0; seconds < 25; ++seconds) Step(1);
    EXPECT_FALSE(remote().BattleBannersEnabled);
    for (int seconds = 0; seconds < 25; ++seconds) Step(1);
    EXPECT_TRUE(remote().BattleBannersEnabled);
}

TEST_F(PlatformServices, ANotificationAnnouncesTomorrowsTasks)
{
    host::Notifications& center = host::outside().notifications;
    Run(0.2f);
    engine().Pause(true);
    const host::DateTime midnight = host::DateTime::Utc(2026, 1, 6);
    // Takes everything due up to one second before midnight, so that the next one found within the
    // following two seconds is the one about the tasks.
    while (center.TakeDue(midnight - host::TimeSpan::Seconds(1))) {
    } // notifications of other features
    const auto due = center.TakeDue(midnight + host::TimeSpan::Seconds(1));
    ASSERT_TRUE(due);
    EXPECT_EQ(due->title, Translate("General/TaskNewTasksAvailable"));

    // Notifications are planned when the player leaves and withdrawn within one step of the
    // return, so none is left while the game is played.
    engine().Pause(false);
    Run(0.2f);
    engine().Pause(true);
    EXPECT_FALSE(center.scheduled.empty());
    engine().Pause(false);
    Step();
    EXPECT_TRUE(center.scheduled.empty());
}

TEST(Watchdog, AlertsOnceForEachFreeze)
{
    const TempFolder folder;
    std::filesystem::create_directories(folder.path);
    host::Log log;
    host::CrashReporter reporter(folder.path / "crashes.txt");
    std::counting_semaphore<> barks(0);
    // Declared after the semaphore and the reporter that it uses, and therefore destroyed before
    // them.
    host::Watchdog watchdog;
    watchdog.alert = [&](const auto&) { barks.release(); };
    watchdog.Start({20ms, "Title", "Message", &reporter});
    EXPECT_FALSE(barks.try_acquire_for(60ms)) << "before the first beat";
    // One beat followed by silence is one freeze. It gives a single alert, with no repeat within
    // 60 ms, three times the limit of 20 ms, and the next beat makes the watchdog ready again. The
    // 10 seconds are only an upper bound for a slow machine.
    for (int freeze = 0; freeze < 2; ++freeze) {
        watchdog.Beat();
        EXPECT_TRUE(barks.try_acquire_for(10s));
        EXPECT_FALSE(barks.try_acquire_for(60ms));
    }
    EXPECT_NE(host::ReadFile(folder.path / "crashes.txt").value().find("froze"), std::string::npos);
}

} // namespace
