// Live events: those that run and those that the player took part in.
#pragma once

#include "host/data/ordered_map.h"
#include "savegame/records/ages.h"
#include "savegame/records/season.h"

// The player's standing in one division of an event. Both running and past events hold it by
// shared pointer, so the same object can go from one to the other without a copy.
struct LeaderBoardSavegame {
    std::string LeaderboardId; ///< the division that the player joined
    bool RewardsClaimed = false;
    // Empty until a first daily reward is claimed, which an initial date could not express as
    // clearly.
    std::optional<host::DateTimeOffset> LastClaimedDailyRewardUtc;
    int32_t FinalRank = 0;
    std::vector<int32_t> FinalScores;
    // Saved so that the amount shown to the player survives a restart between seeing the result
    // and claiming it.
    int32_t PromisedGems = 0; ///< of the day whose result the player has seen but not claimed

    void Describe(auto& f)
    {
        f("LeaderboardId", LeaderboardId)("RewardsClaimed", RewardsClaimed);
        f("LastClaimedDailyRewardUtc", LastClaimedDailyRewardUtc)("FinalRank", FinalRank)("FinalScores", FinalScores);
        // The one field here with a third argument, which equals the member's initial value; keep
        // the two the same.
        f("PromisedGems", PromisedGems, 0);
    }
};

// The three values are optional on their own: an event can have been entered without being
// completed, and then only the first date is set. Past events keep this record when the rest of
// the story is gone.
struct EventStoryCompletionSavegame {
    std::optional<host::DateTime> EventFirstEnterDateUtc;
    std::optional<host::DateTime> EventCompletionDateUtc;
    std::optional<::Prestige> Prestige;

    void Describe(auto& f)
    {
        f("EventFirstEnterDateUtc", EventFirstEnterDateUtc)("EventCompletionDateUtc", EventCompletionDateUtc);
        f("Prestige", Prestige);
    }
};

struct EventQuestSavegame {
    int32_t Index = 0;
    // A double, unlike the index, so tasks can count amounts beyond the range of int32_t.
    double ProgressOnTask = 0;
    bool Completed = false;

    void Describe(auto& f) { f("Index", Index)("ProgressOnTask", ProgressOnTask)("Completed", Completed); }
};

// Progress in a story event, with an age record of its own, so its coins and upgrades stay apart
// from those of the main game.
struct EventStorySavegame {
    std::optional<::EventStoryCompletionSavegame> EventStoryCompletionSavegame;
    ::AgeSavegame AgeSavegame;
    std::vector<EventQuestSavegame> EventQuestSavegames;

    void Describe(auto& f)
    {
        f("EventStoryCompletionSavegame", EventStoryCompletionSavegame)("AgeSavegame", AgeSavegame);
        f("EventQuestSavegames", EventQuestSavegames);
    }
};

// Holds the wider AgesSavegame where a story holds one AgeSavegame, so a race also has the highest
// battle of its current timeline.
struct EventRaceSavegame {
    ::AgesSavegame AgesSavegame;

    void Describe(auto& f) { f("AgesSavegame", AgesSavegame); }
};

struct EventVanguardLeaguesSavegame {
    ::LeagueType LeagueType{};
    bool EnableNotificationPanelShown = false;

    void Describe(auto& f)
    {
        f("LeagueType", LeagueType)("EnableNotificationPanelShown", EnableNotificationPanelShown);
    }
};

// One record serves all kinds of events: name, layer and dates are common, and the optional parts
// hold what a particular kind needs. There is no field for the kind, and nothing here prevents
// several parts from being filled at once.
struct EventSavegame {
    std::string EventName;
    int32_t Layer = 0;
    host::DateTime StartDateUtc;
    host::DateTime EndDateUtc;
    // Kept beside EndDateUtc and not written over it, so the planned end stays known. Code that
    // needs the real end has to look at both.
    std::optional<host::DateTime> ForcedEarlyEndDateUtc;
    int32_t BadgeTier = 0; ///< 0: no badge
    std::vector<int32_t> PurchasedEventOfferIapIds;
    // Empty and 0 differ: empty means that no count is kept, 0 that no battle is completed yet.
    std::optional<int32_t> BattlesCompleted;
    std::optional<::EventStorySavegame> EventStorySavegame;
    std::optional<::EventRaceSavegame> EventRaceSavegame;
    std::optional<::EventVanguardLeaguesSavegame> EventVanguardLeaguesSavegame;
    std::optional<::EventSlayerSeasonSavegame> EventSlayerSeasonSavegame;
    std::shared_ptr<::LeaderBoardSavegame> LeaderBoardSavegame;
    std::optional<::FortuneWheelSavegame> FortuneWheelSavegame;

    void Describe(auto& f)
    {
        f("EventName", EventName)("Layer", Layer)("StartDateUtc", StartDateUtc)("EndDateUtc", EndDateUtc);
        f("ForcedEarlyEndDateUtc", ForcedEarlyEndDateUtc)("BadgeTier", BadgeTier);
        f("PurchasedEventOfferIapIds", PurchasedEventOfferIapIds)("BattlesCompleted", BattlesCompleted);
        f("EventStorySavegame", EventStorySavegame)("EventRaceSavegame", EventRaceSavegame);
        f("EventVanguardLeaguesSavegame", EventVanguardLeaguesSavegame);
        f("EventSlayerSeasonSavegame", EventSlayerSeasonSavegame)("LeaderBoardSavegame", LeaderBoardSavegame);
        f("FortuneWheelSavegame", FortuneWheelSavegame);
    }
};

/// Whether the event runs at this moment. Unlike the calendar, a record leaves out its last second.
bool IsEventActive(const EventSavegame& event);

// What remains of an event after it ended. Dates, badge, completion and leaderboard stay, while
// the age progress, quests, race, offers and fortune wheel have no place here and are lost on the
// move.
struct PastEventSavegame {
    std::string EventName;
    int32_t Layer = 0;
    host::DateTime StartDateUtc;
    host::DateTime EndDateUtc;
    std::optional<host::DateTime> ForcedEarlyEndDateUtc;
    int32_t BadgeTier = 0;
    std::optional<::EventStoryCompletionSavegame> EventStoryCompletionSavegame;
    std::shared_ptr<::LeaderBoardSavegame> LeaderBoardSavegame;
    // The same type as in EventSavegame but under another key, with "Past" in it, so JSON code
    // can't copy this part across by name.
    std::optional<EventVanguardLeaguesSavegame> EventVanguardLeaguesPastSavegame;
    // Slayer weeks appear only among past events; EventSavegame has no part for a running one.
    std::optional<PastEventSlayerWeekSavegame> SlayerWeekSavegame;
    std::optional<PastEventSlayerSeasonSavegame> SlayerSeasonSavegame;

    void Describe(auto& f)
    {
        f("EventName", EventName)("Layer", Layer)("StartDateUtc", StartDateUtc)("EndDateUtc", EndDateUtc);
        f("ForcedEarlyEndDateUtc", ForcedEarlyEndDateUtc)("BadgeTier", BadgeTier);
        f("EventStoryCompletionSavegame", EventStoryCompletionSavegame)("LeaderBoardSavegame", LeaderBoardSavegame);
        f("EventVanguardLeaguesPastSavegame", EventVanguardLeaguesPastSavegame);
        f("SlayerWeekSavegame", SlayerWeekSavegame)("SlayerSeasonSavegame", SlayerSeasonSavegame);
    }
};

struct EventsSavegame {
    LeagueType ActiveLeagueType{};
    // Keyed by name alone, without layer or date, so a repeat of an event under the same name
    // shares its entry with the earlier run.
    host::OrderedMap<std::string, Prestige> PrestigeByEventName;
    bool PrestigeIsSeenForAnyEvent = false;
    std::vector<std::shared_ptr<EventSavegame>> ActiveEvents;
    // New entries must be appended to keep this order.
    std::vector<std::shared_ptr<PastEventSavegame>> PastEvents; ///< in the order in which they ended

    void Describe(auto& f)
    {
        f("ActiveLeagueType", ActiveLeagueType)("PrestigeByEventName", PrestigeByEventName);
        f("PrestigeIsSeenForAnyEvent", PrestigeIsSeenForAnyEvent)("ActiveEvents", ActiveEvents);
        f("PastEvents", PastEvents);
    }
};

// Names a lost division. Only the id is used; the two times record the same moment by different
// clocks.
struct PurgedLeaderboardInfo {
    std::string DivisionId;
    host::DateTime SystemTimeUtc;   ///< unused; of the device
    host::DateTime ProviderTimeUtc; ///< unused; of the game's clock

    void Describe(auto& f)
    {
        f("DivisionId", DivisionId)("SystemTimeUtc", SystemTimeUtc)("ProviderTimeUtc", ProviderTimeUtc);
    }
};

/// Leaderboards that the backend lost.
struct LeaderboardsHistorySavegame {
    std::vector<PurgedLeaderboardInfo> PurgedLeaderboards;

    void Describe(auto& f) { f("PurgedLeaderboards", PurgedLeaderboards); }
};

/// The last rank in the league that the player has seen.
struct RankBubbleSavegame {
    std::string DivisionId;
    // Means something only together with DivisionId: rank 3 in one division says nothing about
    // rank 3 in the next. The initial 0 stands for no rank seen yet.
    int32_t Rank = 0;

    void Describe(auto& f) { f("DivisionId", DivisionId)("Rank", Rank); }
};
