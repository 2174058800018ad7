// Local boards: the stand-in's leaderboards. All who join a name on this computer share one division.
#pragma once

#include "backend/leaderboards/requests.h"

#include <map>

/// Its calls throw a `NotFoundException` or an `AppSpecificBadRequestException`, as the game would see them.
class LocalBoards {
public:
    LeaderboardJoinedResponse Join(const JoinLeaderboardRequest& request, const host::DateTime& now);
    void UpdateScore(const LeaderboardUpdateScoreRequest& request, const host::DateTime& now);
    GetLeaderboardScoresResponse GetScores(const GetLeaderboardScoresRequest& request, bool isAroundParticipant,
                                           const host::DateTime& now);
    GetLeaderboardSnapshotsResponse GetSnapshots(const GetLeaderboardSnapshotsRequest& request,
                                                 const host::DateTime& now);
    void Forget(const std::string& participantId);

    void Describe(host::Fields& f);

private:
    struct Division {
        LeaderboardInfo Board;
        /// Each participant's rows in the order of time: the last one, and the last one before each snapshot.
        std::map<std::string, std::vector<LeaderboardScore>> Players;

        void Describe(auto& f) { f("Board", Board)("Players", Players); }
    };

    /// Drops the boards that none of their players may ask for any more.
    void DropOldBoards(const host::DateTime& now);
    Division& DivisionOf(const std::string& id);
    static ScoreRows Standings(const std::string& id, const Division& division, host::DateTime time);

    std::map<std::string, Division> divisions_;
};
