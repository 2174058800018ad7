/*
 * Decides whether a rule from the ad configuration lets an ad through. Describe reads the rule's
 * kind, its options and its bounds; Measure turns the player's recorded history into a single
 * number for that kind; Holds compares the number with the bounds. Options that don't concern the
 * rule's kind are read but have no influence on the result. Nothing is cached here, so each call
 * measures afresh for the time it is given.
 */
#include "ads/ad_rules.h"

#include "analytics/metrics/metric_service.h"

namespace {

// Picks one of three parallel figures. It returns a reference to an argument, so the arguments
// must outlive the use of the result; here they are members of the history.
template <class T>
const T& Choose(AdRule::AdKind kind, const T& all, const T& forced, const T& voluntary)
{
    return kind == AdRule::AdKind::All ? all : kind == AdRule::AdKind::Forced ? forced : voluntary;
}

double ValueOf(const MinMaxValue<double>& values, AdRule::MinMaxValueKind kind)
{
    using enum AdRule::MinMaxValueKind;
    // With nothing averaged yet, all three choices give 0. A rule with a Min above 0 then fails,
    // and one with just a Max of 0 or more holds.
    if (values.AverageCount == 0) return 0;
    return kind == Min ? values.Min : kind == Max ? values.Max : values.Avg;
}

/// An enumeration by its name, which may be left out.
template <class E>
void DescribeChoice(host::Fields& f, std::string_view member, E& value, std::initializer_list<std::string_view> names)
{
    // The value serves as an index, so the names must stand in the order of the enumeration,
    // without gaps.
    std::string name(names.begin()[size_t(value)]);
    // The default is the name of the present value, so a member that is left out keeps what the
    // rule had before.
    f(member, name, std::string(name));
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) f.Fail("unknown " + std::string(member) + " \"" + name + "\"");
    // The position becomes the value: "Forced" is found at index 1, which is AdKind::Forced.
    value = E(found - names.begin());
}

} // namespace

double AdRule::Measure(MetricService& metrics, const host::DateTimeOffset& now) const
{
    const AdHistory& ads = metrics.AdRawDataCollector.GetHistory(now);
    const PurchaseHistory& purchases = metrics.PurchaseRawDataCollector.GetHistory(now);
    const SessionHistory& sessions = metrics.SessionRawDataCollector.GetHistory(now);
    const auto since = [&](const host::DateTimeOffset& then) { return (now - then).totalSeconds(); };
    switch (Type) {
    case Kind::AdCount:
        // For example, Ads "Forced" with Window "CurrentDay" gives the number of forced ads
        // watched today.
        return Choose(Ads, ads.AllAdWatchedCount, ads.ForcedAdWatchedCount, ads.VoluntaryAdWatchedCount).Get(Window);
    case Kind::AdRevenue:
        return Choose(Ads, ads.AllAdRevenue, ads.ForcedAdRevenue, ads.VoluntaryAdRevenue).Get(Window);
    case Kind::OfferedAdRevenue:
        return ValueOf(ads.OfferedRevenuePerAd.Get(Window), Value);
    case Kind::TimeSinceLastAd:
        return since(Choose(Ads, ads.LastAdWatchedTime, ads.LastForcedAdWatchedTime, ads.LastVoluntaryAdWatchedTime));
    case Kind::PurchaseCount:
        return purchases.LifetimePurchaseCount;
    case Kind::PurchaseRevenue:
        return purchases.Purchases.LifetimeTotal;
    case Kind::TimeSinceLastPurchase:
        return since(purchases.LastPurchaseTime);
    case Kind::SessionCount:
        return sessions.SessionCount;
    case Kind::CurrentSessionTime:
        return sessions.CurrentSessionTimeSeconds;
    case Kind::AverageSessionTime:
        return sessions.AverageSessionTimeSeconds;
    case Kind::TotalTimePlayed:
        return sessions.TotalTimePlayedSeconds;
    case Kind::TimeSinceInstall:
        return since(sessions.InstallDateTime);
    case Kind::GameProgress: {
        const auto& recorded = metrics.GameProgressRawDataCollector.GetHistory(now).RecordedProgress;
        // Looked up with find, so asking for a progress that isn't recorded gives 0 and adds no
        // entry.
        const auto found = recorded.find(Progress);
        return found == recorded.end() ? 0 : found->second;
    }
    }
    // Each named kind returns above, so this is reached only with a Type outside the enumeration.
    throw host::ArgumentOutOfRangeError("Type");
}

bool AdRule::Holds(MetricService& metrics, const host::DateTimeOffset& now) const
{
    const double value = Measure(metrics, now);
    // A missing bound is replaced by the value itself, which makes that comparison true. Both
    // bounds are inclusive: with Max 5 and no Min, a measure of 5 holds and 6 doesn't. A rule
    // without bounds sets no limit.
    return value >= Min.value_or(value) && value <= Max.value_or(value);
}

void AdRule::Describe(host::Fields& f)
{
    // In the same order as the enumeration Kind. A new kind needs its name at the matching place
    // here and a case in Measure.
    static constexpr std::string_view kKinds[] = {"AdCountRule",
                                                  "AdRevenueRule",
                                                  "OfferedAdRevenueRule",
                                                  "TimeSinceLastAdRule",
                                                  "PurchaseCountRule",
                                                  "PurchaseRevenueRule",
                                                  "TimeSinceLastPurchaseRule",
                                                  "SessionCountRule",
                                                  "CurrentSessionTimeRule",
                                                  "AverageSessionTimeRule",
                                                  "TotalTimePlayedRule",
                                                  "TimeSinceInstallRule",
                                                  "GameProgressRule"};
    f.Kind(Type, kKinds);
    DescribeChoice(f, "Ads", Ads, {"All", "Forced", "Voluntary"});
    DescribeChoice(f, "Window", Window,
                   {"Total", "CurrentSession", "CurrentDay", "PreviousDay", "Last3Days", "Last7Days", "Last30Days"});
    DescribeChoice(f, "Value", Value, {"Min", "Max", "Avg"});
    f("Progress", Progress, "")("Min", Min, std::nullopt)("Max", Max, std::nullopt);
}
