// League rewards: gems for each day's table and for the final one, and the league of the next week.
#pragma once

#include "ecs/contexts.h"

struct LeaderBoardSavegame;
struct LeagueConfig;
struct PastEventSavegame;

enum class LeagueReward { Daily, Final };

/// The part of its gems that a board with so many rows pays.
float GetLeagueFillFactor(size_t rows);
/// For this rank on a board of so many rows.
int32_t GetVanguardLeaguesEventRewardGems(const GameContext& game, LeagueType league, LeagueReward kind, int32_t rank,
                                          size_t rows);
/// Whether the trophies of the last two weeks can have been earned by a player who has come this far.
bool IsPlayerScoreValid(const GameContext& game);

/// Asks for the tables of the days that aren't paid yet; they arrive on the entity with `DailyReward`. While an answer
/// is awaited, that entity is `Pending`.
void CheckUnclaimedVanguardLeaguesDailyRewards(GameContext& game);
/// Opens the oldest of them; false when there is none, or a result is open.
bool TryProcessDailyLeagueRewardSnapshots(Contexts& contexts);
/// When the league stops: no more of them can be opened.
void CleanupAllUnclaimedDailyRewardsBecauseEventEnded(GameContext& game);
/// Pays the day whose result the player has seen, but not claimed before the end of the week. Days that weren't seen
/// are lost.
void PayPromisedDay(GameContext& game, LeaderBoardSavegame& board);
/// Only on the home screen, when no other panel of the league is open.
void TryOpenFinalVanguardLeaguesRewards(Contexts& contexts);

/// The week that ended last with a result; nullptr without one.
const PastEventSavegame* TryGetLastLeaguesPastEventSavegame(const GameContext& game);
int32_t GetFinalLeaguesRank(const PastEventSavegame& week);
/// 1 for a rank that moves up, -1 for one that moves down. Rank 0, of a player who was never seen on the board, stays.
int32_t GetLeagueChangeValue(const LeagueConfig& league, int32_t rank);
/// One up, one down or the same, by its final rank.
LeagueType GetLeagueAfter(const GameContext& game, const PastEventSavegame& week);
