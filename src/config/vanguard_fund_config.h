// Vanguard fund configuration: a pass whose tiers open with the player's ages.
#pragma once

#include "config/reward_config.h"

struct VanguardFundConfig {
    struct TierUnlock {
        int32_t RequiredTimeline = 0;
        int32_t RequiredAge = 0;
        void Describe(auto& f) { f("RequiredTimeline", RequiredTimeline)("RequiredAge", RequiredAge); }
    };
    std::vector<TierUnlock> TierUnlocks;
    ::RewardTracks RewardTracks;
    void Describe(auto& f)
    {
        f("TierUnlocks", TierUnlocks)("RewardTracks", RewardTracks);
        RewardTracks.CheckTiers(f, TierUnlocks.size());
    }
};
