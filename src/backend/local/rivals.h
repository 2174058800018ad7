// Rivals: the computer players on the stand-in's boards. They keep no state: where one stands follows from the
// division's id and the time alone.
#pragma once

#include "backend/leaderboards/scores.h"

struct RivalsConfig;
const RivalsConfig& rivalsConfig();

/// The rivals' rows at this time, without ranks. `places` is how many the division has left for them.
std::vector<LeaderboardScore> RivalsAt(const std::string& divisionId, const LeaderboardInfo& board, size_t places,
                                       const host::DateTime& time);
