// Unclaimed rewards: after a season, the player gets the rewards that were reached but not taken, one season at each
// visit to the home screen.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct PastEventSavegame;

inline constexpr char kSeasonEndedView[] = "SlayerSeasonEndedUiView";

/// The indices in `PastEvents` of the seasons that have ended lately, oldest first.
std::vector<int32_t> EndedSeasons(const GameContext& game);
/// The record at the entity's `Index`.
PastEventSavegame& PastSeasonOf(const GameEntity& rewards);

/// With a clock that was ahead, a season may have seemed over although it still runs.
bool IsSeasonOver(const GameEntity& rewards);
/// Grants the popup's rewards and removes them from the record. A second call does nothing.
void ClaimUnclaimedRewards(GameEntity& rewards);

void AddUnclaimedRewardsSystem(ecs::Feature& season, Contexts& contexts);
