/*
 * Checks a boss once its fields are described: first the names of its puppet, clips and effects
 * against the rig, then the attacks and the sequence that refers to them.
 */
#include "config/boss_config.h"

#include "host/language/format.h"
#include "host/world/rig.h"

void BossConfig::Check(const host::Fields& f) const
{
    CheckRig(f, [&](const host::Rig& rig) {
        rig.Unit(host::NameInRig(UnitPrefab));
        for (const AttackContainer& attack : Attacks) {
            rig.GetClip(attack.OverrideController);
            if (!attack.ImpactExplosionPrefab.empty()) rig.Effect(attack.ImpactExplosionPrefab);
        }
    });
    for (const AttackContainer& attack : Attacks)
        if (attack.AttackType == BossAttackType::Spawn && !attack.UnitConfig) f.Fail("Spawn needs a UnitConfig");
    if (AttackSequence.empty()) f.Fail("AttackSequence is empty");
    // With three attacks, 0 to 2 pass while -1 and 3 fail.
    for (const int32_t index : AttackSequence)
        if (index < 0 || index >= std::ssize(Attacks))
            f.Fail(host::Format("AttackSequence: there is no attack {0}", index));
}
