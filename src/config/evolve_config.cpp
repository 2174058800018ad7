/*
 * Prices the step to the next age, one percent dearer with each timeline.
 */
#include "config/evolve_config.h"

#include <cmath>

double EvolveConfig::GetEvolveCost(int32_t currentAge, int32_t currentTimeLine) const
{
    // The last age has no next one, so it gets the last price.
    const size_t next = std::min(EvolveCosts.size() - 1, size_t(currentAge) + 1);
    return EvolveCosts[next] * std::pow(1.01f, float(currentTimeLine));
}
