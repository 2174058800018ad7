// The layers of the battlefield: which colliders may touch each other.
#pragma once

#include "ecs/enums.h"
#include "host/world/physics.h"

namespace layers {

enum Layer : int {
    PlayerBaseInside,
    PlayerBase,
    PlayerMelee,
    PlayerRanged,
    PlayerProjectile,
    PlayerSpecial,
    PlayerBoss,
    EnemyBaseInside,
    EnemyBase,
    EnemyMelee,
    EnemyRanged,
    EnemyProjectile,
    EnemySpecial,
    EnemyBoss,
    OutOfBounds,
};

constexpr host::LayerMask Mask(std::initializer_list<Layer> layers)
{
    host::LayerMask mask = 0;
    for (Layer layer : layers) mask |= 1u << layer;
    return mask;
}

// Bosses are in none of these.
inline constexpr host::LayerMask PlayerUnitMask = Mask({PlayerMelee, PlayerRanged, PlayerSpecial});
inline constexpr host::LayerMask EnemyUnitMask = Mask({EnemyMelee, EnemyRanged, EnemySpecial});
inline constexpr host::LayerMask Player = PlayerUnitMask | Mask({PlayerBase});
inline constexpr host::LayerMask Enemy = EnemyUnitMask | Mask({EnemyBase});
inline constexpr host::LayerMask AnyUnit = PlayerUnitMask | EnemyUnitMask;

int GetUnitLayer(bool isPlayer, UnitType unitType);
/// For units that don't block their friends.
constexpr int GetSpecialLayer(bool isPlayer) { return isPlayer ? PlayerSpecial : EnemySpecial; }
constexpr int GetProjectileLayer(bool isPlayer) { return isPlayer ? PlayerProjectile : EnemyProjectile; }

/// Names the layers and lets them touch.
void SetUp(host::Physics& physics);

} // namespace layers
