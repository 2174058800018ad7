// Backend records: the player's name, server time and what was shown when.
#pragma once

#include "host/data/date_time.h"
#include "host/data/record.h"

struct PlayerSavegame {
    std::string PlayerName;

    // The texts are the keys in the savegame and independent of the C++ names; changing one makes
    // existing files miss the field.
    void Describe(auto& f) { f("PlayerName", PlayerName); }
};

struct RateUsSavegame {
    bool HasRated = false;

    void Describe(auto& f) { f("HasRated", HasRated); }
};

// Keeps the last known server time together with the device clock's drift from it, in whole
// seconds.
struct TimeSavegame {
    host::DateTime LastServerTimeUtc;
    int32_t LocalFromServerTimeDriftSeconds = 0;
    std::optional<host::DateTime> LastTimeSyncErrorShownUtc; ///< unused
    std::optional<int32_t> NoticeDisplayedTodayCount;        ///< unused

    void Describe(auto& f)
    {
        f("LastServerTimeUtc", LastServerTimeUtc)("LocalFromServerTimeDriftSeconds", LocalFromServerTimeDriftSeconds);
        f("LastTimeSyncErrorShownUtc", LastTimeSyncErrorShownUtc);
        // Still described although unused, so the field keeps its place in the saved form.
        f("NoticeDisplayedTodayCount", NoticeDisplayedTodayCount);
    }
};

/// Unused.
struct OfflineErrorSavegame {
    host::DateTime LastPopupShownUtc;
    std::optional<int32_t> NoticeDisplayedTodayCount;

    void Describe(auto& f)
    {
        f("LastPopupShownUtc", LastPopupShownUtc)("NoticeDisplayedTodayCount", NoticeDisplayedTodayCount);
    }
};

// Holds only the day of the last reset; comparing it with a UTC day would go wrong around midnight
// for players in other time zones.
struct ResetDailySavegame {
    host::DateTime LastResetUtc; ///< a local day, whatever its name says

    void Describe(auto& f) { f("LastResetUtc", LastResetUtc); }
};

struct ReminderSavegame {
    // Unlike LastResetUtc above, nothing marks this one as a local day.
    host::DateTime LoginForLeaderboardsReminderLastShownUtc;

    void Describe(auto& f) { f("LoginForLeaderboardsReminderLastShownUtc", LoginForLeaderboardsReminderLastShownUtc); }
};
