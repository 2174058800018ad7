// Metric records. Days are texts like "240502".
#pragma once

#include "host/data/date_time.h"
#include "host/data/record.h"

// A running summary of samples that are not kept themselves. With the count beside it the average
// can take in a new sample: 4 over 3 samples and a new 8 give (4 * 3 + 8) / 4 = 5. Min and Max
// start at 0, so AverageCount has to tell an empty summary from one with real zeros; otherwise 0
// would stay the minimum of positive samples.
template <class T>
struct MinMaxValue {
    T Min{};
    T Max{};
    T Avg{};
    int32_t AverageCount = 0;

    // Compares floating-point members exactly, so equal samples added in another order may give
    // unequal summaries.
    bool operator==(const MinMaxValue&) const = default;
    void Describe(auto& f) { f("Min", Min)("Max", Max)("Avg", Avg)("AverageCount", AverageCount); }
};

// Values by day next to totals for the whole lifetime. The totals are stored and not summed from
// the map, so dropping old days leaves them intact, but a new entry has to update both.
template <class T>
struct MetricSaveData {
    // Sorted by the text of the day, so "240502" comes before "240503".
    std::map<std::string, T> SavedDailyData;
    T LifetimeAggregatedValue{};
    int32_t LifetimeAggregatedCount = 0;
    // Both extremes start at 0, which is no real entry while LifetimeAggregatedCount is 0.
    T HighestLifetimeEntry{};
    T LowestLifetimeEntry{};

    void Describe(auto& f)
    {
        f("SavedDailyData", SavedDailyData)("LifetimeAggregatedValue", LifetimeAggregatedValue);
        f("LifetimeAggregatedCount", LifetimeAggregatedCount)("HighestLifetimeEntry", HighestLifetimeEntry);
        f("LowestLifetimeEntry", LowestLifetimeEntry);
    }
};

// Like MetricSaveData, but with a whole summary for each day and one for the lifetime.
template <class T>
struct MinMaxSaveData {
    std::map<std::string, MinMaxValue<T>> SavedDailyData;
    MinMaxValue<T> LifetimeValue;

    void Describe(auto& f) { f("SavedDailyData", SavedDailyData)("LifetimeValue", LifetimeValue); }
};

// Voluntary and forced ads are counted apart, each with revenue, number and last time. Offered
// revenues keep a range and average in place of a sum.
struct AdSaveData {
    MetricSaveData<double> VoluntaryAdRevenues;
    MetricSaveData<double> ForcedAdRevenues;
    MetricSaveData<int32_t> VoluntaryAdCounts;
    MetricSaveData<int32_t> ForcedAdCounts;
    MinMaxSaveData<double> OfferedAdRevenues;
    host::DateTimeOffset LastVoluntaryAdDatetime;
    host::DateTimeOffset LastForcedAdDatetime;

    void Describe(auto& f)
    {
        f("VoluntaryAdRevenues", VoluntaryAdRevenues)("ForcedAdRevenues", ForcedAdRevenues);
        f("VoluntaryAdCounts", VoluntaryAdCounts)("ForcedAdCounts", ForcedAdCounts);
        f("OfferedAdRevenues", OfferedAdRevenues)("LastVoluntaryAdDatetime", LastVoluntaryAdDatetime);
        f("LastForcedAdDatetime", LastForcedAdDatetime);
    }
};

struct GameProgressionSaveData {
    std::map<std::string, int32_t> SavedGameProgressRecord;

    void Describe(auto& f) { f("SavedGameProgressRecord", SavedGameProgressRecord); }
};

struct PurchaseSaveData {
    MetricSaveData<double> PurchaseRevenueSaveData;
    host::DateTimeOffset SavedLastPurchaseDate;

    void Describe(auto& f)
    {
        f("PurchaseRevenueSaveData", PurchaseRevenueSaveData)("SavedLastPurchaseDate", SavedLastPurchaseDate);
    }
};

struct SessionSaveData {
    int32_t SavedSessionCount = 0;
    double SavedTotalPlaytimeInSeconds = 0;
    host::DateTimeOffset SavedFirstInstallDate;

    void Describe(auto& f)
    {
        f("SavedSessionCount", SavedSessionCount)("SavedTotalPlaytimeInSeconds", SavedTotalPlaytimeInSeconds);
        f("SavedFirstInstallDate", SavedFirstInstallDate);
    }
};

// Two levels of keys: first the currency, then the day inside its MetricSaveData. Spending and
// gains are separate maps, so a balance would need both.
struct WalletSaveData { // by the currency's name
    std::map<std::string, MetricSaveData<double>> SavedCurrencySpent;
    std::map<std::string, MetricSaveData<double>> SavedCurrencyGained;

    void Describe(auto& f) { f("SavedCurrencySpent", SavedCurrencySpent)("SavedCurrencyGained", SavedCurrencyGained); }
};

// Each part is optional, so a metric that was never saved stays distinct from one whose totals are
// 0.
struct MetricSaveGame {
    std::optional<::AdSaveData> AdSaveData;
    std::optional<::GameProgressionSaveData> GameProgressionSaveData;
    std::optional<::PurchaseSaveData> PurchaseSaveData;
    std::optional<::SessionSaveData> SessionSaveData;
    std::optional<::WalletSaveData> WalletSaveData;

    void Describe(auto& f)
    {
        f("AdSaveData", AdSaveData)("GameProgressionSaveData", GameProgressionSaveData);
        f("PurchaseSaveData", PurchaseSaveData)("SessionSaveData", SessionSaveData)("WalletSaveData", WalletSaveData);
    }
};
