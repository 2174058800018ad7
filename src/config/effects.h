// Effects: what a hit or a skill can do to units, such as an explosion, a freeze or a burn.
#pragma once

#include "ecs/contexts.h"
#include "host/data/record.h"

/// One component. It begins when an entity gets a copy of it, together with its cause and its targets.
class IEffect {
public:
    virtual ~IEffect() = default;
    virtual ecs::ComponentId component() const = 0;
    virtual void AddTo(GameEntity& entity) const = 0;
    virtual std::shared_ptr<IEffect> Clone() const = 0;
    virtual void Describe(host::Fields& f) = 0;

    /// The effects that a hit can cause.
    static std::span<const host::Variant<IEffect>> Variants();
};

/// `Value` is what the component holds.
template <class Derived, ecs::ComponentId kComponent, class Value>
class EffectOf : public IEffect {
public:
    Value value{};

    ecs::ComponentId component() const final { return kComponent; }
    void AddTo(GameEntity& entity) const final { entity.Add<Value>(kComponent, value); }
    std::shared_ptr<IEffect> Clone() const final
    {
        return std::make_shared<Derived>(static_cast<const Derived&>(*this));
    }
};

struct ExplodeEffect final : EffectOf<ExplodeEffect, GameComponentsLookup::Explode, ExplodeComponent> {
    void Describe(host::Fields& f) override;
};

struct FreezeEffect final : EffectOf<FreezeEffect, GameComponentsLookup::Freeze, double> {
    void Describe(host::Fields& f) override { f("Duration", value); }
};

/// A burn, of fire or poison.
struct BurnEffect final : EffectOf<BurnEffect, GameComponentsLookup::Burn, BurnComponent> {
    void Describe(host::Fields& f) override
    {
        f("DamagePercent", value.DamagePercent)("Ticks", value.Ticks)("TickInterval", value.TickInterval);
        f("BurnType", value.BurnType);
    }
};

/// What flies when a shot is fired.
struct BallisticProjectileData {
    std::string ProjectilePrefab; ///< "world/projectiles/stone"
    float ProjectileSpeed = 0;
    double ProjectileDamage = 0;
    bool IgnoresGravity = false;
    ::ImpactSfx ImpactSfx = ::ImpactSfx::None;
    bool IsRotating = false;
    float RotationSpeed = 0; ///< degrees a second
    std::vector<std::shared_ptr<IEffect>> OnHitEffects;

    void Describe(host::Fields& f);
};
