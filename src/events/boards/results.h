// Board results: what a board pays. A result is an entity with the board's rows and its `Rewards`; the final one has
// `TryClaim`, that of a league's day has the end of the day. Its panel sets `Claim`, and it is paid and written down at
// once.
#pragma once

#include "backend/leaderboards/scores.h"
#include "ecs/contexts.h"
#include "ecs/system.h"

/// 3 for the winner, 2 for the first three, 1 for the first ten.
int32_t GetBadgeTier(int32_t rank);
/// 0 for a rank beyond the list.
int32_t GetEventRewardGems(const std::vector<int32_t>& gemsByRank, int32_t rank);
/// Full boards pay in full, half-empty ones half, and nearly empty ones `least`.
float GetBoardFillFactor(size_t rows, float least);

/// A result that earns nothing gets no `Rewards`; one that has them keeps them.
void AddLeaderboardRewardsToEntity(GameEntity& result, int32_t gems, int32_t badgeTier);
/// The tier of the badge among its rewards; 0 without one.
int32_t GetResultBadgeTier(const GameEntity& result);

/// The next league waits for this.
bool HasUnclaimedVanguardLeaguesPastEvents(const GameContext& game);

class EventLeaderboardsFeature final : public ecs::Feature {
public:
    explicit EventLeaderboardsFeature(Contexts& contexts);
};
