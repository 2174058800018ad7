/*
 * Maps a unit's side and kind to its collision layer, and tells the physics engine which layers
 * may touch. The masks from the header are widened here by boss and base, because a boss is in no
 * unit mask and yet must be hit.
 */
#include "battle/field/layers.h"

#include "host/errors.h"

namespace layers {

int GetUnitLayer(bool isPlayer, UnitType unitType)
{
    switch (unitType) {
    case UnitType::Melee:
        return isPlayer ? PlayerMelee : EnemyMelee;
    case UnitType::Ranged:
        return isPlayer ? PlayerRanged : EnemyRanged;
    case UnitType::Decoy:
    case UnitType::Kamikaze:
        return GetSpecialLayer(isPlayer);
    case UnitType::Boss:
        return isPlayer ? PlayerBoss : EnemyBoss;
    }
    throw host::ArgumentOutOfRangeError("unitType");
}

void SetUp(host::Physics& physics)
{
    // The names stand in the order of the Layer enum, so a new layer goes into both at the same
    // place.
    physics.SetLayers({"Player_BaseInside", "Player_Base", "Player_Melee", "Player_Ranged", "Player_Projectile",
                       "Player_Special", "Player_Boss", "Enemy_BaseInside", "Enemy_Base", "Enemy_Melee", "Enemy_Ranged",
                       "Enemy_Projectile", "Enemy_Special", "Enemy_Boss", "Out_of_Bounds"});

    // Units walk through their own stronghold and past friends of another kind, but along the walls of both roads.
    const host::LayerMask walls = Mask({PlayerBaseInside, EnemyBaseInside});
    const host::LayerMask playerTargets = PlayerUnitMask | Mask({PlayerBoss, PlayerBase});
    const host::LayerMask enemyTargets = EnemyUnitMask | Mask({EnemyBoss, EnemyBase});
    // The unit's own layer is in its mask: player melee blocks player melee, but passes player
    // ranged.
    for (Layer unit : {PlayerMelee, PlayerRanged, PlayerSpecial, PlayerBoss})
        physics.LetTouch(unit, enemyTargets | walls | Mask({unit}));
    for (Layer unit : {EnemyMelee, EnemyRanged, EnemySpecial, EnemyBoss})
        physics.LetTouch(unit, playerTargets | walls | Mask({unit}));
    // Projectiles get no walls and nothing of their own side, so they fly past friends.
    physics.LetTouch(PlayerProjectile, enemyTargets | Mask({OutOfBounds}));
    physics.LetTouch(EnemyProjectile, playerTargets | Mask({OutOfBounds}));
}

} // namespace layers
