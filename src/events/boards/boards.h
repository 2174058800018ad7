// Event boards: what the race and the league have in common. An entity that stands for a board has `DivisionId`;
// `Refresh` asks for its rows, which arrive as `LeaderboardScores`.
#pragma once

#include "backend/leaderboards/scores.h"
#include "ecs/contexts.h"
#include "host/scene/task.h"

struct EventSavegame;
struct PastEventSavegame;

inline constexpr int32_t kBoardSize = 50;

// ---- Records

bool HasLeaderboard(const EventSavegame& event);
/// The running record, or the past one, of the event that was played on this board; nullptr without one.
EventSavegame* TryGetLeaderboardEventSavegame(const GameContext& game, std::string_view divisionId);
PastEventSavegame* TryGetPastEventWithDivisionId(const GameContext& game, std::string_view divisionId);

/// Writes the player's rank and scores into both records. Never fails: without an answer, what was read last stays.
host::Task<> FetchLeaderboardFinalScore(Contexts& contexts, std::string divisionId);

/// The player's score is kept for the next board.
void LeaveBoard(EventSavegame& event);
/// Forgets a board that the backend has lost. An event that still runs joins a new one; a second call does nothing.
void PurgeSavedLeaderboardData(Contexts& contexts, const std::string& divisionId);

// ---- The player on a board

/// nullptr when the player has no row.
const LeaderboardScore* FindOwnRow(const ScoreRows& rows);
/// In front of the name of a player who has the season's pass. Code that shows a name removes it.
inline constexpr std::string_view kGoldNameTag = "<color=#F8B10A>";
ScoreData CreatePlayerScore(GameContext& game, std::vector<int64_t> scores);

// ---- Requests

/// What separates the boards of one event.
struct BoardRules {
    std::string bracket; ///< of players who are about as strong
    std::vector<ScoreLayerInfo> layers;
    std::optional<host::TimeSpan> snapshotInterval = {};
};
/// Gives a running event its `DivisionId`: that of its record, or a new one; then `joined` is called. A failure changes
/// nothing. While an answer is awaited, the event is `Pending`.
void TryJoinEventBoard(Contexts& contexts, GameEntity& event, const BoardRules& rules,
                       std::function<void(EventSavegame&)> joined = nullptr);

/// Sends the player's score, too, if there is one. `Refresh` is cleared in any case, except when the board was lost:
/// then it stays for the next board.
void LoadBoardScores(Contexts& contexts, GameEntity& board, std::optional<ScoreData> score);
/// Does nothing while the event has no board.
void QueueBoardScore(Contexts& contexts, const EventSavegame& event, ScoreData score);
