// Boss configuration: the attacks that each boss makes in turn.
#pragma once

#include "config/unit_config.h"
#include "host/sound/audio.h"

struct AttackContainer {
    std::string OverrideController; ///< the clip of this attack
    float RestTime = 0;             ///< seconds after it
    bool ScreenShake = false;
    BossAttackType AttackType = BossAttackType::AoeHit;
    float DamageMulti = 1;
    float ImpactRadius = 1; ///< of the area, or how far away minions appear
    float IntervalTime = 3; ///< between the ticks of a lasting area
    int32_t Count = 1;      ///< of minions, or the `LoopCount` of a lasting area (app/timers.h)
    bool CanHitBase = false;
    std::string ImpactExplosionPrefab;              ///< an effect, or none
    std::shared_ptr<const ::UnitConfig> UnitConfig; ///< the minion
    std::vector<host::AudioClip> AttackSfx;         ///< one is picked at random
    float AttackSfxVolume = 1;

    void Describe(auto& f)
    {
        f("OverrideController", OverrideController)("RestTime", RestTime)("ScreenShake", ScreenShake);
        f("AttackType", AttackType)("DamageMulti", DamageMulti)("ImpactRadius", ImpactRadius);
        f("IntervalTime", IntervalTime)("Count", Count)("CanHitBase", CanHitBase);
        f("ImpactExplosionPrefab", ImpactExplosionPrefab).OrNull("UnitConfig", UnitConfig);
        f("AttackSfx", AttackSfx)("AttackSfxVolume", AttackSfxVolume);
    }
};

struct BossConfig {
    std::string BossName;                ///< see the texts "BossName…" of the dungeons
    std::vector<int32_t> AttackSequence; ///< indices into Attacks, repeated for ever
    std::vector<AttackContainer> Attacks;
    float Damage = 2;
    float Hp = 10;
    float AttackRange = 1;
    std::string UnitPrefab;  ///< its puppet: "world/units/boss"
    host::Vec2 EffectOffset; ///< where numbers and effects appear
    UnitBoundingBox BoundingBox;

    void Describe(auto& f)
    {
        f("BossName", BossName)("AttackSequence", AttackSequence)("Attacks", Attacks);
        f("Damage", Damage)("Hp", Hp)("AttackRange", AttackRange);
        f("UnitPrefab", UnitPrefab)("EffectOffset", EffectOffset)("BoundingBox", BoundingBox);
        Check(f);
    }

private:
    void Check(const host::Fields& f) const;
};
