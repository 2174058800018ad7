// The fight: units choose their targets, raise their weapons, and land their blows and shots.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct BallisticProjectileData;
struct UnitConfig;
namespace host {
struct PuppetClip;
}

/// Damage comes from an entity of its own, with the amount, the side and the unit that caused it.
GameEntity& CreateDamageSource(GameEntity& initiator, host::Vec2 position, double damage);
/// A blow that lands in this frame.
GameEntity& CreateInstantImpactEntity(GameEntity& initiator, GameEntity& target, host::Vec2 position, double damage);

/// From the unit's hand to the present place of the target.
GameEntity& ShootBallisticProjectile(GameEntity& initiator, const GameEntity& target,
                                     const BallisticProjectileData& data);
/// With the damage of the config; the unit's own may differ.
BallisticProjectileData GetBallisticProjectileData(const UnitConfig& config);
/// A line from the unit's hand that strikes the first opponent on it, with `damage` if there is any.
GameEntity& ShootBullet(GameEntity& initiator, host::Vec2 from, host::Vec2 to, std::optional<double> damage);

struct OnHitExplosionData {
    float ImpactExplosionRadius = 1;
    float ImpactExplosionDamageMulti = 1;
    std::string ImpactExplosionPrefab; ///< an effect, or none
};
/// The projectile explodes where it comes down without having hit anybody.
void AddOnHitExplosion(const GameEntity& unit, const OnHitExplosionData& data, double projectileDamage,
                       GameEntity& projectile);

// Degrees, counter-clockwise from the right, under which a shot leaves.
/// Along the flatter of the two arcs that end there. Too far away, along the one that reaches farthest.
float GetBallisticRotation(host::Vec2 start, host::Vec2 end, float speed);
float GetStraightRotation(host::Vec2 start, host::Vec2 end);

/// The unit lowers its weapon and forgets its target.
void BreakOffAttack(GameEntity& unit);

/// nullptr for a unit without a puppet.
const host::PuppetClip* GetAttackAnimationClip(const GameEntity& unit);

class CombatFeature final : public ecs::Feature {
public:
    explicit CombatFeature(Contexts& contexts);
};
