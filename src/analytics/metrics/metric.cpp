/*
 * Does the arithmetic behind the metrics. Each data point goes into its day, the lifetime value
 * and the session value; GetMetric then folds the stored days into windows that end at the
 * caller's date. Fold adds numbers, but merges the extremes and averages of min-max values. Save
 * and Load turn days into text keys and back, without the session value.
 */
#include "analytics/metrics/metric.h"

#include <cmath>

using host::DateTime;
using host::DateTimeOffset;
using host::TimeSpan;

namespace {

double Saved(double value) { return TruncateDoubleTo3Decimals(value); }
int32_t Saved(int32_t value) { return value; }
MinMaxValue<double> Saved(const MinMaxValue<double>& value)
{
    return {Saved(value.Min), Saved(value.Max), Saved(value.Avg), value.AverageCount};
}

template <class T>
std::map<std::string, T> SavedDays(const std::map<DateTime, T>& days)
{
    std::map<std::string, T> texts;
    // The year has two digits: 5 March 2024 becomes 240305.
    for (const auto& [day, value] : days) texts[day.GetText("yyMMdd")] = Saved(value);
    return texts;
}

/// Years from 50 to 99 are those of the last century. Days that are so old, and texts that are no day, are left out.
template <class T>
std::map<DateTime, T> LoadedDays(const std::map<std::string, T>& texts)
{
    std::map<DateTime, T> days;
    for (const auto& [text, value] : texts)
        if (const auto day = DateTime::ParseDay(text); day && day->year() < 2050) days[*day] = value;
    return days;
}

} // namespace

// Cuts toward zero: 1.2345 becomes 1234 and then about 1.23400006, as 0.001f is slightly more than
// a thousandth. For values of this size, the excess keeps another round of loading and saving from
// cutting off one more step.
double TruncateDoubleTo3Decimals(double value) { return std::trunc(value * 1000) * double(0.001f); }

void Fold(MinMaxValue<double>& all, const MinMaxValue<double>& value)
{
    // Also keeps the count above 0 for the division below.
    if (value.AverageCount == 0) return;
    all.Min = std::min(all.Min, value.Min);
    all.Max = std::max(all.Max, value.Max);
    const int32_t count = value.AverageCount + all.AverageCount;
    // Weighted by the counts: one value of 6 folded into three with an average of 2 gives (6 + 6)
    // / 4 = 3. The old count is needed here, so it is replaced afterwards.
    all.Avg = (value.Avg * value.AverageCount + all.Avg * all.AverageCount) / count;
    all.AverageCount = count;
}

template <class T>
Metric<T> DailyValues<T>::GetMetric(const DateTimeOffset& now, int32_t lifetimeCount) const
{
    const DateTime today = now.clock().date();
    // The windows begin with kNothing, not T{}, because a zero would pass for a real minimum.
    Metric<T> metric{lifetime_,   lifetimeCount, session_,    kNothing<T>,
                     kNothing<T>, kNothing<T>,   kNothing<T>, kNothing<T>};
    // The bounds are inclusive: on 31 March the windows begin on 1, 24 and 28 March.
    for (auto day = days_.lower_bound(today - TimeSpan::Days(30)); day != days_.end(); ++day) {
        const auto& [date, value] = *day;
        Fold(metric.Last30Days, value);
        if (date >= today - TimeSpan::Days(7)) Fold(metric.Last7Days, value);
        if (date >= today - TimeSpan::Days(3)) Fold(metric.Last3Days, value);
        // A date has one entry in the map, so these two windows are assigned, not folded.
        if (date == today - TimeSpan::Days(1)) metric.PreviousDay = value;
        if (date == today) metric.CurrentDay = value;
    }
    return metric;
}

template <class T>
void MetricRawData<T>::AddDataPoint(const DateTimeOffset& now, T value)
{
    this->Add(now, value);
    ++count_;
    // Compares single values: 2 and 3 on one day make 5 for the day, but the highest is 3.
    highest_ = std::max(highest_, value);
    lowest_ = std::min(lowest_, value);
}

template <class T>
MetricSaveData<T> MetricRawData<T>::Save() const
{
    return {SavedDays(this->days_), Saved(this->lifetime_), count_, Saved(highest_), Saved(lowest_)};
}

template <class T>
void MetricRawData<T>::Load(const MetricSaveData<T>& saved)
{
    this->days_ = LoadedDays(saved.SavedDailyData);
    this->lifetime_ = saved.LifetimeAggregatedValue;
    count_ = saved.LifetimeAggregatedCount;
    highest_ = saved.HighestLifetimeEntry;
    lowest_ = saved.LowestLifetimeEntry;
}

MinMaxSaveData<double> MinMaxMetricRawData::Save() const { return {SavedDays(days_), Saved(lifetime_)}; }

void MinMaxMetricRawData::Load(const MinMaxSaveData<double>& saved)
{
    days_ = LoadedDays(saved.SavedDailyData);
    lifetime_ = saved.LifetimeValue;
}

// The templates' larger members are defined in this source file, so each value type that others
// use needs its instantiation here.
template class DailyValues<MinMaxValue<double>>;
template class MetricRawData<int32_t>;
template class MetricRawData<double>;
