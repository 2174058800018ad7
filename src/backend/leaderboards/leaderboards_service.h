// Leaderboards service: joins boards, uploads the player's scores and reads those of the player's division.
#pragma once

#include "app/logging.h"
#include "backend/errors.h"
#include "backend/leaderboards/scores.h"

#include <map>
#include <set>

/// The backend refuses for a reason of the leaderboards' own.
struct LeaderboardException : std::runtime_error {
    enum Reason {
        NameBanned,
        NameLengthInvalid,
        DivisionHasEnded,
        ParticipantNotInDivision,
        UpdateRequiredToJoinLeaderboard,
        LeaderboardHasAlreadyEnded,
    };
    LeaderboardException(Reason reason, const std::string& name) : runtime_error(name), reason(reason) {}
    Reason reason;
};

/// contexts.service.leaderboardsService(). Its tasks log their failure and pass it on: a `NotFoundException` for a
/// division that the backend doesn't know, a `LeaderboardException`, or any other of the transport.
class LeaderboardsService {
public:
    static constexpr float TimeoutSeconds = 15;
    /// Cancels itself after `TimeoutSeconds`.
    static host::Cancellation Timeout();

    explicit LeaderboardsService(Contexts& contexts);

    /// Answers the id of the player's division.
    host::Task<std::string> JoinLeaderboardAsync(std::string userId, LeaderboardInfo info,
                                                 host::Cancellation cancellation = Timeout());
    host::Task<> UpdateLeaderboardScoreAsync(std::string divisionId, ScoreData score,
                                             host::Cancellation cancellation = Timeout());

    // Both send the player's score, too: the given one, or the one that waits for its upload.
    host::Task<ScoreRows> GetTopLeaderboardScoresAsync(std::string divisionId, std::string userId,
                                                       std::optional<int32_t> maxCount, std::optional<ScoreData> score,
                                                       host::Cancellation cancellation = Timeout());
    host::Task<ScoreRows> GetLeaderboardScoresAroundUserAsync(std::string divisionId, std::string userId,
                                                              std::optional<int32_t> maxCount,
                                                              std::optional<ScoreData> score,
                                                              host::Cancellation cancellation = Timeout());
    /// The snapshots taken after `lastKnown`.
    host::Task<ScoreSnapshots> GetSnapshotLeaderboardScoresAsync(std::string divisionId,
                                                                 std::optional<host::DateTimeOffset> lastKnown,
                                                                 std::optional<int32_t> maxCount,
                                                                 host::Cancellation cancellation = Timeout());

    /// Sent within five seconds, unless a newer one for that division takes its place. When that fails, it is tried
    /// again until the server has taken or refused it.
    void QueueLeaderboardScoreUpload(const std::string& divisionId, ScoreData score);
    /// For the end of this run or of a board.
    host::Task<> SendQueuedScoresNow()
    {
        sendTime_ = 0;
        return sending_;
    }
    /// Takes it out of the queue.
    std::optional<ScoreData> TryGetLatestQueuedScoreForDivision(const std::string& divisionId);

    // Both do nothing while nobody is signed in.
    void UpdateNotificationToken(std::string token);
    void RemoveNotificationToken();

    /// Stops sending: queued scores stay unsent.
    void Dispose() { disposed_.Cancel(); }

    /// The backend no longer knows this division, or the player in it.
    std::function<void(const std::string& divisionId)> OnScoreUploadRejected;

private:
    struct Reading;

    template <class Response, class Request>
    host::Task<Response> Post(std::string action, Request request, host::Cancellation cancellation = {});
    host::Task<ScoreRows> GetScores(const Reading& reading, std::string divisionId, std::string userId,
                                    std::optional<int32_t> maxCount, std::optional<ScoreData> score,
                                    host::Cancellation cancellation);
    void TryAgainLater(const std::string& divisionId);
    void SendWithin(double seconds);
    host::Task<> SendQueuedScores();
    void ReportFailure(const std::string& divisionId, std::string_view notFound, std::string_view otherwise);
    void ReportOutcome(const host::Task<struct OkResponse>& call, const char* done, const char* failed);

    Contexts& contexts_;
    ModuleLogger logger_;
    std::map<std::string, ScoreData> newest_; // of each division, sent or not
    std::set<std::string> queued_;            // the divisions whose newest must be sent
    host::Task<> sending_;
    double sendTime_ = 0; // of the next batch
    host::Cancellation disposed_;
};
