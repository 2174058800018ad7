/*
 * Joins event boards, reads and sends scores, and keeps the savegame in step with the backend. A
 * board's id lives in two places, the saved record and the `DivisionId` of the entity, and the
 * functions here change both together. Requests answer later, so their callbacks hold a
 * `GameEntityRef` and look everything up again. When the backend no longer knows a board, the read
 * purges it from the records, and an event that still runs goes through `JoinAnew` to get another;
 * the player's last scores move along.
 */
#include "events/boards/boards.h"

#include "app/date_time_provider.h"
#include "backend/leaderboards/leaderboards_service.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "events/leagues/league_board.h"
#include "events/race/race.h"
#include "host/device.h"
#include "platform/sign_in.h"
#include "savegame/records/savegame.h"
#include "savegame/saving.h"

namespace {

/// The last of them that was played on this board.
auto* FindByDivision(const auto& records, std::string_view divisionId)
{
    // Searched from the back, where the latest record stands. Records without a board are passed
    // over, so a record that is found has a `LeaderBoardSavegame`. The pointer is not owning: the
    // list keeps the record.
    const auto found = std::find_if(records.rbegin(), records.rend(), [&](const auto& record) {
        return record->LeaderBoardSavegame && record->LeaderBoardSavegame->LeaderboardId == divisionId;
    });
    return found == records.rend() ? nullptr : found->get();
}

/// Rank and scores of the player's row, if it is among these, go into both records.
void UpdateLeaderboardSavegameFinalScore(const GameContext& game, std::string_view divisionId, const ScoreRows& rows)
{
    const LeaderboardScore* own = FindOwnRow(rows);
    if (!own) return;
    const auto write = [own](const auto* record) {
        // Either record may be missing, for instance the past one. The board needs no check of its
        // own, because both records were found by its id.
        if (!record) return;
        record->LeaderBoardSavegame->FinalRank = own->Rank;
        record->LeaderBoardSavegame->FinalScores.assign(own->Scores.begin(), own->Scores.end());
    };
    write(TryGetLeaderboardEventSavegame(game, divisionId));
    write(TryGetPastEventWithDivisionId(game, divisionId));
}

void AddPurgedLeaderboardId(const GameContext& game, const std::string& divisionId)
{
    auto& history = game.gameSavegame()->LeaderboardsHistorySavegame;
    if (!history) history.emplace();
    // A board is listed once, however often its loss is reported.
    if (std::ranges::count(history->PurgedLeaderboards, divisionId, &PurgedLeaderboardInfo::DivisionId)) return;
    history->PurgedLeaderboards.push_back({divisionId, DateTimeProvider::UtcNowRaw(), DateTimeProvider::UtcNow()});
}

std::string GetPlayerLeaderboardName(GameContext& game)
{
    const GameEntity* season = TryGetActiveEventEntity(game, EventNames::SlayerSeason);
    const EventSavegame* record = season ? GetEventSavegame(*season) : nullptr;
    // The tag depends on a season that is active now and on its paid track, so the name is put
    // together afresh for each score that is sent.
    const bool hasPass =
        record && record->EventSlayerSeasonSavegame && record->EventSlayerSeasonSavegame->PaidTrackUnlocked;
    return std::string(hasPass ? kGoldNameTag : "") + game.playerName();
}

/// Joins at once, but only once a minute while the backend fails, or loses each new board.
host::Task<> JoinAnew(Contexts& contexts, GameEntityRef event)
{
    constexpr double kPauseSeconds = 60;
    // Taken away before the wait, so that during the pause nobody reads from the lost board. The
    // timer on the entity measures the minute: a first loss joins at once, and another 20 seconds
    // later waits for the remaining 40.
    event->TryRemoveDivisionId();
    if (event->hasTimer()) {
        auto pause = host::WaitUntil([event] { return !event || !event->hasTimer(); });
        co_await pause;
        // The event may have been destroyed during the pause.
        if (!event) co_return;
    }
    event->ReplaceTimer(kPauseSeconds);
    if (IsEvent(*event.get(), EventNames::Race))
        TryJoinRaceLeaderboard(contexts, *event.get());
    else
        TryJoinVanguardLeaguesLeaderboard(contexts);
}

/// Nothing when that failed, or when the player has signed out meanwhile: no row would be the player's.
host::Task<std::optional<ScoreRows>> RequestLeaderboardScoresAsync(Contexts& contexts, std::string divisionId,
                                                                   std::optional<ScoreData> score)
{
    // Remembered before the wait and compared after it, since the user can change while the answer
    // is on its way.
    const std::string player = UserId();
    auto read = contexts.service.leaderboardsService()->GetTopLeaderboardScoresAsync(divisionId, player, kBoardSize,
                                                                                     std::move(score));
    try {
        ScoreRows rows = co_await read;
        if (UserId() == player) co_return std::optional(std::move(rows));
    } catch (const NotFoundException&) {
        // Done before the empty answer is returned, so a caller already finds the records and
        // entities without the lost board.
        PurgeSavedLeaderboardData(contexts, divisionId);
    } catch (const std::exception&) { // the service has logged it
    }
    co_return std::nullopt;
}

} // namespace

bool HasLeaderboard(const EventSavegame& event)
{
    return event.LeaderBoardSavegame && !event.LeaderBoardSavegame->LeaderboardId.empty();
}

EventSavegame* TryGetLeaderboardEventSavegame(const GameContext& game, std::string_view divisionId)
{
    return FindByDivision(game.gameSavegame()->EventsSavegame.ActiveEvents, divisionId);
}

PastEventSavegame* TryGetPastEventWithDivisionId(const GameContext& game, std::string_view divisionId)
{
    return FindByDivision(game.gameSavegame()->EventsSavegame.PastEvents, divisionId);
}

host::Task<> FetchLeaderboardFinalScore(Contexts& contexts, std::string divisionId)
{
    // Without a score this only reads and sends nothing of the player's.
    auto read = RequestLeaderboardScoresAsync(contexts, divisionId, std::nullopt);
    const std::optional<ScoreRows> rows = co_await read;
    if (rows) UpdateLeaderboardSavegameFinalScore(contexts.game, divisionId, *rows);
}

void LeaveBoard(EventSavegame& event)
{
    // The event must have a `LeaderBoardSavegame`. A fresh one takes only the scores, so id and
    // rank are dropped, and `HasLeaderboard` becomes false.
    const auto kept = std::make_shared<LeaderBoardSavegame>();
    kept->FinalScores = event.LeaderBoardSavegame->FinalScores;
    event.LeaderBoardSavegame = kept;
}

void PurgeSavedLeaderboardData(Contexts& contexts, const std::string& divisionId)
{
    GameContext& game = contexts.game;
    EventSavegame* running = TryGetLeaderboardEventSavegame(game, divisionId);
    PastEventSavegame* past = TryGetPastEventWithDivisionId(game, divisionId);
    // After a purge neither record carries the id, which is why a repeated call ends here.
    // `divisionId` must not refer to the string inside a record or entity, as those are replaced
    // below.
    if (!running && !past) return;
    GetLeaderboardsLogger(contexts.service)
        .Warning("Leaderboard not found for {0}divisionId: {1}; purging leaderboard data!",
                 running && IsEventActive(*running) ? "" : "past ", divisionId);
    AddPurgedLeaderboardId(game, divisionId);
    // Must come before `JoinAnew`: with the old id still in the record, `TryJoinEventBoard` would
    // hand it out again instead of asking for a new board.
    if (running) LeaveBoard(*running);
    if (past) past->LeaderBoardSavegame = nullptr;

    for (GameEntity& board : game.GetGroup(ecs::AllOf(GameMatcher::DivisionId(), GameMatcher::EventName()))) {
        if (board.divisionId() != divisionId) continue;
        // A running event needs its entity for the next board. One that stands for an ended event
        // has nothing left to show and goes.
        if (board.isActiveEvent())
            JoinAnew(contexts, board);
        else
            board.isDestroyed(true);
    }
}

const LeaderboardScore* FindOwnRow(const ScoreRows& rows)
{
    // The result points into `rows` and must not be kept longer than they are.
    const auto own = std::ranges::find(rows, UserId(), &LeaderboardScore::ParticipantId);
    return own == rows.end() ? nullptr : own->get();
}

ScoreData CreatePlayerScore(GameContext& game, std::vector<int64_t> scores)
{
    return {UserId(), GetPlayerLeaderboardName(game), std::move(scores)};
}

namespace {

// The start date in the name sets apart two runs of the same event, and the bracket sets apart
// players of different strength.
LeaderboardInfo DescribeBoard(const GameContext& game, const EventSavegame& event, const BoardRules& rules)
{
    // The last two parts separate players who skip timelines, and versions whose balance may differ.
    const std::string name =
        host::Format("{0}_{1}_{2}_{3}_{4}", event.EventName, event.StartDateUtc.GetText("yyyy-MM-dd"), rules.bracket,
                     game.gameSavegame()->RunesSavegame.TimelineSkipUsed ? "True" : "False", host::device().version);
    return {name, rules.layers, event.StartDateUtc, event.EndDateUtc, rules.snapshotInterval, kBoardSize};
}

/// Writes the new board into both records. The player's score of an earlier board is kept.
void TakeBoard(const GameContext& game, EventSavegame& event, const std::string& divisionId,
               const std::function<void(EventSavegame&)>& joined)
{
    const auto board = std::make_shared<LeaderBoardSavegame>();
    board->LeaderboardId = divisionId;
    if (event.LeaderBoardSavegame) board->FinalScores = event.LeaderBoardSavegame->FinalScores;
    event.LeaderBoardSavegame = board;
    // Called after the new board is in the record and before the copy is made, so what it writes
    // to the board reaches the past record too.
    if (joined) joined(event);
    // The past record gets a copy of its own, not a shared one. Later changes must therefore be
    // written to both, as `UpdateLeaderboardSavegameFinalScore` does.
    if (PastEventSavegame* past = GetPastEventSavegame(game, event))
        past->LeaderBoardSavegame = std::make_shared<LeaderBoardSavegame>(*event.LeaderBoardSavegame);
}

} // namespace

void TryJoinEventBoard(Contexts& contexts, GameEntity& event, const BoardRules& rules,
                       std::function<void(EventSavegame&)> joined)
{
    const EventSavegame* record = GetEventSavegame(event);
    if (!record || event.isPending()) return;
    // A board known from the record needs no request, for example after a restart. `joined` is not
    // called then, only for a board that was newly joined.
    if (HasLeaderboard(*record)) {
        if (!event.hasDivisionId()) event.AddDivisionId(record->LeaderBoardSavegame->LeaderboardId);
        return;
    }
    event.TryRemoveDivisionId(); // of a board that was purged, or left by logging out
    if (!HasUser()) return;

    // Set before the request, so that a second call during the wait returns early and does not
    // join twice.
    event.isPending(true);
    contexts.service.leaderboardsService()
        ->JoinLeaderboardAsync(UserId(), DescribeBoard(contexts.game, *record, rules))
        .Then([&contexts, ref = GameEntityRef(event), joined](const host::Task<std::string>& answer) {
            const GameContext& game = contexts.game;
            GameEntity* event = ref.get();
            if (!event) return;
            // Cleared on failure as well, and before `JoinAnew`, since a join returns at once
            // while the event is `Pending`.
            event->isPending(false);
            // Fetched anew, because the record seen before the request may have been replaced or
            // removed by now.
            EventSavegame* record = GetEventSavegame(*event);
            if (!record) return;
            if (answer.isDone()) {
                event->ReplaceDivisionId(answer.result());
                TakeBoard(game, *record, answer.result(), joined);
            } else if (game.playerOnlineOr(false) && !game.isClientUpdatedRequiredForLeaderboards()) {
                JoinAnew(contexts, ref); // an offline player joins when the connection is back
            }
        });
}

void LoadBoardScores(Contexts& contexts, GameEntity& board, std::optional<ScoreData> score)
{
    board.TryRemoveLeaderboardScores();
    // Copied, as the entity can lose its id before the answer comes. The board must have one when
    // this is called.
    const std::string divisionId = board.divisionId();
    // Only the sending is given up; the rows are read all the same.
    if (IsProgressAbandoned(contexts)) score.reset(); // another device knows a newer one
    RequestLeaderboardScoresAsync(contexts, divisionId, std::move(score))
        .Then([&game = contexts.game, ref = GameEntityRef(board), divisionId](const auto& answer) {
            GameEntity* board = ref.get();
            if (!board) return;
            // A purge during the request has removed the id of a running event by now, so
            // `Refresh` stays set. After any other failure the id is still there and `Refresh` is
            // cleared, though no scores are set.
            board->isRefresh(!board->hasDivisionId()); // if it was lost, the rows of the next one are awaited
            if (!answer.isDone() || !answer.result()) return;
            board->ReplaceLeaderboardScores(*answer.result());
            // While a league runs, its record counts the trophies itself.
            if (!IsVanguardLeaguesEventActive(*board))
                UpdateLeaderboardSavegameFinalScore(game, divisionId, *answer.result());
        });
}

void QueueBoardScore(Contexts& contexts, const EventSavegame& event, ScoreData score)
{
    constexpr double kLastSeconds = 6; // an ended board takes no score, and the next batch might come too late
    if (!HasLeaderboard(event) || IsProgressAbandoned(contexts)) return; // another device knows a newer score
    LeaderboardsService& service = *contexts.service.leaderboardsService();
    service.QueueLeaderboardScoreUpload(event.LeaderBoardSavegame->LeaderboardId, std::move(score));
    // With 5 seconds left the queue is sent at once, with 10 the score waits for the next batch.
    // After the end the difference is negative, which also sends at once.
    if ((event.EndDateUtc - DateTimeProvider::UtcNow()).totalSeconds() < kLastSeconds) service.SendQueuedScoresNow();
}
