/*
 * Keeps the boards' players and answers for any moment who stood where. Joining creates a division
 * under an id derived from the board's name, and the other calls throw for an id that isn't
 * stored. Score updates write to a participant's history, and both kinds of reading rebuild the
 * standings from these histories and freshly computed rivals. Ranks are therefore never stored.
 * The current time comes in with each call that needs it.
 */
#include "backend/local/local_boards.h"

#include "backend/errors.h"
#include "backend/local/rivals.h"
#include "host/data/crypto.h"

namespace {

constexpr int32_t kUsualCount = 50; // of rows in a division and in an answer, unless the request names another

// A board without an end date never ends, and at the very moment of its end it still runs.
bool HasEnded(const LeaderboardInfo& board, const host::DateTime& now)
{
    return board.EndDate && now > board.EndDate->utc();
}

bool TakesSnapshots(const LeaderboardInfo& board)
{
    // The check for a positive interval keeps SnapshotsUntil from dividing by zero.
    return board.StartDate && board.SnapshotInterval && board.SnapshotInterval->ticks() > 0;
}

/// How many snapshots were taken up to this time.
int64_t SnapshotsUntil(const LeaderboardInfo& board, const host::DateTimeOffset& time)
{
    if (!TakesSnapshots(board)) return 0;
    // Whole intervals since the start: with daily snapshots, two and a half days give 2. The start
    // itself counts as none, and so does any time before it.
    return std::max<int64_t>(0, (time - *board.StartDate).ticks() / board.SnapshotInterval->ticks());
}

/// Of equal scores, the earlier one is ahead.
bool IsAheadOn(const LeaderboardInfo& board, const LeaderboardScore& a, const LeaderboardScore& b)
{
    // The first layer that differs decides. Comparing the two truths turns the order round where
    // lower is better: 5 against 3 is then behind.
    for (size_t layer = 0; layer < board.ScoreLayers.size(); ++layer)
        if (a.Score(layer) != b.Score(layer))
            return (a.Score(layer) > b.Score(layer)) ==
                   (board.ScoreLayers[layer].Sorting == ScoreSorting::HigherIsBetter);
    return a.LastUpdated < b.LastUpdated;
}

/// As nearly around `middle` as the ends allow.
ScoreRows RowsAround(const ScoreRows& rows, ptrdiff_t middle, std::optional<int32_t> maxCount)
{
    // The count can't exceed the rows, so the start below has a valid range. Of 10 rows with a
    // count of 5, a middle of 9 would start at 7, but is held at 5 and gives the last five rows.
    const ptrdiff_t count = std::clamp<ptrdiff_t>(maxCount.value_or(kUsualCount), 0, std::ssize(rows));
    const auto first = rows.begin() + std::clamp<ptrdiff_t>(middle - count / 2, 0, std::ssize(rows) - count);
    return {first, first + count};
}

} // namespace

void LocalBoards::Describe(host::Fields& f) { f("Divisions", divisions_); }

LocalBoards::Division& LocalBoards::DivisionOf(const std::string& id)
{
    // Looks up without inserting, so that an unknown id doesn't leave an empty division behind.
    const auto found = divisions_.find(id);
    if (found == divisions_.end()) throw NotFoundException("No such division");
    return found->second;
}

ScoreRows LocalBoards::Standings(const std::string& id, const Division& division, host::DateTime time)
{
    const LeaderboardInfo& board = division.Board;
    // Time stands still at the end of the board, so later readings give the final result.
    if (HasEnded(board, time)) time = board.EndDate->utc();
    // Rivals are asked to fill the places that players leave: 50 places and 1 player make 49. With
    // more players than places the difference is negative and must become 0 before the conversion
    // to an unsigned size.
    const ptrdiff_t places = board.MaxUserCount.value_or(kUsualCount) - std::ssize(division.Players);
    std::vector<LeaderboardScore> all = RivalsAt(id, board, size_t(std::max<ptrdiff_t>(places, 0)), time);
    for (const auto& [participant, history] : division.Players) {
        // The history is in order of time, so the row before the first later one is what counted
        // at that time. A participant whose first row is later still is left out.
        const auto later = std::ranges::find_if(history, [&](const auto& row) { return row.LastUpdated.utc() > time; });
        if (later != history.begin()) all.push_back(later[-1]);
    }
    // On a complete tie the order of insertion stays: rivals first, then players by their id.
    std::ranges::stable_sort(all, [&](const auto& a, const auto& b) { return IsAheadOn(board, a, b); });
    ScoreRows rows;
    for (LeaderboardScore& row : all) {
        row.Rank = int32_t(rows.size() + 1);
        rows.push_back(std::make_shared<LeaderboardScore>(std::move(row)));
    }
    return rows;
}

void LocalBoards::DropOldBoards(const host::DateTime& now)
{
    // Ids are collected first, because erasing while looping over the divisions would invalidate
    // the loop.
    std::vector<std::pair<host::DateTime, std::string>> ended;
    for (const auto& [id, division] : divisions_)
        if (HasEnded(division.Board, now)) ended.emplace_back(division.Board.EndDate->utc(), id);
    // With this order, the boards that use up a participant's allowance are the most recent ones.
    std::ranges::sort(ended, std::greater()); // the latest first
    std::map<std::string, size_t> seen;       // how many boards of each participant
    for (const auto& [end, id] : ended) {
        bool isAskedFor = false;
        // Counts for every participant, even when an earlier one already keeps the board. With an
        // allowance of 2, the counts 0 and 1 keep a board and 2 doesn't. A board without players
        // is dropped.
        for (const auto& [participant, history] : divisions_[id].Players)
            isAskedFor |= seen[participant]++ < kEventsAskedFor;
        if (!isAskedFor) divisions_.erase(id);
    }
}

LeaderboardJoinedResponse LocalBoards::Join(const JoinLeaderboardRequest& request, const host::DateTime& now)
{
    const LeaderboardInfo& board = request.LeaderboardInfo;
    if (HasEnded(board, now)) throw AppSpecificBadRequestException("LeaderboardHasAlreadyEnded");
    DropOldBoards(now);
    // The same name gives the same id each time, which is how later players find the division.
    const std::string id = host::ToHex(host::Sha256(board.Name)).substr(0, 24);
    // An existing division keeps the board it was created with, and below an existing participant
    // keeps the history: joining again resets nothing.
    Division& division = divisions_.try_emplace(id, Division{board, {}}).first->second;
    const LeaderboardScore zeros{0, request.ParticipantId, "", std::vector<int64_t>(board.ScoreLayers.size()), now};
    division.Players.try_emplace(request.ParticipantId, std::vector{zeros});
    return {id};
}

void LocalBoards::UpdateScore(const LeaderboardUpdateScoreRequest& request, const host::DateTime& now)
{
    Division& division = DivisionOf(request.DivisionId);
    const ScoreData& score = request.ScoreData;
    if (HasEnded(division.Board, now)) throw AppSpecificBadRequestException("DivisionHasEnded");
    const auto player = division.Players.find(score.ParticipantId);
    if (player == division.Players.end()) throw AppSpecificBadRequestException("ParticipantNotInDivision");

    std::vector<LeaderboardScore>& history = player->second;
    // Reading the board sends the score again. When unchanged, it keeps its time, unless that lies ahead (the clock was
    // wrong) and would hide the player.
    if (!history.empty() && history.back().Scores == score.Scores && history.back().LastUpdated.utc() <= now)
        return void(history.back().ParticipantName = score.ParticipantName);
    // Rows since the latest snapshot give way to the new one; older ones stay for their snapshots.
    // With daily snapshots, at day 2.5 a row from day 2.1 goes and one from day 1.9 stays. Without
    // snapshots all counts are 0, so only the new row remains.
    const int64_t taken = SnapshotsUntil(division.Board, now);
    std::erase_if(history, [&](const auto& row) { return SnapshotsUntil(division.Board, row.LastUpdated) >= taken; });
    history.push_back({0, score.ParticipantId, score.ParticipantName, score.Scores, now});
}

GetLeaderboardScoresResponse LocalBoards::GetScores(const GetLeaderboardScoresRequest& request,
                                                    bool isAroundParticipant, const host::DateTime& now)
{
    const Division& division = DivisionOf(request.DivisionId);
    // The score that comes along is stored first, so that the answer contains it. After the end it
    // is ignored, where UpdateScore itself would throw.
    if (request.ScoreData && !HasEnded(division.Board, now)) UpdateScore({request.DivisionId, *request.ScoreData}, now);
    const ScoreRows rows = Standings(request.DivisionId, division, now);
    if (!isAroundParticipant) return {RowsAround(rows, 0, request.MaxReturnedScoreCount)};
    const auto own = std::ranges::find(rows, request.ParticipantId, &LeaderboardScore::ParticipantId);
    if (own == rows.end()) throw AppSpecificBadRequestException("ParticipantNotInDivision");
    return {RowsAround(rows, own - rows.begin(), request.MaxReturnedScoreCount)};
}

GetLeaderboardSnapshotsResponse LocalBoards::GetSnapshots(const GetLeaderboardSnapshotsRequest& request,
                                                          const host::DateTime& now)
{
    const Division& division = DivisionOf(request.DivisionId);
    const LeaderboardInfo& board = division.Board;
    const int64_t known = SnapshotsUntil(board, request.LastKnownSnapshotTime.value_or(host::DateTimeOffset()));
    // No snapshots are taken after the end of the board.
    const int64_t taken = SnapshotsUntil(board, HasEnded(board, now) ? *board.EndDate : now);
    GetLeaderboardSnapshotsResponse response;
    // Gives only what the caller lacks: with 2 known and 4 taken, numbers 3 and 4. Without
    // snapshots both counts are 0 and the loop, which reads the optional dates, doesn't run.
    for (int64_t k = known + 1; k <= taken; ++k) {
        const host::DateTimeOffset time = *board.StartDate + host::TimeSpan::Ticks(k * board.SnapshotInterval->ticks());
        const ScoreRows rows = Standings(request.DivisionId, division, time.utc());
        response.Snapshots.push_back(std::make_shared<LeaderboardSnapshot>(
            LeaderboardSnapshot{time, RowsAround(rows, 0, request.MaxReturnedScoreCount)}));
    }
    return response;
}

void LocalBoards::Forget(const std::string& participantId)
{
    // The division stays, even when empty. Rivals may take the free place, and once the board has
    // ended, a later Join drops it if nobody is left.
    for (auto& [id, division] : divisions_) division.Players.erase(participantId);
}
