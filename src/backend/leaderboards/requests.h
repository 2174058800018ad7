// Leaderboard requests and their answers. See docs/backend.md.
#pragma once

#include "backend/leaderboards/scores.h"

struct JoinLeaderboardRequest {
    std::string ParticipantId;
    ::LeaderboardInfo LeaderboardInfo;

    void Describe(auto& f) { f("ParticipantId", ParticipantId)("LeaderboardInfo", LeaderboardInfo); }
};
struct LeaderboardJoinedResponse {
    // An empty id counts as a failed join in `JoinLeaderboardAsync`.
    std::string DivisionId;

    void Describe(auto& f) { f("DivisionId", DivisionId); }
};

struct LeaderboardUpdateScoreRequest {
    std::string DivisionId;
    ::ScoreData ScoreData;

    void Describe(auto& f) { f("DivisionId", DivisionId)("ScoreData", ScoreData); }
};

/// For the top of a division, and for the rows around a participant.
struct GetLeaderboardScoresRequest {
    std::string DivisionId;
    std::string ParticipantId;
    // The service cuts the answer to the same count again, so a server that ignores it does no
    // harm. Without a value the number of rows isn't limited.
    std::optional<int32_t> MaxReturnedScoreCount;
    std::optional<::ScoreData> ScoreData; ///< taken before the rows are read

    void Describe(auto& f)
    {
        f("DivisionId", DivisionId)("ParticipantId", ParticipantId);
        f("MaxReturnedScoreCount", MaxReturnedScoreCount)("ScoreData", ScoreData);
    }
};
struct GetLeaderboardScoresResponse {
    // As the server sent them: the service still drops ranks outside 1 to 1,000,000,000 and
    // shortens the names.
    ScoreRows Scores;

    void Describe(auto& f) { f("Scores", Scores); }
};

struct GetLeaderboardSnapshotsRequest {
    std::string DivisionId;
    std::optional<host::DateTimeOffset> LastKnownSnapshotTime;
    // Applies to the rows of each snapshot, not to the number of snapshots.
    std::optional<int32_t> MaxReturnedScoreCount;

    void Describe(auto& f)
    {
        f("DivisionId", DivisionId)("LastKnownSnapshotTime", LastKnownSnapshotTime);
        f("MaxReturnedScoreCount", MaxReturnedScoreCount);
    }
};
struct GetLeaderboardSnapshotsResponse {
    ScoreSnapshots Snapshots;

    void Describe(auto& f) { f("Snapshots", Snapshots); }
};

struct UpdateNotificationTokenRequest {
    // Not empty when it comes from the service, which returns before building the request.
    std::string Token;

    void Describe(auto& f) { f("Token", Token); }
};
struct RemoveNotificationTokenRequest {
    // Names no token, as there is nothing to send, but lets the request go through the same `Post`
    // template as the others.
    void Describe(auto&) {}
};
