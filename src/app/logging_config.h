// Logging configuration: how much each part of the game tells developers.
#pragma once

#include "ecs/enums.h"
#include "host/data/record.h"

/// For each module its least important lines, and the colour of its name.
struct LoggingConfig {
    // ModuleLogger copies the minimum and compares each line's level with it: with Warning here,
    // an Info line is dropped before its text is formatted.
    struct Module {
        LogLevel minimum = LogLevel::Debug;
        host::Color color;
    };
    Module Ads;
    Module CurrencyExchange;
    Module RemoteConfig;
    Module Leaderboards;
    Module ServerTime;
    Module Tracking;
    Module CloudSave;
    Module General;

    // Each module becomes two flat entries, its bare name for the level and the name with "Color"
    // for the colour, not a nested record.
    void Describe(auto& f)
    {
        f("Ads", Ads.minimum)("AdsColor", Ads.color);
        f("CurrencyExchange", CurrencyExchange.minimum)("CurrencyExchangeColor", CurrencyExchange.color);
        f("RemoteConfig", RemoteConfig.minimum)("RemoteConfigColor", RemoteConfig.color);
        f("Leaderboards", Leaderboards.minimum)("LeaderboardsColor", Leaderboards.color);
        f("ServerTime", ServerTime.minimum)("ServerTimeColor", ServerTime.color);
        f("Tracking", Tracking.minimum)("TrackingColor", Tracking.color);
        f("CloudSave", CloudSave.minimum)("CloudSaveColor", CloudSave.color);
        f("General", General.minimum)("GeneralColor", General.color);
    }
};

// LoggingServiceInitializeSystem picks one of the two by the host's debugBuild option and
// dereferences it, so the one for the running build must not be null.
struct LoggingConfigs {
    std::shared_ptr<const LoggingConfig> DebugLoggingConfig;
    std::shared_ptr<const LoggingConfig> ReleaseLoggingConfig;
    void Describe(auto& f)
    {
        f("DebugLoggingConfig", DebugLoggingConfig)("ReleaseLoggingConfig", ReleaseLoggingConfig);
    }
};
