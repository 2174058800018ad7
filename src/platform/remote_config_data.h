// Remote configuration: what can be changed in the games of all players at once.
#pragma once

#include "host/data/record.h"

// Plain values of remote configuration, and the asset that holds two sets of them. A single
// `Describe` template names each field for whatever visitor it gets, so a new field needs a line
// there as well as its declaration. Until something else is supplied, the thresholds and windows
// are zero and banners are off.
struct RemoteConfigData {
    int32_t SocialAdRevReportThresholdCents = 0; ///< a negative threshold: never reported
    int32_t SocialAdRevReportWindowDays = 0;
    int32_t AttributionAdRevReportThresholdCents = 0;
    int32_t AttributionAdRevReportWindowDays = 0;
    int32_t AnalyticsAdRevReportThresholdCents = 0;
    int32_t AnalyticsAdRevReportWindowDays = 0;
    std::string NewestGameVersion;
    bool BattleBannersEnabled = false;

    void Describe(auto& f)
    {
        // The visited name differs from the member's name here, so renaming the member leaves the
        // key as it was.
        f("FbAdRevReportThresholdCents", SocialAdRevReportThresholdCents);
        f("FbAdRevReportWindowDays", SocialAdRevReportWindowDays);
        f("SingularAdRevReportThresholdCents", AttributionAdRevReportThresholdCents);
        f("SingularAdRevReportWindowDays", AttributionAdRevReportWindowDays);
        f("FirebaseAdRevReportThresholdCents", AnalyticsAdRevReportThresholdCents);
        f("FirebaseAdRevReportWindowDays", AnalyticsAdRevReportWindowDays);
        f("NewestGameVersion", NewestGameVersion)("BattleBannersEnabled", BattleBannersEnabled);
    }
};

struct RemoteConfigServiceConfig {
    RemoteConfigData DefaultConfig; ///< until others have come
    RemoteConfigData DebugConfig;
    void Describe(auto& f)
    {
        // Both sets are nested under "Config".
        f.In("Config", [&] { f("DefaultConfig", DefaultConfig)("DebugConfig", DebugConfig); });
    }
};
