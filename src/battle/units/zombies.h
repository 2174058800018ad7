// Zombies: the dead who come out of the ground and fight on.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct UnitConfig;
struct UnitData;

namespace ZombieUnitUtils {

// Factors of the speeds of the unit whose strength they get.
inline constexpr float kMoveSpeed = 0.8f;
inline constexpr float kAttackSpeed = 1.6f;

const UnitConfig& config();

/// The caller gives the request its side: without `Player` an enemy rises. Speeds are those of normal battle speed.
GameEntity& CreateSpawnRequest(Contexts& contexts, host::Vec2 position, const UnitData& unit, float attackSpeedMulti,
                               int32_t spawnIndex);

} // namespace ZombieUnitUtils

class ZombieUnitFeature final : public ecs::Feature {
public:
    explicit ZombieUnitFeature(Contexts& contexts);
};
