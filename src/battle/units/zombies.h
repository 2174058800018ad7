// The dead who come back: they dig themselves out of the ground, and fight on.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct UnitData;

namespace ZombieUnitUtils {

/// Whoever asks gives the request its side: without `Player` an enemy rises. Speeds are those of normal battle speed.
GameEntity& CreateSpawnRequest(Contexts& contexts, host::Vec2 position, const UnitData& unit, float attackSpeedMulti,
                               int32_t spawnIndex);

} // namespace ZombieUnitUtils

class ZombieUnitFeature final : public ecs::Feature {
public:
    explicit ZombieUnitFeature(Contexts& contexts);
};
