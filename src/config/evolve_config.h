// Evolve configuration: the price of a new age.
#pragma once

#include "host/data/record.h"

struct EvolveConfig {
    std::vector<double> EvolveCosts; ///< base price in coins, by the age that is reached
    int32_t SkillPotionsOnEvolve = 0;

    /// The price of the step from this age to the next, before it is rounded.
    double GetEvolveCost(int32_t currentAge, int32_t currentTimeLine) const;
    void Describe(auto& f)
    {
        f.In("EvolveConfig", [&] {
            f("_evolveCosts", EvolveCosts)("SkillPotionsOnEvolve", SkillPotionsOnEvolve);
            if (EvolveCosts.empty()) f.Fail("evolving needs a price");
        });
    }
};
