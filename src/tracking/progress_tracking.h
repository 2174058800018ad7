// Progress tracking: tells how far the player has come.
#pragma once

#include "ecs/system.h"

#include <string>

class Contexts;

struct ProgressEventData {
    std::string InstallVersion;
    std::string FirstOpenUtc; ///< "2024-03-07-09-05"
    int32_t Age = 0;
    int32_t Timeline = 0;
    int32_t Battle = 0; ///< the furthest of this age
    int32_t MaxBattleInTimeline = 0;
    double DamageMultiplier = 0;
    double HpMultiplier = 0;
    // The level of each kind, "0" for what the player doesn't have: "3,0,1"
    std::string CardProgress;
    std::string SkillProgress;
    std::string DungeonProgress;
};

class ProgressTrackingFeature final : public ecs::Feature {
public:
    explicit ProgressTrackingFeature(Contexts& contexts);
};
