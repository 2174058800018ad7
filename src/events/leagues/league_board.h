// League board: the player's place in the week's table, and the trophies that decide it.
#pragma once

#include "backend/leaderboards/scores.h"
#include "ecs/contexts.h"

/// "Gold_1": players meet others of their league with similar progress.
std::string GetLeagueBracket(const GameContext& game, LeagueType league);
/// Only once the league is unlocked, the player is signed in and the weeks before are claimed.
void TryJoinVanguardLeaguesLeaderboard(Contexts& contexts);
/// Nothing for a league that is over.
std::optional<ScoreData> GetVanguardLeaguesPlayerScoreData(GameContext& game, const GameEntity& league);

/// Does nothing in the race, or while no league counts trophies.
void AddTrophiesToVanguardLeagues(GameContext& game, int32_t trophies);
