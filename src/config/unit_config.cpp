#include "config/unit_config.h"

#include "host/world/rig.h"

namespace {

UnitBoundingBox BoxOfPuppet(const std::string& picture)
{
    const host::Rect box = host::rig().Unit(host::NameInRig(picture)).box();
    return {box.center(), box.size()};
}

} // namespace

void UnitConfig::Describe(host::Fields& f)
{
    f("UnitName", UnitName)("UnitType", UnitType);
    f("ProjectilePrefab", ProjectilePrefab)("IsBallisticProjectile", IsBallisticProjectile);
    f("ProjectileIgnoreGravity", ProjectileIgnoreGravity)("ProjectileSpeed", ProjectileSpeed);
    f("IsProjectileRotating", IsProjectileRotating)("ProjectileRotationSpeed", ProjectileRotationSpeed);
    f("ExplodeOnHit", ExplodeOnHit)("ImpactExplosionRadius", ImpactExplosionRadius);
    f("ImpactExplosionDamageMulti", ImpactExplosionDamageMulti)("ImpactExplosionPrefab", ImpactExplosionPrefab);
    f("MoveSpeed", MoveSpeed)("Damage", Damage)("Hp", Hp)("AttackRange", AttackRange);
    f("AttackDuration", AttackDuration)("HasLoopedAttack", HasLoopedAttack);
    f("AttackSfx", AttackSfx)("ImpactSfx", ImpactSfx);
    f("UnitPrefab", UnitPrefab);
    if (f.isReading()) BoundingBox = BoxOfPuppet(UnitPrefab);
}
