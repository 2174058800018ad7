/*
 * Checks how metrics are collected, summed over time windows, saved and loaded again.
 * MetricRawData and its min/max variant hold daily values, the collectors build histories of ads,
 * purchases, wallet and sessions on top of them, and MetricFeature ties the collectors to the
 * clock and the savegame. Most tests pass their times in by hand and use a collector alone; the
 * last one plays through two runs of the feature with a save between them.
 */
#include "analytics/metrics/metric_service.h"

#include "analytics/metric_service_config.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "ecs/contexts.h"
#include "host/clock.h"
#include "savegame/records/savegame.h"

#include <gtest/gtest.h>

namespace {

using host::DateTime;
using host::DateTimeOffset;
using host::TimeSpan;

// Marks an empty minimum, and negated an empty maximum, so the first real value replaces both.
constexpr double kLargest = std::numeric_limits<double>::max();

/// Ten o'clock (UTC+2) on a day in 2026.
DateTimeOffset At(int month, int day) { return {DateTime(2026, month, day, 10), 120}; }

template <class T>
std::vector<T> Windows(const Metric<T>& metric)
{
    // The expected lists below rely on this order: lifetime, session, today, yesterday, then the
    // last 3, 7 and 30 days.
    return {metric.LifetimeTotal, metric.CurrentSession, metric.CurrentDay, metric.PreviousDay,
            metric.Last3Days,     metric.Last7Days,      metric.Last30Days};
}

class Metrics : public testing::Test {
protected:
    // The time zone outlives a single test, so the destructor sets it back to UTC for the tests
    // that follow.
    Metrics() { host::SetTimeZone("Europe/Berlin"); }
    ~Metrics() override { host::SetTimeZone("UTC"); }
};

TEST_F(Metrics, WindowsCountWholeDays)
{
    MetricRawData<int32_t> counts;
    EXPECT_EQ(Windows(counts.GetMetric(At(3, 5))), std::vector<int32_t>(7, 0));
    EXPECT_EQ(counts.highest(), INT32_MIN);
    EXPECT_EQ(counts.lowest(), INT32_MAX);

    counts.AddDataPoint(At(1, 1), 10000);
    counts.AddDataPoint(At(3, 1), 1000);
    counts.AddDataPoint(At(3, 2), 100);
    counts.AddDataPoint(At(3, 4), 2);
    counts.AddDataPoint(At(3, 4), 5);
    // Each amount has its own decimal place, which shows the days that were counted. Seen from
    // March 5, the last 3 days reach back to March 2 (7 + 100), 7 and 30 days include March 1, and
    // January 1 is in the lifetime and session totals only.
    EXPECT_EQ(Windows(counts.GetMetric(At(3, 5))), (std::vector<int32_t>{11107, 11107, 0, 7, 107, 1107, 1107}));
    counts.AddDataPoint(At(3, 6), 20000); // before the clock was set back
    // Windows of several days have no upper end, so a day in the future counts in them, but
    // neither as today nor as yesterday.
    EXPECT_EQ(Windows(counts.GetMetric(At(3, 5))), (std::vector<int32_t>{31107, 31107, 0, 7, 20107, 21107, 21107}));
    EXPECT_EQ(counts.GetMetric(At(3, 5)).LifetimeCount, 6);
    EXPECT_EQ(counts.highest(), 20000);
    EXPECT_EQ(counts.lowest(), 2);
}

TEST_F(Metrics, MinimumMaximumAndAverageAreCombined)
{
    MinMaxMetricRawData offers;
    // The fields are minimum, maximum, average and count.
    const MinMaxValue<double> none{kLargest, -kLargest, 0, 0};
    for (const auto& window : Windows(offers.GetMetric(At(3, 5)))) EXPECT_EQ(window, none);

    for (const double value : {2., 4., 9.}) offers.AddDataPoint(At(3, 5), value);
    EXPECT_EQ(offers.GetMetric(At(3, 5)).CurrentDay, (MinMaxValue<double>{2, 9, 5, 3}));
    EXPECT_EQ(offers.GetMetric(At(3, 5)).PreviousDay, none);

    MinMaxValue<double> all = none;
    Fold(all, {1, 3, 2, 2});
    Fold(all, {0.5, 5, 4, 1});
    // The average is weighted by count: (2 * 2 + 4 * 1) / 3 = 2.67. Folding into the empty value
    // first must not disturb it.
    EXPECT_EQ(all, (MinMaxValue<double>{0.5, 5, 2.6666666666666665, 3}));
}

TEST_F(Metrics, OldDaysExpireWhateverTheTimeOfDay)
{
    PurchaseDataCollector purchases;
    purchases.PurchaseMade(At(5, 1), 3);
    purchases.PurchaseMade(At(5, 2), 4);
    // The limit falls on May 1 at ten, the very time of the first purchase. The whole day of the
    // limit expires, so only May 2 is left.
    purchases.FilterExpiredData(At(5, 31) - TimeSpan::Days(30));
    const PurchaseSaveData saved = purchases.Save();
    ASSERT_EQ(saved.PurchaseRevenueSaveData.SavedDailyData.size(), 1u);
    EXPECT_TRUE(saved.PurchaseRevenueSaveData.SavedDailyData.contains("260502"));
    // Expiry removes daily entries only; the lifetime total is kept apart and stays 3 + 4 = 7.
    EXPECT_EQ(purchases.GetHistory(At(5, 31)).Purchases.LifetimeTotal, 7);
}

TEST_F(Metrics, FractionsAreSavedCloseToThreeDecimals)
{
    // Digits are cut towards zero, for negative values too, and a small error remains. A value
    // that was already cut maps to itself, so repeated saving does not make it drift. The largest
    // double becomes infinite.
    constexpr double cases[][2] = {{1.5, 1.500000071246177},      {1.2345, 1.234000058611855},
                                   {-1.2345, -1.234000058611855}, {0.0129, 0.012000000569969416},
                                   {4.99, 4.990000237012282},     {1.500000071246177, 1.500000071246177},
                                   {kLargest, HUGE_VAL}};
    for (const auto& [value, saved] : cases) EXPECT_EQ(TruncateDoubleTo3Decimals(value), saved);
}

TEST_F(Metrics, AnEmptyCollectorSurvivesTheSavegame)
{
    AdDataCollector ads;
    const std::string text = host::ToJson(ads.Save());
    AdSaveData saved;
    host::FromJson(text, saved);
    // The empty maximum turns into minus infinity when saved, and that has to make it through the
    // JSON text. Integer limits stay as they are.
    EXPECT_EQ(saved.ForcedAdRevenues.HighestLifetimeEntry, -HUGE_VAL);
    EXPECT_EQ(saved.ForcedAdCounts.LowestLifetimeEntry, INT32_MAX);
    ads.Load(saved);
    ads.AdLoaded(At(3, 5), 0.5);
    // The first offer after loading must replace the empty limits completely.
    EXPECT_EQ(ads.GetHistory(At(3, 5)).OfferedRevenuePerAd.LifetimeTotal, (MinMaxValue<double>{0.5, 0.5, 0.5, 1}));
}

TEST_F(Metrics, DaysOfTheLastCenturyAreNotLoaded)
{
    PurchaseDataCollector purchases;
    // The amounts 1, 2 and 4 tell which entries were counted. Year 49 is read as 2049, a future
    // day that the window includes; 50 means 1950, and the last key is no date.
    purchases.Load({{{{"490101", 1}, {"500101", 2}, {"garbage", 4}}, 7, 3, 4, 1}, At(3, 5)});
    EXPECT_EQ(purchases.GetHistory(At(3, 5)).Purchases.Last30Days, 1);
}

TEST_F(Metrics, ForcedAndVoluntaryAdsAreCountedSeparately)
{
    AdDataCollector ads;
    ads.AdWatched(At(3, 5), 0.02, true);
    ads.AdWatched(At(3, 5) + TimeSpan::Seconds(1), 0.01, false);
    // This is a copy, so it has to be fetched again after another ad is added.
    AdHistory history = ads.GetHistory(At(3, 5));
    EXPECT_EQ(history.AllAdWatchedCount.CurrentDay, 2);
    EXPECT_EQ(history.ForcedAdWatchedCount.CurrentDay, 1);
    EXPECT_DOUBLE_EQ(history.AllAdRevenue.CurrentDay, 0.03);
    EXPECT_EQ(history.LastAdWatchedTime, history.LastVoluntaryAdWatchedTime);

    ads.AdWatched(At(3, 4), 0.02, true); // with the clock set back
    history = ads.GetHistory(At(3, 5));
    // An older ad raises the count but must not move the time of the last one backwards.
    EXPECT_EQ(history.LastForcedAdWatchedTime, At(3, 5));
    EXPECT_EQ(history.ForcedAdWatchedCount.LifetimeTotal, 2);
}

TEST_F(Metrics, AHistoryIsCachedUntilTheNextChange)
{
    WalletDataCollector wallet;
    wallet.CurrencyIsGained(At(3, 5), "Coins", 100);
    wallet.CurrencyIsSpent(At(3, 5), "Gems", 30);
    EXPECT_EQ(wallet.GetHistory(At(3, 5)).CurrencyGained.at("Coins").CurrentDay, 100);
    // The amount was spent on March 5, yet it still shows as today's on March 6: asking for
    // another day does not rebuild the history, only a new entry does.
    EXPECT_EQ(wallet.GetHistory(At(3, 6)).CurrencySpent.at("Gems").CurrentDay, 30);
    wallet.CurrencyIsSpent(At(3, 6), "Gems", 1);
    EXPECT_EQ(wallet.GetHistory(At(3, 6)).CurrencySpent.at("Gems").CurrentDay, 1);
}

TEST_F(Metrics, SessionsAddUp)
{
    SessionDataCollector sessions;
    sessions.StartSession(At(3, 5));
    sessions.TickSessionElapsedTime(100.9);
    // Playtime is saved in whole seconds, with the fraction cut off.
    EXPECT_EQ(sessions.Save().SavedTotalPlaytimeInSeconds, 100);

    SessionDataCollector next;
    next.Load(sessions.Save());
    next.StartSession(At(3, 4));
    next.TickSessionElapsedTime(20);
    const SessionHistory history = next.GetHistory(At(3, 6));
    EXPECT_EQ(history.SessionCount, 2);
    EXPECT_EQ(history.CurrentSessionTimeSeconds, 20);
    // (100 + 20) / 2 = 60, with the 100 taken from the saved run.
    EXPECT_EQ(history.AverageSessionTimeSeconds, 60);
    // The second session starts before the first because the clock was set back, and the earliest
    // start counts as the install time.
    EXPECT_EQ(history.InstallDateTime, At(3, 4));
}

TEST(MetricService, KeepsItsMetricsInTheSavegame)
{
    host::Clock clock(DateTime::Utc(2026, 3, 5, 12));
    DateTimeProvider dateTimeProvider;
    Contexts contexts;
    contexts.app.SetSavegame(std::make_shared<Savegame>());
    const MetricServiceConfig config{30};
    contexts.game.SetMetricServiceConfig(&config);
    double seconds = 0;
    // Stands for one launch of the game. The tracking service and its listener are in place before
    // the feature is initialized.
    const auto start = [&] {
        contexts.service.SetTrackingService(std::make_shared<TrackingService>());
        contexts.service.trackingService()->TrackSessionElapsedTime.Listen([&](double frame) { seconds += frame; });
        auto feature = std::make_shared<MetricFeature>(contexts);
        feature->Initialize();
        return feature;
    };
    auto feature = start();
    for (const float frame : {0.016f, 0.016f, 0.02f}) {
        clock.Advance(frame);
        feature->Execute();
    }
    // The frames add up to 0.052 seconds, but only 0.02 is reported: the two frames of 0.016 are
    // not passed on.
    EXPECT_FLOAT_EQ(float(seconds), 0.02f);

    contexts.service.metricService()->PurchaseRawDataCollector.PurchaseMade(DateTimeProvider::Now(), 5);
    // The metrics reach the savegame when the feature runs with this flag set.
    contexts.app.isSavegameWrite(true);
    feature->Execute();
    ASSERT_TRUE(contexts.app.savegame()->Data.MetricSaveGame);

    contexts.service.Reset();
    // 32 days after the purchase, which is more than the 30 in the config, so its daily entry
    // expires on the next start.
    clock.SetUtcNow(DateTime::Utc(2026, 4, 6, 12));
    feature = start();
    MetricService& next = *contexts.service.metricService();
    EXPECT_EQ(next.SessionRawDataCollector.GetHistory(DateTimeProvider::Now()).SessionCount, 2);
    const PurchaseHistory& purchases = next.PurchaseRawDataCollector.GetHistory(DateTimeProvider::Now());
    // Amounts are saved with a small rounding error, so an exact comparison would fail after the
    // reload.
    EXPECT_NEAR(purchases.Purchases.LifetimeTotal, 5, 0.001);
    EXPECT_TRUE(next.PurchaseRawDataCollector.Save().PurchaseRevenueSaveData.SavedDailyData.empty()) << "expired";
}

} // namespace
