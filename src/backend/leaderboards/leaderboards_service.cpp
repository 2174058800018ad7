/*
 * Sends the leaderboard calls through one `Post` helper and keeps a queue of scores that wait for
 * their upload. `newest_` holds the scores, `queued_` marks the divisions whose score must go out,
 * and a single `SendQueuedScores` task works through the marks when `sendTime_` is reached.
 * Reading a division takes its waiting score along, which spares the separate upload. The awaited
 * calls log a failure through `ReportFailure` and throw it on to their caller, while the two token
 * calls only log theirs.
 */
#include "backend/leaderboards/leaderboards_service.h"

#include "app/strings.h"
#include "backend/backend_config.h"
#include "backend/leaderboards/requests.h"
#include "backend/service_helper.h"
#include "host/clock.h"
#include "platform/sign_in.h"

/// What differs between the two ways of reading scores.
struct LeaderboardsService::Reading {
    const char* action;
    const char* getting;
    // Takes the number of rows left after `Tame` as {0} and the division as {1}; the text before
    // it takes only the division.
    const char* got;
    const char* failed;
};

namespace {

// The short wait lets several scores for one division end in one upload; the long one spaces out
// attempts after a failure.
constexpr double kBatchSeconds = 5, kResendSeconds = 30;
constexpr size_t kLongestName = 48; // room for the golden tag and a name
constexpr int32_t kLowestRank = 1'000'000'000;
constexpr char kNotFoundOnUpdate[] = "Division {0} not found when updating score!";

// Turns the backend's name for an error into a `LeaderboardException`. An unknown name becomes a
// plain `runtime_error`, which `isRefusal` doesn't count as final, so a score that met it is tried
// again.
void ThrowLeaderboardError(const std::string& name)
{
    // Must keep the order of `LeaderboardException::Reason`, because the position found is cast to
    // the enum: "DivisionHasEnded" stands at index 2, the value of the enumerator of that name.
    constexpr std::string_view kReasons[] = {"NameBanned",
                                             "NameLengthInvalid",
                                             "DivisionHasEnded",
                                             "ParticipantNotInDivision",
                                             "UpdateRequiredToJoinLeaderboard",
                                             "LeaderboardHasAlreadyEnded"};
    const auto found = std::ranges::find(kReasons, name);
    if (found == std::end(kReasons)) throw std::runtime_error("Unknown app specific error type: " + name);
    throw LeaderboardException(LeaderboardException::Reason(found - kReasons), name);
}

/// To be called in a catch block. True when another try would get the same answer.
bool isRefusal()
{
    // Throws the current exception again just to sort it by type. Outside a catch block there
    // would be none, and `throw` would end the program.
    try {
        throw;
    } catch (const LeaderboardException&) {
    } catch (const NotFoundException&) {
    } catch (const ClientOutDatedException&) {
    } catch (...) {
        return false;
    }
    return true;
}

/// Limits what a server sent: ranks index the tables of rewards, and each row becomes an object on a screen.
void Tame(ScoreRows& rows, std::optional<int32_t> maxCount)
{
    // Runs before the cut, so that invalid rows take no places: with a limit of 2, the ranks 0, 1,
    // 2 leave 1 and 2, not 1 alone.
    std::erase_if(rows, [](const auto& row) { return row->Rank < 1 || row->Rank > kLowestRank; });
    if (maxCount && std::ssize(rows) > *maxCount) rows.resize(size_t(*maxCount));
    for (const auto& row : rows) row->ParticipantName = TruncateToLine(row->ParticipantName, kLongestName);
}

} // namespace

// As a default argument this is evaluated at each call, so the fifteen seconds start anew for
// every request that uses it.
host::Cancellation LeaderboardsService::Timeout()
{
    const host::Cancellation timeout;
    timeout.CancelAfter(TimeoutSeconds);
    return timeout;
}

LeaderboardsService::LeaderboardsService(Contexts& contexts)
    : contexts_(contexts),
      logger_(GetLeaderboardsLogger(contexts.service))
{}

// Reads the server's address from the config at each call and names the error handler that all
// leaderboard actions share. The token calls leave out the cancellation and so set no time limit
// here.
template <class Response, class Request>
host::Task<Response> LeaderboardsService::Post(std::string action, Request request, host::Cancellation cancellation)
{
    const std::string& server = contexts_.game.backendsConfig()->leaderboardsServerUrl();
    return ServiceHelper::TrySendRequestAndUnwrapAsync<Response>(
        contexts_, {server + "/api/v1/Leaderboards", std::move(action), ThrowLeaderboardError, logger_, cancellation},
        std::move(request));
}

/// To be called in a catch block. Without a division, as for a join, no score can have been rejected.
void LeaderboardsService::ReportFailure(const std::string& divisionId, std::string_view notFound,
                                        std::string_view otherwise)
{
    // The listener is optional, and hears only of failures that concern a named division.
    const auto reject = [&](std::string_view warning) {
        logger_.Warning(warning, divisionId);
        if (OnScoreUploadRejected && !divisionId.empty()) OnScoreUploadRejected(divisionId);
    };
    try {
        throw;
    } catch (const NotFoundException&) {
        // Without a division this falls through to the general warning at the end.
        if (!divisionId.empty()) return reject(notFound);
    } catch (const LeaderboardException& error) {
        switch (error.reason) {
        case LeaderboardException::UpdateRequiredToJoinLeaderboard:
            contexts_.game.isClientUpdatedRequiredForLeaderboards(true);
            return logger_.Warning("Update required to join leaderboard!");
        case LeaderboardException::LeaderboardHasAlreadyEnded:
            return logger_.Warning("Leaderboard has already ended!");
        // An ended division is only logged: `OnScoreUploadRejected` is kept for a division or
        // participant that the backend doesn't know.
        case LeaderboardException::DivisionHasEnded:
            return logger_.Warning("Score update rejected because division has ended!");
        case LeaderboardException::ParticipantNotInDivision:
            return reject("Score update rejected because participant is not in division!");
        // The two reasons about names get the general warning below.
        default:
            break;
        }
    } catch (...) {
    }
    // The inner handler has been left by now, so the current exception is the caller's again.
    logger_.Warning(std::current_exception(), otherwise);
}

host::Task<std::string> LeaderboardsService::JoinLeaderboardAsync(std::string userId, LeaderboardInfo info,
                                                                  host::Cancellation cancellation)
{
    logger_.Trace("Trying to join leaderboard of type {0}.", info.Name);
    const JoinLeaderboardRequest request{std::move(userId), std::move(info)};
    auto joined = Post<LeaderboardJoinedResponse>("JoinLeaderboard", request, cancellation);
    try {
        const std::string& divisionId = (co_await joined).DivisionId;
        // Thrown inside the `try` so that it is logged like any other failure. An empty id must
        // not get out, as `ReportFailure` takes it to mean that there is no division.
        if (divisionId.empty()) throw host::DataError("The answer names no division");
        logger_.Debug("Joined leaderboard with division id {0}.", divisionId);
        co_return divisionId;
    } catch (...) {
        ReportFailure({}, {}, "Failed to join leaderboard!");
        throw;
    }
}

host::Task<> LeaderboardsService::UpdateLeaderboardScoreAsync(std::string divisionId, ScoreData score,
                                                              host::Cancellation cancellation)
{
    // A score still waiting for this division would otherwise go out after this one.
    queued_.erase(divisionId);
    logger_.Trace("Updating leaderboard score for division {0}.", divisionId);
    const LeaderboardUpdateScoreRequest request{divisionId, std::move(score)};
    auto updated = Post<OkResponse>("UpdateScore", request, cancellation);
    try {
        co_await updated;
    } catch (...) {
        ReportFailure(divisionId, kNotFoundOnUpdate, "Failed to update leaderboard score!");
        // The score isn't queued again here. `SendQueuedScores` does that for its own uploads;
        // other callers must decide for themselves.
        throw;
    }
}

host::Task<ScoreRows> LeaderboardsService::GetTopLeaderboardScoresAsync(std::string divisionId, std::string userId,
                                                                        std::optional<int32_t> maxCount,
                                                                        std::optional<ScoreData> score,
                                                                        host::Cancellation cancellation)
{
    // Static because `GetScores` is a coroutine that holds only a reference to it, and uses that
    // reference after this function has returned.
    static constexpr Reading kTop{"GetTopLeaderboardScores", "Getting top leaderboard scores for division {0}.",
                                  "Got {0} top leaderboard scores for division {1}.",
                                  "Failed to get top leaderboard scores!"};
    return GetScores(kTop, std::move(divisionId), std::move(userId), maxCount, std::move(score), cancellation);
}

host::Task<ScoreRows> LeaderboardsService::GetLeaderboardScoresAroundUserAsync(std::string divisionId,
                                                                               std::string userId,
                                                                               std::optional<int32_t> maxCount,
                                                                               std::optional<ScoreData> score,
                                                                               host::Cancellation cancellation)
{
    // Must be static as well, for the same reference in `GetScores`.
    static constexpr Reading kAround{
        "GetLeaderboardScoresAroundParticipant", "Getting leaderboard scores around user for division {0}.",
        "Got {0} leaderboard scores around user for division {1}.", "Failed to get leaderboard scores around user!"};
    return GetScores(kAround, std::move(divisionId), std::move(userId), maxCount, std::move(score), cancellation);
}

host::Task<ScoreRows> LeaderboardsService::GetScores(const Reading& reading, std::string divisionId, std::string userId,
                                                     std::optional<int32_t> maxCount, std::optional<ScoreData> score,
                                                     host::Cancellation cancellation)
{
    // Leaves the queue even when the caller brings a score: the given one wins, and the waiting
    // one isn't sent.
    std::optional<ScoreData> waiting = TryGetLatestQueuedScoreForDivision(divisionId);
    if (!score) score = std::move(waiting);
    // Kept for a failure, since `TryAgainLater` marks only the division and the upload looks up
    // the score here.
    if (score) newest_[divisionId] = *score;
    logger_.Trace(reading.getting, divisionId);
    const GetLeaderboardScoresRequest request{divisionId, std::move(userId), maxCount, std::move(score)};
    auto read = Post<GetLeaderboardScoresResponse>(reading.action, request, cancellation);
    try {
        // Refers into the stored answer, so the rows are limited in place and then moved out
        // without a copy.
        ScoreRows& rows = (co_await read).Scores;
        Tame(rows, maxCount);
        logger_.Debug(reading.got, rows.size(), divisionId);
        co_return std::move(rows);
    } catch (...) {
        // Only a read that carried a score has something to send again. If a newer score was
        // queued meanwhile, that one is sent: with 120 in the failed read and 150 queued during
        // it, the retry uploads 150.
        if (request.ScoreData && !isRefusal()) TryAgainLater(divisionId);
        ReportFailure(divisionId, kNotFoundOnUpdate, reading.failed);
        throw;
    }
}

host::Task<ScoreSnapshots>
LeaderboardsService::GetSnapshotLeaderboardScoresAsync(std::string divisionId,
                                                       std::optional<host::DateTimeOffset> lastKnown,
                                                       std::optional<int32_t> maxCount, host::Cancellation cancellation)
{
    logger_.Trace("Getting snapshot leaderboard scores for division {0}.", divisionId);
    const GetLeaderboardSnapshotsRequest request{divisionId, lastKnown, maxCount};
    auto read = Post<GetLeaderboardSnapshotsResponse>("GetLeaderboardSnapshots", request, cancellation);
    try {
        ScoreSnapshots& snapshots = (co_await read).Snapshots;
        // The limit holds for each snapshot by itself: with 50, three snapshots may still bring
        // 150 rows.
        for (const auto& snapshot : snapshots) Tame(snapshot->Scores, maxCount);
        logger_.Debug("Got {0} snapshot leaderboard scores for division {1}.", snapshots.size(), divisionId);
        co_return std::move(snapshots);
    } catch (...) {
        // Nothing was being uploaded, yet an unknown division is reported to
        // `OnScoreUploadRejected` here too.
        ReportFailure(divisionId, "Division {0} not found!", "Failed to get snapshot leaderboard scores!");
        throw;
    }
}

void LeaderboardsService::QueueLeaderboardScoreUpload(const std::string& divisionId, ScoreData score)
{
    logger_.Trace("Queued score upload for division {0}.", divisionId);
    // The last call wins, whatever the values. Score and mark must both be in place before
    // `SendWithin`, because the sending task ends when it finds no marks.
    newest_[divisionId] = std::move(score);
    queued_.insert(divisionId);
    SendWithin(kBatchSeconds);
}

void LeaderboardsService::TryAgainLater(const std::string& divisionId)
{
    // After `Dispose` a failed upload must not start the sending task again.
    if (disposed_.isCancelled()) return;
    queued_.insert(divisionId);
    SendWithin(kResendSeconds);
}

void LeaderboardsService::SendWithin(double seconds)
{
    const bool isWaiting = !sending_.isOver();
    const double time = host::clock().unscaledTime() + seconds;
    // While the task lives, the earlier moment wins: with a retry due at 130, a score queued at
    // 110 moves the batch to 115, and a failure at 112, which asks for 142, leaves it there.
    // Without a task the old time is stale and is replaced.
    sendTime_ = isWaiting ? std::min(sendTime_, time) : time;
    // One task at most is running; it also picks up divisions that are marked while it works.
    if (!isWaiting) sending_ = SendQueuedScores();
}

std::optional<ScoreData> LeaderboardsService::TryGetLatestQueuedScoreForDivision(const std::string& divisionId)
{
    // Only the mark goes; the score stays in `newest_` for a retry. Each mark needs its entry
    // there, or the lookup would create an empty score.
    return queued_.erase(divisionId) ? std::optional(newest_[divisionId]) : std::nullopt;
}

host::Task<> LeaderboardsService::SendQueuedScores()
{
    while (!queued_.empty()) { // what comes during an upload makes the next batch
        // Looks at `sendTime_` afresh on each check, so `SendWithin` and `SendQueuedScoresNow` can
        // bring a waiting batch forward.
        auto due = host::WaitUntil([this] { return host::clock().unscaledTime() >= sendTime_; });
        co_await due;
        // Lets the `std::min` in `SendWithin` take the time of whatever is queued during this
        // batch. The old time has passed and would win, so the next batch would go out without its
        // wait.
        sendTime_ = std::numeric_limits<double>::infinity();
        // Goes through a copy, because marks are removed and added while the uploads are awaited.
        for (const std::string& divisionId : std::set(queued_)) {
            // Stands outside the inner `try`, so `Dispose` ends the whole task and the remaining
            // divisions keep their marks.
            disposed_.ThrowIfCancelled();
            // Taking the mark before the upload means that a score queued during it sets a new one
            // and isn't lost.
            const std::optional<ScoreData> score = TryGetLatestQueuedScoreForDivision(divisionId);
            if (!score || score->ParticipantId != UserId()) continue; // sent with a read, or its player has signed out
            logger_.Trace("Sending queued score for division {0}.", divisionId);
            // Passing `disposed_` lets `Dispose` reach an upload that is already under way.
            auto sent = UpdateLeaderboardScoreAsync(divisionId, *score, disposed_);
            try {
                co_await sent;
            } catch (...) {
                logger_.Warning(std::current_exception(), "Failed to send queued score for division {0}!", divisionId);
                // A refused score is dropped, any other failure marks the division again. Either
                // way the loop goes on to the next division.
                if (!isRefusal()) TryAgainLater(divisionId);
            }
        }
    }
}

void LeaderboardsService::ReportOutcome(const host::Task<OkResponse>& call, const char* done, const char* failed)
{
    // Copies the logger and doesn't capture the service. The texts are kept as bare pointers until
    // the call is over, so they should be string literals.
    call.Then([logger = logger_, done, failed](const host::Task<OkResponse>& over) {
        over.isDone() ? logger.Debug(done) : logger.Warning(over.error(), failed);
    });
}

void LeaderboardsService::UpdateNotificationToken(std::string token)
{
    if (!HasUser()) return;
    // An empty token isn't a way to remove the old one; `RemoveNotificationToken` has its own
    // action.
    if (token.empty()) return logger_.Warning("Notification token is null or empty, not updating.");
    logger_.Trace("Updating notification token.");
    ReportOutcome(Post<OkResponse>("UpdateNotificationToken", UpdateNotificationTokenRequest{std::move(token)}),
                  "Notification token updated successfully.", "Failed to update notification token!");
}

void LeaderboardsService::RemoveNotificationToken()
{
    if (!HasUser()) return;
    logger_.Trace("Removing notification token.");
    ReportOutcome(Post<OkResponse>("RemoveNotificationToken", RemoveNotificationTokenRequest{}),
                  "Notification token removed successfully.", "Failed to remove notification token!");
}
