// Tiers: the steps of the season's tracks, from 0. Each opens at a number of skulls, the first at none.
#pragma once

#include <cstdint>
#include <span>

class GameContext;

/// The tier that a number of skulls has reached, and the progress to the next one.
struct TierProgress {
    int32_t tier = 0;
    double current = 0;  ///< beyond the tier's threshold
    double required = 0; ///< from there to the next one; at the last tier, both are those of the step before
    bool isLast = false;
};
TierProgress GetSlayerSeasonTierValues(double skulls, std::span<const double> thresholds);
/// Uses the season's own thresholds.
TierProgress GetSlayerSeasonTierValues(const GameContext& game, double skulls);
int32_t GetCurrentTier(const GameContext& game, double skulls);

std::span<const double> TierThresholds(const GameContext& game);
