// Season look: it fits the time of the year, a pumpkin, a winter hat, or the plain skull.
#pragma once

class GameContext;
struct SeasonalSlayerSeasonConfig;

/// The look that covers most days of the running season.
const SeasonalSlayerSeasonConfig& GetSeasonalSlayerSeasonConfig(const GameContext& game);
