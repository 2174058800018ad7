// Unit configuration: what kind of fighter a unit is.
#pragma once

#include "app/text_key.h"
#include "ecs/enums.h"
#include "host/data/record.h"

#include <functional>

namespace host {
class Rig;
}

/// The standing figure, from its feet, in world units.
struct UnitBoundingBox {
    host::Vec2 Center;
    host::Vec2 Size;

    float diameter() const { return std::max(Size.x, Size.y); }
    void Describe(auto& f) { f("Center", Center)("Size", Size); }
};

struct UnitConfig {
    TextKey UnitName;
    ::UnitType UnitType = ::UnitType::Melee;

    std::string ProjectilePrefab; ///< "world/projectiles/stone"; needed only when it is ballistic
    bool IsBallisticProjectile = true;
    bool ProjectileIgnoreGravity = false;
    float ProjectileSpeed = 10;
    bool IsProjectileRotating = false;
    float ProjectileRotationSpeed = 90;

    bool ExplodeOnHit = false;
    float ImpactExplosionRadius = 1;
    float ImpactExplosionDamageMulti = 0.1f;
    std::string ImpactExplosionPrefab; ///< an effect

    float MoveSpeed = 1;
    float Damage = 1;
    float Hp = 10;
    float AttackRange = 1;
    float AttackDuration = 0.5f; ///< the attack's clip is played at this pace
    bool HasLoopedAttack = false;
    ::AttackSfx AttackSfx = ::AttackSfx::Punch;
    ::ImpactSfx ImpactSfx = ::ImpactSfx::None;

    std::string UnitPrefab;      ///< its puppet: "world/units/clay-0"
    UnitBoundingBox BoundingBox; ///< that of the puppet

    void Describe(host::Fields& f);
};

/// When `f` reads an asset, calls `find` with the rig. A name that is missing there is an error of that asset.
void CheckRig(const host::Fields& f, const std::function<void(const host::Rig& rig)>& find);
