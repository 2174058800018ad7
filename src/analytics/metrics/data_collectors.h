// Data collectors: what is known about a player's ads, purchases, currencies, sessions and progress. GetHistory gives
// the state of all windows at one moment.
#pragma once

#include "analytics/metrics/metric.h"

// The All values are folded from the forced and voluntary ones of the same moment, so the three
// agree in each window.
struct AdHistory {
    Metric<int32_t> AllAdWatchedCount;
    Metric<int32_t> ForcedAdWatchedCount;
    Metric<int32_t> VoluntaryAdWatchedCount;
    Metric<double> AllAdRevenue; ///< US dollars, like all revenue
    Metric<double> ForcedAdRevenue;
    Metric<double> VoluntaryAdRevenue;
    // Check AverageCount before using a window: without a loaded ad it is 0, and Min and Max hold
    // their start values, the largest and the lowest double, not revenues.
    Metric<MinMaxValue<double>> OfferedRevenuePerAd; ///< of the ads loaded
    host::DateTimeOffset LastAdWatchedTime;          ///< or "never", like the next two
    host::DateTimeOffset LastForcedAdWatchedTime;
    host::DateTimeOffset LastVoluntaryAdWatchedTime;
};

// Only Purchases has windows; the other fields cover the whole lifetime. While
// LifetimePurchaseCount is 0, the highest and lowest entries are start values, not amounts paid.
struct PurchaseHistory {
    Metric<double> Purchases;
    int32_t LifetimePurchaseCount = 0;
    host::DateTimeOffset LastPurchaseTime;
    double HighestLifetimeEntry = 0;
    double LowestLifetimeEntry = 0;
};

struct SessionHistory {
    int32_t SessionCount = 0; ///< starts of the program
    double CurrentSessionTimeSeconds = 0;
    // Total time divided by SessionCount. A new session counts in full from its start, so the
    // average drops at first and recovers as time is played.
    double AverageSessionTimeSeconds = 0;
    host::DateTimeOffset InstallDateTime;
    double TotalTimePlayedSeconds = 0;
};

struct WalletHistory { // by the currency's name
    std::map<std::string, Metric<double>> CurrencySpent;
    std::map<std::string, Metric<double>> CurrencyGained;
};

struct ProgressHistory {
    std::map<std::string, int32_t> RecordedProgress;
};

// Caches one History and builds it on demand. Each derived method that changes data must call
// ClearHistory, or readers go on getting the old figures. The reference from GetHistory refers to
// the cached object, so it must not be held across a change.
template <class History>
class DataCollector {
public:
    /// Computed once after each change, at the time given then: a later `now` doesn't move the windows.
    const History& GetHistory(const host::DateTimeOffset& now)
    {
        // A history built at 23:50 and read again at 00:10 without a change still shows the old
        // day as CurrentDay.
        if (!history_) history_ = MakeHistory(now);
        return *history_;
    }

protected:
    // Protected and not virtual: a collector can't be deleted through this base.
    ~DataCollector() = default;
    virtual History MakeHistory(const host::DateTimeOffset& now) const = 0;
    void ClearHistory() { history_.reset(); }

private:
    std::optional<History> history_;
};

class AdDataCollector final : public DataCollector<AdHistory> {
public:
    void AdWatched(const host::DateTimeOffset& now, double revenue, bool forced);
    void AdLoaded(const host::DateTimeOffset& now, double revenue);

    /// Forgets that day and all before it; lifetime values stay.
    void FilterExpiredData(const host::DateTimeOffset& expiry);
    AdSaveData Save() const;
    void Load(const AdSaveData& saved);

private:
    // Each ad adds one point to revenue and one to count, so the windows of both cover the same
    // ads.
    struct Watched {
        MetricRawData<double> revenue;
        MetricRawData<int32_t> count;
        host::DateTimeOffset last;
    };
    AdHistory MakeHistory(const host::DateTimeOffset& now) const override;

    Watched forced_;
    Watched voluntary_;
    // Fed by loading alone, whether or not the ad is watched later.
    MinMaxMetricRawData offeredRevenue_;
};

class PurchaseDataCollector final : public DataCollector<PurchaseHistory> {
public:
    void PurchaseMade(const host::DateTimeOffset& now, double revenue);

    void FilterExpiredData(const host::DateTimeOffset& expiry);
    PurchaseSaveData Save() const;
    void Load(const PurchaseSaveData& saved);

private:
    PurchaseHistory MakeHistory(const host::DateTimeOffset& now) const override;

    MetricRawData<double> revenue_;
    host::DateTimeOffset last_;
};

class WalletDataCollector final : public DataCollector<WalletHistory> {
public:
    void CurrencyIsSpent(const host::DateTimeOffset& now, std::string_view currency, double amount);
    void CurrencyIsGained(const host::DateTimeOffset& now, std::string_view currency, double amount);

    void FilterExpiredData(const host::DateTimeOffset& expiry);
    WalletSaveData Save() const;
    void Load(const WalletSaveData& saved);

private:
    using Currencies = std::map<std::string, MetricRawData<double>>;
    WalletHistory MakeHistory(const host::DateTimeOffset& now) const override;

    // An entry appears with the first amount of its currency, and expiry doesn't remove it.
    Currencies spent_;
    Currencies gained_;
};

class SessionDataCollector final : public DataCollector<SessionHistory> {
public:
    void StartSession(const host::DateTimeOffset& start);
    void TickSessionElapsedTime(double seconds);

    SessionSaveData Save() const;
    void Load(const SessionSaveData& saved);

private:
    SessionHistory MakeHistory(const host::DateTimeOffset& now) const override;

    int32_t count_ = 0;
    // Neither saved nor changed by Load, so it covers this run of the program only.
    double currentSeconds_ = 0;
    double totalSeconds_ = 0;
    // The default value means that no start has been recorded yet.
    host::DateTimeOffset firstInstall_;
};

class GameProgressDataCollector final : public DataCollector<ProgressHistory> {
public:
    /// The last value counts, not the highest.
    void RecordGameProgress(std::string_view name, int32_t value);

    GameProgressionSaveData Save() const { return {record_}; }
    void Load(const GameProgressionSaveData& saved);

private:
    ProgressHistory MakeHistory(const host::DateTimeOffset&) const override { return {record_}; }

    // One current value for each name, without days, so nothing in it can expire.
    std::map<std::string, int32_t> record_;
};
