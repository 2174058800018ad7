// Race: for two days all players play a second game from its beginning, and are ranked by how far they get.
#pragma once

#include "backend/leaderboards/scores.h"
#include "ecs/contexts.h"
#include "ecs/system.h"

/// The layers of a race's score.
enum RaceScore : size_t { kRaceTimeline, kRaceAge, kRaceFoodProduction };

/// Players race against those whose collections are about as strong.
int32_t GetRaceBracket(GameContext& game);
void TryJoinRaceLeaderboard(Contexts& contexts, GameEntity& race);

/// The part of its gems that a board with so many rows pays.
float GetRaceFillFactor(size_t rows);
/// For this rank on a board of so many rows.
int32_t GetRaceEventRewardGems(const GameContext& game, int32_t rank, size_t rows);

class EventRaceFeature final : public ecs::Feature {
public:
    explicit EventRaceFeature(Contexts& contexts);
};
