/*
 * Lists the effects that a hit can cause, and describes explosions and projectiles, whose names
 * are checked against the rig.
 */
#include "config/effects.h"

#include "config/unit_config.h"
#include "host/world/rig.h"

std::span<const host::Variant<IEffect>> IEffect::Variants()
{
    using V = host::Variant<IEffect>;
    static constexpr V kVariants[] = {V::Of<ExplodeEffect>("ExplodeComponent"), V::Of<FreezeEffect>("FreezeComponent"),
                                      V::Of<BurnEffect>("BurnComponent")};
    // The array is static, so the span stays valid after the call.
    return kVariants;
}

void ExplodeEffect::Describe(host::Fields& f)
{
    f("ExplosionDamagePercent", value.ExplosionDamagePercent)("ExplosionRadius", value.ExplosionRadius);
    f("ExplosionPrefab", value.ExplosionPrefab)("OnExplodeEffects", value.OnExplodeEffects);
    if (!value.ExplosionPrefab.empty()) CheckRig(f, [&](const host::Rig& rig) { rig.Effect(value.ExplosionPrefab); });
}

void BallisticProjectileData::Describe(host::Fields& f)
{
    f("ProjectilePrefab", ProjectilePrefab)("ProjectileSpeed", ProjectileSpeed);
    f("ProjectileDamage", ProjectileDamage)("IgnoresGravity", IgnoresGravity)("ImpactSfx", ImpactSfx);
    f("IsRotating", IsRotating)("RotationSpeed", RotationSpeed)("OnHitEffects", OnHitEffects);
    // The name is looked up even when it is empty, unlike ExplosionPrefab above: an explosion may
    // go without a picture, a projectile gets no such exception.
    CheckRig(f, [&](const host::Rig& rig) { rig.Projectile(host::NameInRig(ProjectilePrefab)); });
}
