/*
 * Reads a unit's fields and, when reading, checks the names among them against the rig and the
 * drawings. The size of the unit is no field of the asset: it is taken from the puppet. CheckRig
 * turns a missing name into an error of the asset being read.
 */
#include "config/unit_config.h"

#include "host/draw/atlas.h"
#include "host/errors.h"
#include "host/world/rig.h"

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
    // Comes after the fields, since the check uses the prefab names and the unit type that they
    // fill in.
    CheckRig(f, [&](const host::Rig& rig) {
        const host::UnitRig& unit = rig.Unit(host::NameInRig(UnitPrefab));
        // The clip itself isn't used here; the lookup is the check.
        unit.GetClip("attack");
        if (host::FindPuppet(unit.id).empty())
            throw host::DataError("there is no drawing \"" + UnitPrefab + "\" in assets/art");
        const host::Rect box = unit.box();
        BoundingBox = {box.center(), box.size()};
        if (UnitType == ::UnitType::Ranged && IsBallisticProjectile) rig.Projectile(host::NameInRig(ProjectilePrefab));
        if (!ImpactExplosionPrefab.empty()) rig.Effect(ImpactExplosionPrefab);
    });
}

void CheckRig(const host::Fields& f, const std::function<void(const host::Rig& rig)>& find)
{
    // Without reading, the rig isn't touched and BoundingBox keeps what it had.
    if (!f.isReading()) return;
    try {
        find(host::rig());
    } catch (const host::DataError& missing) {
        // Other exceptions than DataError pass through.
        f.Fail(missing.what());
    }
}
