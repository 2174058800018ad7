// Waves' configuration: when the enemy's units come.
#pragma once

#include "host/data/record.h"

struct WaveData {
    float SpawnTime = 0; ///< seconds after the first one's count began, at normal battle speed
    int32_t Quantity = 0;
    int32_t UnitIdx = 0; ///< in the units of the enemy's age
    void Describe(auto& f)
    {
        f("SpawnTime", SpawnTime)("Quantity", Quantity)("UnitIdx", UnitIdx);
        if (UnitIdx < 0 || UnitIdx > 2) f.Fail("UnitIdx is 0, 1 or 2");
    }
};

struct WavesConfig {
    std::vector<WaveData> Waves;
    std::vector<float> WaveIndicatorTimes; ///< of the announcements, if any; the last one announces the final wave

    int32_t totalUnitCount() const
    {
        int32_t count = 0;
        for (const WaveData& wave : Waves) count += wave.Quantity;
        return count;
    }
    void Describe(auto& f) { f.NotEmpty("_waves", Waves)("_waveIndicatorTimes", WaveIndicatorTimes); }
};
