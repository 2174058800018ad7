/*
 * Checks the rules that decide about ads, and then the whole ad flow inside a running game. The
 * first test fills a MetricService by hand and measures rules parsed from JSON against it. The
 * other tests share a fixture: Ask puts a request on a new entity and makes one step, Finish waits
 * for the video to end, and the assertions read the flags, metrics, savegame and layout left
 * behind. Ad supply is simulated through host::outside().ads, which has to be set before the
 * request it should affect.
 */
#include "ads/ad_rules.h"
#include "ads/ad_service.h"
#include "analytics/metrics/metric_service.h"
#include "analytics/tracking_service.h"
#include "host/outside/outside.h"
#include "host/scene/screen.h"
#include "platform/remote_config.h"
#include "support/running_game.h"

namespace {

TEST(AdRules, EachKindMeasuresItsOwnMetric)
{
    using host::TimeSpan;
    const host::DateTimeOffset now(host::DateTime(2026, 3, 10, 12), 0);
    MetricService metrics;
    SessionDataCollector firstRun;
    // The loaded run began 900 seconds ago and lasted 100 seconds; the current one lasts 20.
    // Together they give 2 sessions, 120 seconds played, an average of 60 and an install time 900
    // seconds back.
    firstRun.StartSession(now - TimeSpan::Seconds(900));
    firstRun.TickSessionElapsedTime(100);
    metrics.SessionRawDataCollector.Load(firstRun.Save());
    metrics.SessionRawDataCollector.StartSession(now);
    metrics.SessionRawDataCollector.TickSessionElapsedTime(20);
    metrics.AdRawDataCollector.AdWatched(now - TimeSpan::Days(1), 0.5, true);
    metrics.AdRawDataCollector.AdWatched(now - TimeSpan::Seconds(60), 0.25, false);
    metrics.AdRawDataCollector.AdLoaded(now, 1);
    metrics.AdRawDataCollector.AdLoaded(now, 4);
    metrics.PurchaseRawDataCollector.PurchaseMade(now - TimeSpan::Seconds(30), 7);
    metrics.GameProgressRawDataCollector.RecordGameProgress("Age", 5);

    // Each text begins with the value of $type and may go on with further members, because it is
    // pasted in just before the closing brace. A rule without Ads or Window counts both ads, hence
    // 2 in the first case.
    const std::pair<std::string, double> cases[] = {
        {R"("AdCountRule")", 2},
        {R"("AdCountRule", "Ads": "Forced", "Window": "CurrentDay")", 0},
        {R"("AdRevenueRule", "Ads": "Voluntary")", 0.25},
        {R"("OfferedAdRevenueRule", "Value": "Max")", 4},
        {R"("OfferedAdRevenueRule", "Value": "Min", "Window": "PreviousDay")", 0},
        {R"("TimeSinceLastAdRule")", 60},
        {R"("TimeSinceLastAdRule", "Ads": "Forced")", 86400},
        {R"("PurchaseCountRule")", 1},
        {R"("PurchaseRevenueRule")", 7},
        {R"("TimeSinceLastPurchaseRule")", 30},
        {R"("SessionCountRule")", 2},
        {R"("CurrentSessionTimeRule")", 20},
        {R"("AverageSessionTimeRule")", 60},
        {R"("TotalTimePlayedRule")", 120},
        {R"("TimeSinceInstallRule")", 900},
        {R"("GameProgressRule", "Progress": "Age")", 5},
        {R"("GameProgressRule", "Progress": "Timeline")", 0},
    };
    for (const auto& [members, value] : cases) {
        SCOPED_TRACE(members);
        AdRule rule;
        host::FromJson(R"({"Min": 1, "Max": 60, "$type": )" + members + "}", rule);
        EXPECT_EQ(rule.Measure(metrics, now), value);
        // Both bounds are inclusive: a count of 1 and a time of 60 still hold, while 0.25 and
        // 86400 do not.
        EXPECT_EQ(rule.Holds(metrics, now), value >= 1 && value <= 60);
    }
}

struct Ads : RunningGame {
    Ads() { Run(0.5f); }
    // Forced and voluntary placements are requested with different flags, so the service is asked
    // which one applies. Just one step is made, so an ad that starts is still playing when this
    // returns.
    GameEntity& Ask(const char* placement)
    {
        GameEntity& asker = game().CreateEntity();
        asker.AddAdPlacement(placement);
        contexts().service.adService()->IsPlacementForced(placement) ? asker.isTryGetForcedAd(true)
                                                                     : asker.isTryGetReward(true);
        Step();
        return asker;
    }
    void EnableBanners(bool enable)
    {
        // The change is made on a copy of the current data, so the other remote settings keep
        // their values.
        RemoteConfigData remote = contexts().service.remoteConfigService()->data();
        remote.BattleBannersEnabled = enable;
        contexts().service.remoteConfigService()->SimulateUpdate(remote);
    }
    // On a timeout ASSERT_TRUE leaves this method but not the calling test, which carries on with
    // its own checks.
    void Finish()
    {
        ASSERT_TRUE(RunUntil(4, [&] { return !game().isVideoAdPlaying(); }));
        Run(0.5f);
    }
};

TEST_F(Ads, AWatchedAdIsReportedAndSaved)
{
    const auto history = [this] {
        return contexts().service.metricService()->AdRawDataCollector.GetHistory(host::clock().now());
    };
    // No real total is negative, so the check for 0 below also fails if the event never arrives.
    // The listener reads the metrics at the moment of the event, which must come before the
    // revenue is added to them.
    double before = -1;
    contexts().service.trackingService()->TrackAdRevenuePaid.Listen(
        [&](auto&) { before = history().AllAdRevenue.LifetimeTotal; });
    Ask(AdPlacements::FoodBoost);
    const double gameTime = host::clock().time();
    Run(2);
    EXPECT_EQ(host::clock().time(), gameTime) << "the game stands still behind an ad";
    Finish();
    const AdSavegame& record = contexts().app.savegame()->Data.AdSavegame;
    ASSERT_TRUE(record.LastAdInfo);
    EXPECT_EQ(record.LastAdInfo->Placement, "FoodBoost");
    EXPECT_EQ(record.TotalAdRevenue, host::outside().ads.revenue);
    EXPECT_EQ(before, 0) << "the revenue would count twice";
    EXPECT_EQ(history().VoluntaryAdWatchedCount.LifetimeTotal, 1);
}

TEST_F(Ads, ForcedAdIsShownOnlyIfItsRulesHold)
{
    // Refs are kept instead of plain references because both askers are expected to be gone at the
    // end, whether their ad was shown or not.
    const GameEntityRef first = Ask(AdPlacements::ForcedInterstitial);
    EXPECT_TRUE(game().isVideoAdPlaying());
    Finish();
    const GameEntityRef tooSoon = Ask(AdPlacements::ForcedInterstitial);
    EXPECT_FALSE(game().isVideoAdPlaying());
    EXPECT_FALSE(first || tooSoon);
}

TEST_F(Ads, RequestWithoutAnAdEndsAndTheServiceRetries)
{
    int failures = 0;
    contexts().service.trackingService()->TrackRewardedCantLoad.Listen(
        [&](auto, int32_t attempt, auto) { failures = attempt; });
    host::outside().ads.hasAds = false;
    Ask(AdPlacements::FoodBoost);
    Finish();
    EXPECT_FALSE(IsAdReady(game(), AdPlacements::FoodBoost));
    // With no ad available the flag is already cleared after the single step in Ask, so a
    // voluntary asker survives but does not keep waiting.
    EXPECT_FALSE(Ask(AdPlacements::FoodBoost).isTryGetReward());
    EXPECT_FALSE(game().isVideoAdPlaying());
    // The listener keeps the number of the latest attempt, so 1 means that the two requests have
    // not caused a second failed attempt so far.
    EXPECT_EQ(failures, 1);

    host::outside().ads.hasAds = true;
    // Nobody asks again here: the placement has to become ready through the service's own retry.
    EXPECT_TRUE(RunUntil(20, [&] { return IsAdReady(game(), AdPlacements::FoodBoost); }));
}

TEST_F(Ads, EnabledBannerIsShownInBattlesAndCoversNothing)
{
    for (const bool isEnabled : {false, true}) {
        EnableBanners(isEnabled);
        StartBattle();
        Run(1);
        EXPECT_EQ(IsVisible("BannerSafeArea"), isEnabled);
        // The content area must begin exactly where the banner ends, or at 0 without one. The
        // second pass reuses the same game, so it also covers switching banners on between
        // battles.
        const float bottom = Object("SafeAreaParent").worldRect().y;
        EXPECT_NEAR(bottom, isEnabled ? Object("BannerSafeArea").worldRect().top() : 0, 0.5);
        Fell(false);
        GoHome();
        EXPECT_FALSE(IsVisible("BannerSafeArea"));
    }
}

TEST_F(Ads, BannerCoversNothingAfterTheScreenSizeChanges)
{
    EnableBanners(true);
    StartBattle();
    // The size changes in the middle of a battle, so the layout made at its start has to be
    // updated by the short run that follows.
    host::engine().SetSafeArea({0, 60, 1200, 2240});
    host::engine().SetScreenSize(1200, 2400);
    Run(0.1f);
    EXPECT_NEAR(Object("SafeAreaParent").worldRect().y, Object("BannerSafeArea").worldRect().top(), 0.5);
}

TEST_F(Ads, WithABannerTheFoodOfferStaysOffTheRoad)
{
    SetBattlesCompleted(3);
    EnableBanners(true);
    StartBattle();
    Run(1);
    const host::Rect offer = Object("FoodBoostUiView/Target").worldRect();
    const host::Canvas& canvas = *ui().mainCanvasEntity()->gameObjectLink()->get<host::Canvas>();
    // Points at x = 8 are projected from the world to the screen and then to canvas units, the
    // space in which the offer's rectangle is compared with them.
    for (const float y : {-1.f, 0.f, 1.f})
        EXPECT_FALSE(offer.Contains(canvas.ToCanvas(game().mainCamera()->ToScreen({8, y})))) << y;
}

TEST_F(Ads, AdThatHangsIsClosedAfterThePlayerReturns)
{
    // The ad would last 1000 seconds, far beyond the limit of 11 below, so it can only end in time
    // because of the pause and return.
    host::outside().ads.play = nullptr;
    host::outside().ads.seconds = 1000;
    const GameEntity& asker = Ask(AdPlacements::FoodBoost);
    root().Pause(true);
    root().Pause(false);
    ASSERT_TRUE(RunUntil(11, [&] { return !game().isVideoAdPlaying(); }));
    EXPECT_FALSE(asker.isTryGetReward() || game().isBadVideoAd());
}

} // namespace
