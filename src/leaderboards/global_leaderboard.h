// Global leaderboard: one permanent board, on which signed-in players are ranked by their timeline and age.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Joins again when the backend has lost this division. Does nothing when it isn't the player's. The old rows stay
/// until the new ones come.
void RejoinGlobalLeaderboard(Contexts& contexts, const std::string& lostDivisionId);

/// The unique `GlobalLeaderboard` exists from the first rows until the player signs out. `Refresh` on its entity asks
/// for fresh ones, and is cleared when they have come or the request has failed.
class GlobalLeaderboardFeature final : public ecs::Feature {
public:
    explicit GlobalLeaderboardFeature(Contexts& contexts);
};
