// Metrics: values that are added up for each day and read over windows of time. Nothing here looks at a clock: the
// caller gives the time, and days are those of its local time.
#pragma once

#include "host/data/date_time.h"
#include "host/errors.h"
#include "savegame/records/metrics.h"

#include <limits>

enum class MetricKind { Total, CurrentSession, CurrentDay, PreviousDay, Last3Days, Last7Days, Last30Days };

/// One metric over every window.
template <class T>
struct Metric {
    T LifetimeTotal{};
    int32_t LifetimeCount = 0; ///< of the values ever added
    T CurrentSession{};
    T CurrentDay{};
    T PreviousDay{};
    // Today and as many days before it. Values with a later date, from a wrong clock, count, too.
    T Last3Days{};
    T Last7Days{};
    T Last30Days{};

    const T& Get(MetricKind kind) const
    {
        switch (kind) {
        case MetricKind::Total:
            return LifetimeTotal;
        case MetricKind::CurrentSession:
            return CurrentSession;
        case MetricKind::CurrentDay:
            return CurrentDay;
        case MetricKind::PreviousDay:
            return PreviousDay;
        case MetricKind::Last3Days:
            return Last3Days;
        case MetricKind::Last7Days:
            return Last7Days;
        case MetricKind::Last30Days:
            return Last30Days;
        }
        throw host::ArgumentOutOfRangeError("metricKind");
    }
};

// How values are put together: numbers are added, the others keep the extremes and the average.

inline void Fold(double& sum, double value) { sum += value; }
inline void Fold(int32_t& sum, int32_t value) { sum = int32_t(uint32_t(sum) + uint32_t(value)); } // may wrap around
void Fold(MinMaxValue<double>& all, const MinMaxValue<double>& value);

/// The start value when values are put together.
template <class T>
inline constexpr T kNothing{};
template <>
inline constexpr MinMaxValue<double> kNothing<MinMaxValue<double>>{std::numeric_limits<double>::max(),
                                                                   std::numeric_limits<double>::lowest(), 0, 0};

/// The values of one metric by their days.
template <class T>
class DailyValues {
public:
    /// Forgets this day and all before it.
    void ForgetUntil(const host::DateTimeOffset& expiry)
    {
        std::erase_if(days_, [&](const auto& day) { return host::DateTimeOffset(day.first) <= expiry; });
    }

protected:
    void Add(const host::DateTimeOffset& now, const T& value)
    {
        Fold(days_.try_emplace(now.clock().date(), kNothing<T>).first->second, value);
        Fold(lifetime_, value);
        Fold(session_, value);
    }
    Metric<T> GetMetric(const host::DateTimeOffset& now, int32_t lifetimeCount) const;

    std::map<host::DateTime, T> days_;
    T lifetime_ = kNothing<T>;

private:
    T session_ = kNothing<T>; // since the program was started
};

/// Amounts, or how often something happened.
template <class T>
class MetricRawData : public DailyValues<T> {
public:
    void AddDataPoint(const host::DateTimeOffset& now, T value);
    Metric<T> GetMetric(const host::DateTimeOffset& now) const { return DailyValues<T>::GetMetric(now, count_); }

    int32_t count() const { return count_; }
    T highest() const { return highest_; } ///< of single values, not days
    T lowest() const { return lowest_; }

    MetricSaveData<T> Save() const;
    void Load(const MetricSaveData<T>& saved);

private:
    int32_t count_ = 0;
    T highest_ = std::numeric_limits<T>::lowest();
    T lowest_ = std::numeric_limits<T>::max();
};

/// Values whose extremes and average count.
class MinMaxMetricRawData : public DailyValues<MinMaxValue<double>> {
public:
    void AddDataPoint(const host::DateTimeOffset& now, double value) { Add(now, {value, value, value, 1}); }
    Metric<MinMaxValue<double>> GetMetric(const host::DateTimeOffset& now) const
    {
        return DailyValues::GetMetric(now, lifetime_.AverageCount);
    }

    MinMaxSaveData<double> Save() const;
    void Load(const MinMaxSaveData<double>& saved);
};

extern template class MetricRawData<int32_t>;
extern template class MetricRawData<double>;

/// As the savegame keeps fractions: close to three decimals.
double TruncateDoubleTo3Decimals(double value);
