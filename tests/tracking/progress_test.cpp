#include "analytics/metric_service_config.h"
#include "analytics/metrics/metric_service.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "ecs/contexts.h"
#include "host/clock.h"
#include "savegame/records/savegame.h"
#include "tracking/progress_tracking.h"

#include <gtest/gtest.h>

namespace {

using host::DateTime;
using host::TimeSpan;

class Progress : public testing::Test {
protected:
    Progress()
    {
        contexts_.app.SetSavegame(std::make_shared<Savegame>());
        contexts_.service.SetTrackingService(std::make_shared<TrackingService>());
        tracking().TrackProgression.Listen([this](const ProgressEventData& data) { snapshots_.push_back(data); });
        tracking().TrackEvolve.Listen([this](int32_t, int32_t) { ++evolves_; });
    }
    TrackingService& tracking() { return *contexts_.service.trackingService(); }

    host::Clock clock_{DateTime::Utc(2026, 3, 5, 12)};
    DateTimeProvider dateTimeProvider_;
    Contexts contexts_;
    std::vector<ProgressEventData> snapshots_;
    int evolves_ = 0;
};

TEST_F(Progress, IsReportedInTheNormalGameOnly)
{
    AllowError("No stat node found"); // this test has only one stat node
    GameContext& game = contexts_.game;
    contexts_.app.savegame()->Data.InstallSavegame->FirstOpenUtc = DateTime::Utc(2024, 3, 7, 9, 5, 59);
    for (const auto& [type, level] : {std::pair{CardType(0), 3}, {CardType(2), 1}}) {
        GameEntity& card = game.CreateEntity();
        card.isCard(true);
        card.AddCardType(type);
        card.AddLevel(level);
    }
    GameEntity& node = game.CreateEntity();
    node.AddStatId(StatId{StatType::UnitDamageMultiplier});
    node.isStatNode(true);
    node.AddTotalMultiplier(2.5);
    game.SetGameMode(GameMode::Normal);
    game.SetCurrentAge(2);
    game.SetCurrentTimeLine(1);
    game.SetMaxBattleInTimeline(4);

    ProgressTrackingFeature feature(contexts_);
    game.SetMaxBattle(3);
    feature.Execute();
    ASSERT_EQ(snapshots_.size(), 1u);
    const ProgressEventData& data = snapshots_[0];
    EXPECT_EQ(data.FirstOpenUtc, "2024-03-07-09-05");
    EXPECT_EQ(data.CardProgress.substr(0, 8), "3,0,1,0,");
    EXPECT_EQ(std::ranges::count(data.CardProgress, ','), 30);
    EXPECT_EQ(data.DungeonProgress, "0,0,0");
    EXPECT_EQ(data.DamageMultiplier, 2.5);
    EXPECT_EQ(data.Battle, 3);
    EXPECT_TRUE(contexts_.app.isCloudSavegameWrite());

    game.ReplaceGameMode(GameMode::EventStory);
    game.ReplaceCurrentAge(3);
    feature.Execute();
    EXPECT_EQ(snapshots_.size(), 1u);
}

TEST_F(Progress, AnEvolveIsReportedOnce)
{
    contexts_.game.SetGameMode(GameMode::Normal);
    contexts_.game.SetCurrentAge(2);
    contexts_.game.SetCurrentTimeLine(1);
    ProgressTrackingFeature feature(contexts_);
    GameEntity& evolve = contexts_.game.CreateEntity();
    evolve.AddFeature(Features::Evolve);
    evolve.isClaim(true);
    contexts_.game.currentTimeLineEntity()->isClaim(true);
    contexts_.game.CreateEntity().isClaim(true); // something else
    feature.Execute();
    EXPECT_EQ(evolves_, 1);
}

TEST_F(Progress, MetricsAreKeptInTheSavegame)
{
    const MetricServiceConfig config{30};
    contexts_.game.SetMetricServiceConfig(&config);
    double seconds = 0;
    tracking().TrackSessionElapsedTime.Listen([&](double frame) { seconds += frame; });
    const auto start = [&] {
        auto feature = std::make_shared<MetricFeature>(contexts_);
        feature->Initialize();
        return feature;
    };
    auto feature = start();
    for (const float frame : {0.016f, 0.016f, 0.02f}) {
        clock_.Advance(frame);
        feature->Execute();
    }
    EXPECT_FLOAT_EQ(float(seconds), 0.02f);

    MetricService& service = *contexts_.service.metricService();
    service.PurchaseRawDataCollector.PurchaseMade(DateTimeProvider::Now(), 5);
    contexts_.app.isSavegameWrite(true);
    feature->Execute();
    ASSERT_TRUE(contexts_.app.savegame()->Data.MetricSaveGame);

    contexts_.service.Reset();
    contexts_.service.SetTrackingService(std::make_shared<TrackingService>());
    clock_.SetUtcNow(DateTime::Utc(2026, 4, 6, 12));
    feature = start();
    MetricService& next = *contexts_.service.metricService();
    EXPECT_EQ(next.SessionRawDataCollector.GetHistory(DateTimeProvider::Now()).SessionCount, 2);
    const PurchaseHistory& purchases = next.PurchaseRawDataCollector.GetHistory(DateTimeProvider::Now());
    EXPECT_NEAR(purchases.Purchases.LifetimeTotal, 5, 0.001);
    EXPECT_TRUE(next.PurchaseRawDataCollector.Save().PurchaseRevenueSaveData.SavedDailyData.empty()) << "expired";
}

} // namespace
