/*
 * Works out values that trackers report from the metrics, the savegame and the battle data. The
 * functions keep no state, so each call reads the current totals again.
 */
#include "tracking/trackers/common.h"

#include "analytics/metrics/metric_service.h"
#include "app/date_time_provider.h"
#include "app/version.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"

#include <cmath>

std::optional<double> CumulativeAdRevenue(const Contexts& contexts, double revenue, int32_t thresholdCents,
                                          int32_t windowDays)
{
    // Also keeps the division below from dividing by zero.
    if (thresholdCents <= 0) return {};
    const double threshold = thresholdCents / 100.0;
    AdDataCollector& ads = contexts.service.metricService()->AdRawDataCollector;
    const double before = ads.GetHistory(DateTimeProvider::Now()).AllAdRevenue.LifetimeTotal;
    // Number of the next multiple. With a threshold of 0.50 and 1.20 earned, it is 3, so the total
    // must reach 1.50. A payment that jumps several multiples gives one result.
    const double steps = std::trunc(before / threshold) + 1;
    if (before + revenue < threshold * steps) return {};

    const host::DateTime firstOpen = contexts.app.savegame()->Data.InstallSavegame->FirstOpenUtc;
    // Exactly windowDays still counts.
    if ((DateTimeProvider::UtcNow() - firstOpen).totalDays() > windowDays) return {};
    return (before + revenue) / steps;
}

std::string TotalPlaytimeText(const Contexts& contexts)
{
    SessionDataCollector& sessions = contexts.service.metricService()->SessionRawDataCollector;
    const double seconds = sessions.GetHistory(DateTimeProvider::UtcNow()).TotalTimePlayedSeconds;
    std::string text = std::to_string(std::llround(seconds));
    // Works from the right, so insertions don't shift later positions: "1234567", "1234,567",
    // "1,234,567".
    for (size_t i = text.size(); i > 3; i -= 3) text.insert(i - 3, ",");
    return text;
}

int32_t NumberOf(const Version& version) { return version.Major * 10000 + version.Minor * 100 + version.Build; }

host::EventParameters ParametersOf(std::span<const ActiveSkill> skills, std::string_view battleType)
{
    host::EventParameters parameters;
    // The size serves as index, so BattleType must come after the loop.
    for (const ActiveSkill skill : skills)
        parameters.emplace_back("Skill" + std::to_string(parameters.size()), NameOf(skill));
    parameters.emplace_back("BattleType", std::string(battleType));
    return parameters;
}
