// Event quest configuration: a quest of a story event.
#pragma once

#include "config/reward_config.h"

/// Which of the numbers count depends on its kind.
struct EventQuestConfig {
    ::EventQuestType EventQuestType = ::EventQuestType::StatUpgrade;
    ::RewardsConfig RewardsConfig;
    double ProductionGoal = 0; ///< of a stat upgrade
    ::StatType StatType = StatType::FoodProduction;
    int32_t UnitIdx = 0;   ///< the unit to unlock
    int32_t AgeIdx = 0;    ///< the age whose unit is unlocked, or whose battle is won
    double Amount = 0;     ///< of coins
    int32_t UnitCount = 0; ///< to defeat or to spawn

    void Describe(host::Fields& f);
};

/// A plain gift of gems. No rule of the game reads it.
struct EventReward {
    int32_t GemCount = 0;
    void Describe(auto& f) { f("GemCount", GemCount); }
};

struct EventRewardTier {
    EventReward Reward;
    void Describe(auto& f) { f("Reward", Reward); }
};
