// Unclaimed rewards: what the player had reached in a season and not taken is handed to him after its end, one season
// each time that he comes to the home screen.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct PastEventSavegame;

inline constexpr char kSeasonEndedView[] = "SlayerSeasonEndedUiView";

/// The places in `PastEvents` of the seasons that have ended lately, oldest first.
std::vector<int32_t> endedSeasons(const GameContext& game);
/// The record whose place is the entity's `Index`.
PastEventSavegame& pastSeasonOf(const GameEntity& rewards);

/// With a clock that was ahead, a season may have seemed over and go on.
bool isSeasonOver(const GameEntity& rewards);
/// Grants the popup's rewards and strikes them from the record. A second time it does nothing.
void ClaimUnclaimedRewards(GameEntity& rewards);

void AddUnclaimedRewardsSystem(ecs::Feature& season, Contexts& contexts);
