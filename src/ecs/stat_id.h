// Stat id: the address of a stat in the stat tree.
#pragma once

#include "ecs/enums.h"

#include <string>

/// Layer All: index 0 is the player's side, 1 the enemy's. Units: 0 to 2 are the player's slots, 3 to 5 the enemy's.
/// Companions: 0 is the player's.
struct StatId {
    ::StatType StatType{};
    StatLayerType LayerType = StatLayerType::All;
    int32_t LayerIdx = 0;

    bool operator==(const StatId&) const = default;
    /// "UnitDamageMultiplier" for a whole side, otherwise "Units-3".
    std::string text() const;
};

template <>
struct std::hash<StatId> {
    size_t operator()(const StatId& id) const
    {
        return (uint32_t(id.StatType) * 397 ^ uint32_t(id.LayerType)) * 397 ^ uint32_t(id.LayerIdx);
    }
};
