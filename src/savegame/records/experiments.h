// Experiment records: the experiments that the player is part of.
#pragma once

#include "host/data/ordered_map.h"
#include "host/data/record.h"

struct ExperimentsSavegame {
    host::OrderedMap<int32_t, int32_t> Assignments; ///< variant by experiment; 0: the control group

    void Describe(auto& f) { f("Assignments", Assignments); }
};
