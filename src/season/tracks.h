// Season tracks: the season's entity has `RewardTracks`, a free and a paid one, whose `Rewards` are its tiers. A tier
// has a `Price` in skulls and is open when it is `Affordable`; paid ones are `Locked` until the pass is bought.
#pragma once

#include "ecs/system.h"

class Contexts;

void AddTrackSetupSystems(ecs::Feature& season, Contexts& contexts);
void AddTrackUpkeepSystems(ecs::Feature& season, Contexts& contexts);

/// Decides who gets the tracks with fewer free rewards: all players, except in a season that they began before the
/// change.
class SlayerLessRewardsFeature final : public ecs::Feature {
public:
    explicit SlayerLessRewardsFeature(Contexts& contexts);
};
