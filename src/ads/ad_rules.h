// Ad rules: who may be shown an ad at a placement. A rule measures one thing about the player, and holds while that
// lies within its bounds. In AdConfig, with times in seconds and revenue in US dollars:
//     "Rules": [{ "$type": "AdCountRule", "Ads": "Forced", "Window": "CurrentDay", "Max": 5 }]
#pragma once

#include "analytics/metrics/metric.h"
#include "host/data/record.h"

class MetricService;

struct AdRule {
    enum class Kind {
        AdCount,
        AdRevenue,
        OfferedAdRevenue,
        TimeSinceLastAd,
        PurchaseCount,
        PurchaseRevenue,
        TimeSinceLastPurchase,
        SessionCount,
        CurrentSessionTime,
        AverageSessionTime,
        TotalTimePlayed,
        TimeSinceInstall,
        GameProgress,
    };
    enum class AdKind { All, Forced, Voluntary };
    enum class MinMaxValueKind { Min, Max, Avg };

    Kind Type{};
    AdKind Ads = AdKind::All;                     ///< of the rules about ads watched
    MetricKind Window = MetricKind::Total;        ///< of those that count ads or their revenue
    MinMaxValueKind Value = MinMaxValueKind::Avg; ///< of OfferedAdRevenueRule
    std::string Progress;                         ///< of GameProgressRule: "Timeline"; 0 until it is recorded
    std::optional<double> Min;
    std::optional<double> Max;

    /// `now`: the game's local time.
    double Measure(MetricService& metrics, const host::DateTimeOffset& now) const;
    bool Holds(MetricService& metrics, const host::DateTimeOffset& now) const;
    void Describe(host::Fields& f);
};
