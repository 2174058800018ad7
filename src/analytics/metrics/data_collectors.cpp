/*
 * Records what a player does and turns it into histories. The recording methods add to daily data,
 * lifetime values or plain counters and then drop the cached history, so that the next GetHistory
 * builds a new one through MakeHistory. Save and Load move the lasting part of this state to and
 * from savegame records. Load replaces lifetime values and days instead of merging them, so it
 * belongs before the first events of a run.
 */
#include "analytics/metrics/data_collectors.h"

#include <cmath>

using host::DateTimeOffset;

namespace {

// Folds each window of b into a copy of a: 2 forced and 3 voluntary ads today give 5 in
// CurrentDay. A window added to Metric must be folded here too, or the result keeps only a's
// share.
template <class T>
Metric<T> Combined(const Metric<T>& a, const Metric<T>& b)
{
    Metric<T> sum = a;
    Fold(sum.LifetimeTotal, b.LifetimeTotal);
    Fold(sum.LifetimeCount, b.LifetimeCount);
    Fold(sum.CurrentSession, b.CurrentSession);
    Fold(sum.CurrentDay, b.CurrentDay);
    Fold(sum.PreviousDay, b.PreviousDay);
    Fold(sum.Last3Days, b.Last3Days);
    Fold(sum.Last7Days, b.Last7Days);
    Fold(sum.Last30Days, b.Last30Days);
    return sum;
}

} // namespace

void AdDataCollector::AdWatched(const DateTimeOffset& now, double revenue, bool forced)
{
    Watched& watched = forced ? forced_ : voluntary_;
    watched.revenue.AddDataPoint(now, revenue);
    watched.count.AddDataPoint(now, 1);
    // Takes the later time, so an event with an earlier clock reading can't move it backwards.
    watched.last = std::max(watched.last, now);
    ClearHistory();
}

void AdDataCollector::AdLoaded(const DateTimeOffset& now, double revenue)
{
    offeredRevenue_.AddDataPoint(now, revenue);
    ClearHistory();
}

void AdDataCollector::FilterExpiredData(const DateTimeOffset& expiry)
{
    // The times of the last ads are not touched, so they can be older than all the days that are
    // left.
    for (Watched* watched : {&voluntary_, &forced_}) {
        watched->revenue.ForgetUntil(expiry);
        watched->count.ForgetUntil(expiry);
    }
    offeredRevenue_.ForgetUntil(expiry);
    ClearHistory();
}

AdHistory AdDataCollector::MakeHistory(const DateTimeOffset& now) const
{
    AdHistory history;
    history.ForcedAdWatchedCount = forced_.count.GetMetric(now);
    history.VoluntaryAdWatchedCount = voluntary_.count.GetMetric(now);
    history.AllAdWatchedCount = Combined(history.ForcedAdWatchedCount, history.VoluntaryAdWatchedCount);
    history.ForcedAdRevenue = forced_.revenue.GetMetric(now);
    history.VoluntaryAdRevenue = voluntary_.revenue.GetMetric(now);
    history.AllAdRevenue = Combined(history.ForcedAdRevenue, history.VoluntaryAdRevenue);
    history.OfferedRevenuePerAd = offeredRevenue_.GetMetric(now);
    history.LastForcedAdWatchedTime = forced_.last;
    history.LastVoluntaryAdWatchedTime = voluntary_.last;
    // Relies on the default time, which stands for "never", sorting before real ones.
    history.LastAdWatchedTime = std::max(forced_.last, voluntary_.last);
    return history;
}

AdSaveData AdDataCollector::Save() const
{
    // Filled by position, with voluntary before forced, the reverse of the order in which the
    // members are declared. Swapped entries of one type would compile and mix up the two kinds.
    return {voluntary_.revenue.Save(),
            forced_.revenue.Save(),
            voluntary_.count.Save(),
            forced_.count.Save(),
            offeredRevenue_.Save(),
            voluntary_.last,
            forced_.last};
}

// The sums of the current session are not in the save and stay as they are.
void AdDataCollector::Load(const AdSaveData& saved)
{
    voluntary_.revenue.Load(saved.VoluntaryAdRevenues);
    forced_.revenue.Load(saved.ForcedAdRevenues);
    voluntary_.count.Load(saved.VoluntaryAdCounts);
    forced_.count.Load(saved.ForcedAdCounts);
    offeredRevenue_.Load(saved.OfferedAdRevenues);
    voluntary_.last = saved.LastVoluntaryAdDatetime;
    forced_.last = saved.LastForcedAdDatetime;
    ClearHistory();
}

void PurchaseDataCollector::PurchaseMade(const DateTimeOffset& now, double revenue)
{
    revenue_.AddDataPoint(now, revenue);
    last_ = std::max(last_, now);
    ClearHistory();
}

void PurchaseDataCollector::FilterExpiredData(const DateTimeOffset& expiry)
{
    revenue_.ForgetUntil(expiry);
    ClearHistory();
}

PurchaseHistory PurchaseDataCollector::MakeHistory(const DateTimeOffset& now) const
{
    // Filled by position. Count, highest and lowest cover the whole lifetime and don't change when
    // days expire.
    return {revenue_.GetMetric(now), revenue_.count(), last_, revenue_.highest(), revenue_.lowest()};
}

PurchaseSaveData PurchaseDataCollector::Save() const { return {revenue_.Save(), last_}; }

void PurchaseDataCollector::Load(const PurchaseSaveData& saved)
{
    revenue_.Load(saved.PurchaseRevenueSaveData);
    last_ = saved.SavedLastPurchaseDate;
    ClearHistory();
}

void WalletDataCollector::CurrencyIsSpent(const DateTimeOffset& now, std::string_view currency, double amount)
{
    // The first amount of a currency creates its entry. Spending and gains stay apart: 100 gained
    // and 30 spent are two figures, not a balance of 70.
    spent_[std::string(currency)].AddDataPoint(now, amount);
    ClearHistory();
}

void WalletDataCollector::CurrencyIsGained(const DateTimeOffset& now, std::string_view currency, double amount)
{
    gained_[std::string(currency)].AddDataPoint(now, amount);
    ClearHistory();
}

void WalletDataCollector::FilterExpiredData(const DateTimeOffset& expiry)
{
    // An entry stays even when its last day is gone, because its lifetime total still counts.
    for (Currencies* currencies : {&spent_, &gained_})
        for (auto& [name, amounts] : *currencies) amounts.ForgetUntil(expiry);
    ClearHistory();
}

WalletHistory WalletDataCollector::MakeHistory(const DateTimeOffset& now) const
{
    // A currency that was never recorded has no key here, so readers can't count on finding a
    // zero.
    WalletHistory history;
    for (const auto& [name, amounts] : spent_) history.CurrencySpent[name] = amounts.GetMetric(now);
    for (const auto& [name, amounts] : gained_) history.CurrencyGained[name] = amounts.GetMetric(now);
    return history;
}

WalletSaveData WalletDataCollector::Save() const
{
    WalletSaveData saved;
    for (const auto& [name, amounts] : spent_) saved.SavedCurrencySpent[name] = amounts.Save();
    for (const auto& [name, amounts] : gained_) saved.SavedCurrencyGained[name] = amounts.Save();
    return saved;
}

void WalletDataCollector::Load(const WalletSaveData& saved)
{
    // Clearing removes the currencies that the save lacks. It also drops the session sums, which
    // the ad and purchase collectors keep when they load.
    spent_.clear();
    gained_.clear();
    for (const auto& [name, amounts] : saved.SavedCurrencySpent) spent_[name].Load(amounts);
    for (const auto& [name, amounts] : saved.SavedCurrencyGained) gained_[name].Load(amounts);
    ClearHistory();
}

void SessionDataCollector::StartSession(const DateTimeOffset& start)
{
    ++count_;
    // The earliest start counts as the installation: if 5 May is stored and the clock now says 3
    // May, 3 May replaces it.
    if (firstInstall_ == DateTimeOffset() || firstInstall_ > start) firstInstall_ = start;
    ClearHistory();
}

void SessionDataCollector::TickSessionElapsedTime(double seconds)
{
    currentSeconds_ += seconds;
    totalSeconds_ += seconds;
    ClearHistory();
}

SessionHistory SessionDataCollector::MakeHistory(const DateTimeOffset&) const
{
    // The average spreads all play time, this session's included, over all starts: 600 seconds
    // over 3 starts give 200. StartSession must have run, so that count_ is above 0.
    return {count_, currentSeconds_, totalSeconds_ / count_, firstInstall_, totalSeconds_};
}

// Only the saved copy loses its fraction: 125.9 seconds are stored as 125, while the running total
// goes on from 125.9.
SessionSaveData SessionDataCollector::Save() const { return {count_, std::trunc(totalSeconds_), firstInstall_}; }

void SessionDataCollector::Load(const SessionSaveData& saved)
{
    // Overwrites the counter, so this has to run before StartSession, or the current start would
    // be lost.
    count_ = saved.SavedSessionCount;
    totalSeconds_ = saved.SavedTotalPlaytimeInSeconds;
    firstInstall_ = saved.SavedFirstInstallDate;
    ClearHistory();
}

void GameProgressDataCollector::RecordGameProgress(std::string_view name, int32_t value)
{
    record_[std::string(name)] = value;
    ClearHistory();
}

void GameProgressDataCollector::Load(const GameProgressionSaveData& saved)
{
    record_ = saved.SavedGameProgressRecord;
    ClearHistory();
}
