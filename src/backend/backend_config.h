// How the game talks to its servers.
#pragma once

#include "host/data/record.h"

struct BackendsConfig {
    bool UseLocalLeaderboards = false; ///< the development server
    void Describe(auto& f) { f("UseLocalLeaderboards", UseLocalLeaderboards); }
};

/// All in seconds.
struct ServerTimeConfig {
    int32_t FetchRetryDelaySeconds = 0;
    int32_t MinimumTimeBetweenFetchesSeconds = 0;
    int32_t MaxSystemClockDriftSeconds = 0;
    int32_t MaxDriftChangeThresholdSeconds = 0;
    int32_t HardRefreshIntervalSeconds = 0;
    int32_t ActiveEventChangedFetchDelaySeconds = 0;
    int32_t WifiErrorPopupDelaySeconds = 0;

    void Describe(auto& f)
    {
        f("FetchRetryDelaySeconds", FetchRetryDelaySeconds);
        f("MinimumTimeBetweenFetchesSeconds", MinimumTimeBetweenFetchesSeconds);
        f("MaxSystemClockDriftSeconds", MaxSystemClockDriftSeconds);
        f("MaxDriftChangeThresholdSeconds", MaxDriftChangeThresholdSeconds);
        f("HardRefreshIntervalSeconds", HardRefreshIntervalSeconds);
        f("ActiveEventChangedFetchDelaySeconds", ActiveEventChangedFetchDelaySeconds);
        f("WifiErrorPopupDelaySeconds", WifiErrorPopupDelaySeconds);
    }
};
