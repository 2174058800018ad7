/*
 * Places a total of skulls among ascending thresholds by binary search; tier and progress both
 * follow from how many are open.
 */
#include "season/tiers.h"

#include "config/event_configs.h"
#include "season/season.h"

TierProgress GetSlayerSeasonTierValues(double skulls, std::span<const double> thresholds)
{
    const auto opened = size_t(std::ranges::upper_bound(thresholds, skulls) - thresholds.begin());
    // Needs at least two thresholds. With 0, 10 and 30, 10 skulls open two: tier 1, progress 0 of
    // 20. At 35 all three are open, and the clamp keeps the last step: tier 2, 25 of 20.
    const size_t step = std::clamp<size_t>(opened, 1, thresholds.size() - 1);
    return {.tier = std::max(int32_t(opened) - 1, 0),
            .current = skulls - thresholds[step - 1],
            .required = thresholds[step] - thresholds[step - 1],
            .isLast = opened == thresholds.size()};
}

TierProgress GetSlayerSeasonTierValues(const GameContext& game, double skulls)
{
    return GetSlayerSeasonTierValues(skulls, TierThresholds(game));
}

int32_t GetCurrentTier(const GameContext& game, double skulls) { return GetSlayerSeasonTierValues(game, skulls).tier; }

std::span<const double> TierThresholds(const GameContext& game)
{
    return SeasonConfig(game).RewardTracksConfig->TierTotalSkullCount; // also for players who get fewer rewards
}
