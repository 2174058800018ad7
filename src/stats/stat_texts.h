// Stat texts: what a collection gives, how high a total is, and where it comes from.
#pragma once

#include "stats/stat_tree.h"

#include <string>
#include <vector>

/// In the order in which they were found.
struct Multipliers {
    std::vector<std::pair<StatId, double>> TotalMultipliers;
    std::vector<std::pair<StatId, double>> TotalIncreaseFactors;

    /// For a whole side of units.
    double GetMultiplier(StatType type) const;
};

using StatSources = std::vector<const GameEntity*>;

/// The totals of these entities and their children. Companion items that aren't worn give nothing.
Multipliers GetTotalMultipliers(const StatSources& sources, bool includeNonApplied);

/// Shown as "+8%", not as "x1.08".
bool IsChance(StatType type);

/// A line for each stat that is made higher, and for those that always show.
std::string GetTotalMultipliersString(const GameContext& game, const StatSources& sources, bool includeNonApplied,
                                      const std::vector<StatType>& alwaysShown = {});
/// The same for everything that the player has collected.
std::string GetTotalMultipliersString(GameContext& game);
std::string GetTotalIncreaseFactorsString(const GameContext& game, const StatSources& sources, bool includeNonApplied);

/// "x1.8" or "+12.5%"
std::string GetTotalMultiplierText(const GameEntity& node);
/// A line for each stat of a side that differs from its start value; side 0 is the player's.
std::string GetTotalMultiplierTextForAllStats(const GameContext& game, int32_t layerIdx);

/// The name of a stat; in an event, the name of its food or coins, unless events are ignored.
std::string GetEffectText(const GameContext& game, const StatId& id, bool showIcon, bool ignoreEvent = false);
std::string GetEffectIcon(const GameContext& game, const StatId& id, bool ignoreEvent = false);
/// A line with the name on its left side, in two rows if it is long, and the factor in gold on its right.
std::string FormattedTotalMultiplierText(std::string_view effect, std::string_view factor);

/// Cards, runes, rewards…: a line for each that makes this stat higher, the strongest first.
std::string GetStatBoostBreakdownText(GameContext& game, const StatId& id);
std::string GetRewardTypeEffectText(const GameContext& game, RewardType type);
