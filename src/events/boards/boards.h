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

/// Rank and scores of the player's row, if it is among these, go into both records.
void UpdateLeaderboardSavegameFinalScore(const GameContext& game, std::string_view divisionId, const ScoreRows& rows);
/// The same with rows that it asks for. Never fails: without an answer, what was read last stays.
host::Task<> FetchLeaderboardFinalScore(Contexts& contexts, std::string divisionId);

/// What the player has reached goes along to the next board.
void LeaveBoard(EventSavegame& event);
/// Forgets a board that the backend has lost. An event that still runs joins a new one; a second call does nothing.
void PurgeSavedLeaderboardData(Contexts& contexts, const std::string& divisionId);

// ---- The player on a board

/// nullptr when he isn't there.
const LeaderboardScore* findOwnRow(const ScoreRows& rows);
/// In front of the name of a player who has the season's pass. Whoever shows a name takes it away again.
inline constexpr std::string_view kGoldNameTag = "<color=#F8B10A>";
std::string GetPlayerLeaderboardName(GameContext& game);
ScoreData CreatePlayerScore(GameContext& game, std::vector<int64_t> scores);

// ---- Requests

/// What sets the boards of one event apart.
struct BoardRules {
    std::string bracket; ///< of players who are about as strong
    std::vector<ScoreLayerInfo> layers;
    std::optional<host::TimeSpan> snapshotInterval = {};
};
/// Gives a running event its `DivisionId`: that of its record, or a new one; then `joined` is called. A failure changes
/// nothing.
void TryJoinEventBoard(Contexts& contexts, GameEntity& event, const BoardRules& rules,
                       std::function<void(EventSavegame&)> joined = nullptr);

/// Sends the player's score along, if there is one. However that ends, `Refresh` is cleared; only when the board was
/// lost, it stays for the next one.
void LoadBoardScores(Contexts& contexts, GameEntity& board, std::optional<ScoreData> score);
/// Nothing while the event has no board.
void QueueBoardScore(Contexts& contexts, const EventSavegame& event, ScoreData score);
