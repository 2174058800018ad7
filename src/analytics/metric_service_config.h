// Metric service configuration: how long the game remembers what the player did.
#pragma once

#include "host/data/record.h"

struct MetricServiceConfig {
    int32_t MaxDataLifetimeInDays = 0;
    void Describe(auto& f) { f("MaxDataLifetimeInDays", MaxDataLifetimeInDays); }
};
