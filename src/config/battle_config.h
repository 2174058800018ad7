// Battle configuration: numbers and colours of the fight.
#pragma once

#include "host/data/record.h"

struct BattleSpeedConfig {
    std::vector<float> SpeedMultipliers; ///< the first two are free, the others are sold
    float Duration = 0;                  ///< of one boost, in seconds
    void Describe(auto& f)
    {
        f("SpeedMultipliers", SpeedMultipliers)("Duration", Duration);
        if (SpeedMultipliers.size() < 4) f.Fail("SpeedMultipliers lacks one of the two that are sold");
    }
};

/// The colours of the numbers that fly off a unit: P on the player's side, E on the enemy's.
struct DamageColorsConfig {
    host::Color PDamageColor;
    host::Color PBlockColor;
    host::Color PHealingColor;
    host::Color PCritColor;
    host::Color EDamageColor;
    host::Color EBlockColor;
    host::Color EHealingColor;
    host::Color ECritColor;
    host::Color HpBarHealingColor;

    void Describe(auto& f)
    {
        f("PDamageColor", PDamageColor)("PBlockColor", PBlockColor)("PHealingColor", PHealingColor);
        f("PCritColor", PCritColor)("EDamageColor", EDamageColor)("EBlockColor", EBlockColor);
        f("EHealingColor", EHealingColor)("ECritColor", ECritColor)("HpBarHealingColor", HpBarHealingColor);
    }
};
