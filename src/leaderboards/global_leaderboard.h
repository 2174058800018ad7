// Global leaderboard: one board for good, on which signed-in players are ranked by their timeline and age.
#pragma once

#include "ecs/system.h"

class Contexts;

/// For a division that the backend has lost. Does nothing for any other but the player's. The old rows stay until the
/// new ones come.
void RejoinGlobalLeaderboard(Contexts& contexts, const std::string& lostDivisionId);

/// The unique `GlobalLeaderboard` exists from the first rows until the player signs out. `Refresh` on its entity asks
/// for fresh ones, and goes when they have come or can't be had.
class GlobalLeaderboardFeature final : public ecs::Feature {
public:
    explicit GlobalLeaderboardFeature(Contexts& contexts);
};
