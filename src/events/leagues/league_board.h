// League board: the player's place in the week's table, and the trophies by which he climbs it.
#pragma once

#include "backend/leaderboards/scores.h"
#include "ecs/contexts.h"

/// "Gold_1": players meet those of their league who are about as far.
std::string GetLeagueBracket(const GameContext& game, LeagueType league);
/// Only once the league is unlocked, the player is signed in and the weeks before are claimed.
void TryJoinVanguardLeaguesLeaderboard(Contexts& contexts);
/// None for a league that is over.
std::optional<ScoreData> GetVanguardLeaguesPlayerScoreData(GameContext& game, const GameEntity& league);

/// Nothing in the race, or while no league counts them.
void AddTrophiesToVanguardLeagues(GameContext& game, int32_t trophies);
