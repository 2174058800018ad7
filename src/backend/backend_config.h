// Backend configuration: how the game talks to its servers.
#pragma once

#include "host/data/record.h"

struct BackendsConfig {
    std::string ServerUrl;             ///< "https://game.example.org"; empty: the stand-in inside the game answers
    bool UseLocalLeaderboards = false; ///< boards come from the development server
    std::string DevelopmentServerUrl;
    std::string FillInDomain; ///< with the password, it fills a tester's empty e-mail form
    std::string FillInPassword;

    const std::string& leaderboardsServerUrl() const { return UseLocalLeaderboards ? DevelopmentServerUrl : ServerUrl; }

    void Describe(auto& f)
    {
        f("ServerUrl", ServerUrl)("UseLocalLeaderboards", UseLocalLeaderboards);
        f("DevelopmentServerUrl", DevelopmentServerUrl);
        f("FillInDomain", FillInDomain)("FillInPassword", FillInPassword);
    }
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
