// Leaderboard scores: what a board is, and its rows, as the game and the backend exchange them.
#pragma once

#include "host/data/date_time.h"
#include "host/data/record.h"

enum class ScoreSorting : int32_t { LowerIsBetter, HigherIsBetter };

/// Rows are ranked by their first layer; each further one breaks the ties that are left.
struct ScoreLayerInfo {
    std::string LayerName;
    ScoreSorting Sorting = ScoreSorting::HigherIsBetter;
    std::optional<int64_t> MinValue = {};
    std::optional<int64_t> MaxValue = {};

    void Describe(auto& f)
    {
        f("LayerName", LayerName)("Sorting", Sorting)("MinValue", MinValue)("MaxValue", MaxValue);
    }
};

/// The game asks for boards of the events that a player took part in last. Older events are never paid.
constexpr size_t kEventsAskedFor = 10;

/// The backend splits the players who join one name into divisions of at most `MaxUserCount`.
struct LeaderboardInfo {
    std::string Name;
    std::vector<ScoreLayerInfo> ScoreLayers;
    std::optional<host::DateTimeOffset> StartDate = {};
    std::optional<host::DateTimeOffset> EndDate = {};
    std::optional<host::TimeSpan> SnapshotInterval = {};
    std::optional<int32_t> MaxUserCount = {};

    void Describe(auto& f)
    {
        f("Name", Name)("ScoreLayers", ScoreLayers)("StartDate", StartDate)("EndDate", EndDate);
        f("SnapshotInterval", SnapshotInterval)("MaxUserCount", MaxUserCount);
    }
};

struct ScoreData {
    std::string ParticipantId;
    std::string ParticipantName;
    std::vector<int64_t> Scores; ///< one for each layer

    void Describe(auto& f) { f("ParticipantId", ParticipantId)("ParticipantName", ParticipantName)("Scores", Scores); }
};

struct LeaderboardScore {
    int32_t Rank = 0; ///< from 1
    std::string ParticipantId;
    std::string ParticipantName; ///< as another player wrote it: never markup
    std::vector<int64_t> Scores;
    host::DateTimeOffset LastUpdated;

    /// Safe whatever a server sent: 0 for a layer that the row lacks, and small enough for calculations.
    int32_t Score(size_t layer) const
    {
        return layer < Scores.size() ? int32_t(std::clamp<int64_t>(Scores[layer], 0, 1'000'000'000)) : 0;
    }

    void Describe(auto& f)
    {
        f("Rank", Rank)("ParticipantId", ParticipantId)("ParticipantName", ParticipantName);
        f("Scores", Scores)("LastUpdated", LastUpdated);
    }
};
using ScoreRows = std::vector<std::shared_ptr<LeaderboardScore>>; ///< none is null

struct LeaderboardSnapshot {
    host::DateTimeOffset Timestamp;
    ScoreRows Scores;

    void Describe(auto& f) { f("Timestamp", Timestamp)("Scores", Scores); }
};
using ScoreSnapshots = std::vector<std::shared_ptr<LeaderboardSnapshot>>;
