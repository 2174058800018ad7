#include "battle/combat/combat_effects.h"

#include "battle/combat/hit_points.h"
#include "battle/flow/battle.h"
#include "battle/units/boss_config.h"
#include "battle/units/units.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "progression/stats/stat_tree.h"
#include "ui/view.h"

GameEntity& CreateCombatEffect(GameContext& game, const IEffect& effect, GameEntityRef cause,
                               std::optional<std::vector<GameEntityRef>> targets)
{
    GameEntity& begun = CreateBattleSessionEntity(game);
    effect.AddTo(begun);
    begun.AddAttackingUnitRef(cause);
    if (targets) begun.AddTargets(std::move(*targets));
    return begun;
}

namespace {

double battleSpeed(const GameContext& game) { return GetTotalMultiplier(game, {StatType::BattleSpeed}); }

/// Flames and bubbles around a unit; they outlive it for a moment.
class BurnEffectsView final : public GamePrismView,
                              IBurningListener,
                              IBurningRemovedListener,
                              IPoisonedListener,
                              IPoisonedRemovedListener,
                              IDeadListener,
                              IAnyBattleWonListener,
                              IAnyBattleLostListener {
    void Setup() override
    {
        Listen<IBurningListener>(*this);
        Listen<IBurningRemovedListener>(*this);
        Listen<IPoisonedListener>(*this);
        Listen<IPoisonedRemovedListener>(*this);
        Listen<IDeadListener>(*this);
        Listen<IAnyBattleWonListener>(*this);
        Listen<IAnyBattleLostListener>(*this);
    }
    void Cleanup() override { StopBoth(); }

    void OnBurning(GameEntity&) override { fire_ = Start("fire", 0.12f); }
    void OnBurningRemoved(GameEntity&) override { Stop(fire_); }
    void OnPoisoned(GameEntity&, float tickInterval) override { poison_ = Start("poison", tickInterval); }
    void OnPoisonedRemoved(GameEntity&) override { Stop(poison_); }
    void OnDead(GameEntity&) override { StopBoth(); }
    void OnAnyBattleWon(GameEntity&) override { StopBoth(); }
    void OnAnyBattleLost(GameEntity&) override { StopBoth(); }

    host::ObjectRef Start(std::string_view effect, float interval)
    {
        const UnitBoundingBox& box =
            entity().hasBossConfig() ? entity().bossConfig()->BoundingBox : entity().unitConfig()->BoundingBox;
        const host::Vec2 feet{box.Center.x, box.Center.y - box.Size.y / 2};
        host::Particles& particles =
            host::PlayEffect(effect, object().worldPosition() + feet, host::Side::Player, &object());
        particles.spread = box.Size;
        particles.interval = interval;
        particles.Play();
        return particles.object();
    }
    static void Stop(host::ObjectRef& effect)
    {
        if (host::Object* object = std::exchange(effect, {}).get()) {
            const host::Vec2 position = object->worldPosition();
            object->SetParent(nullptr);
            object->SetWorldPosition(position);
            object->get<host::Particles>()->Stop();
        }
    }
    void StopBoth()
    {
        Stop(fire_);
        Stop(poison_);
    }
    host::ObjectRef fire_, poison_;
};

HOST_BEHAVIOUR(BurnEffectsView);

/// The blow has landed for which the effect waited.
class OnHitEffectTriggerSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit OnHitEffectTriggerSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Trigger())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& waiting) const override { return waiting.hasOnHitEffectContainer(); }
    void Execute(std::span<GameEntity* const> waiting) override
    {
        for (GameEntity* entity : waiting) {
            entity->isDestroyed(true);
            if (!entity->hasAttackingUnitRef()) continue;
            CreateCombatEffect(game_, *entity->onHitEffectContainer(), entity->attackingUnitRef()).isHitEffect(true);
        }
    }
    GameContext& game_;
};

// ---- Ice

class HandleFreezeEntitySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit HandleFreezeEntitySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Freeze())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& freeze) const override { return freeze.hasFreeze() && freeze.hasTargets(); }
    void Execute(std::span<GameEntity* const> freezes) override
    {
        for (GameEntity* freeze : freezes) {
            freeze->AddTimer(freeze->freeze() / battleSpeed(game_));
            for (const GameEntityRef& target : freeze->targets())
                if (IsAliveUnit(target)) target->isFrozen(true);
        }
    }
    const GameContext& game_;
};

/// Nobody thaws while another freeze holds him.
class DestroyFreezeEntitySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DestroyFreezeEntitySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          running_(
              contexts.game.GetGroup(ecs::AllOf(GameMatcher::Freeze(), GameMatcher::Targets(), GameMatcher::Timer())))
    {}

private:
    bool Filter(const GameEntity& freeze) const override
    {
        return freeze.hasFreeze() && freeze.hasTargets() && !freeze.hasTimer();
    }
    void Execute(std::span<GameEntity* const> freezes) override
    {
        for (GameEntity* freeze : freezes) {
            freeze->isDestroyed(true);
            for (const GameEntityRef& target : freeze->targets())
                if (IsAliveUnit(target) && !isHeld(target)) target->isFrozen(false);
        }
    }
    bool isHeld(const GameEntityRef& target) const
    {
        for (const GameEntity& freeze : running_)
            if (std::ranges::find(freeze.targets(), target) != freeze.targets().end()) return true;
        return false;
    }
    ecs::Group<GameEntity>& running_;
};

class FreezeEffectSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FreezeEffectSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Frozen()))
    {}

private:
    bool Filter(const GameEntity& unit) const override { return unit.isUnit(); }
    void Execute(std::span<GameEntity* const> units) override
    {
        for (GameEntity* unit : units) {
            unit->isMovementDisabled(unit->isFrozen());
            unit->isAttackDisabled(unit->isFrozen());
            if (unit->isWindingUpAttack()) {
                unit->isCancelAttack(true);
                unit->isWindingUpAttack(false);
                if (unit->hasTimer()) unit->RemoveTimer();
            }
            if (unit->hasTarget()) unit->RemoveTarget();
            unit->isTargetInAttackRange(false);
        }
    }
};

// ---- Explosions

/// A shot explodes where it was aimed at, whomever it met on its way.
host::Vec2 GetExplodePosition(const GameEntity& entity)
{
    if (entity.hasRigidbody()) return entity.rigidbody()->position();
    if (entity.hasProjectileTargetPosition()) return entity.projectileTargetPosition();
    return entity.hasPosition() ? entity.position() : host::Vec2{};
}

class ExplodeSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ExplodeSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Explode())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& effect) const override
    {
        return effect.hasExplode() && effect.hasAttackingUnitRef() && effect.attackingUnitRef();
    }
    void Execute(std::span<GameEntity* const> effects) override
    {
        for (GameEntity* effect : effects) {
            effect->isDestroyed(true);
            const GameEntityRef cause = effect->attackingUnitRef();
            const std::vector<GameEntityRef> places = effect->hasTargets() ? effect->targets() : std::vector{cause};
            for (const GameEntityRef& place : places)
                if (place) Explode(*effect, *cause.get(), GetExplodePosition(*place.get()));
        }
    }
    void Explode(GameEntity& effect, GameEntity& cause, host::Vec2 position)
    {
        const ExplodeComponent& explosion = effect.explode();
        const AreaHit hit{.Position = position,
                          .Radius = explosion.ExplosionRadius,
                          .Damage = explosion.ExplosionDamagePercent * cause.baseDamage(),
                          .IsPlayer = cause.isPlayer(),
                          .Effect = explosion.ExplosionPrefab};
        const std::vector<GameEntityRef> struck = DoInstantExplosionDamage(game_, hit, &effect);
        for (const auto& next : explosion.OnExplodeEffects) CreateCombatEffect(game_, *next, cause, struck);
    }
    GameContext& game_;
};

// ---- Fire and poison

bool isSuffering(const GameEntity& unit, BurnType type)
{
    return type == BurnType::Fire ? unit.isBurning() : unit.hasPoisoned();
}

/// Each unit suffers from one fire and one poison at a time; ice doesn't burn.
class BurnStartSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BurnStartSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Burn())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& burn) const override
    {
        return burn.hasBurn() && burn.hasTargets() && burn.hasAttackingUnitRef() && burn.attackingUnitRef() &&
               burn.attackingUnitRef()->hasBaseDamage();
    }
    void Execute(std::span<GameEntity* const> burns) override
    {
        for (GameEntity* burn : burns) Start(*burn);
    }
    void Start(GameEntity& burn)
    {
        const BurnComponent& how = burn.burn();
        const double interval = double(how.TickInterval) / battleSpeed(game_);
        std::vector<GameEntityRef>& targets = burn.EditTargets();
        std::erase_if(targets, [&](const GameEntityRef& target) { return !Catches(target, how.BurnType, interval); });
        if (targets.empty()) {
            burn.isDestroyed(true);
            return;
        }
        burn.ReplaceBaseDamage(burn.attackingUnitRef()->baseDamage() * how.DamagePercent);
        burn.AddCount(how.Ticks);
        burn.AddTimer(interval);
        burn.AddCooldown(interval);
    }
    static bool Catches(const GameEntityRef& target, BurnType type, double interval)
    {
        if (!IsAliveUnit(target) || isSuffering(*target.get(), type)) return false;
        if (type == BurnType::Poison) {
            target->AddPoisoned(float(interval));
            return true;
        }
        if (target->isFrozen()) return false;
        target->isBurning(true);
        return true;
    }
    const GameContext& game_;
};

class BurnTickSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BurnTickSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& burn) const override
    {
        return burn.hasBurn() && burn.hasCount() && burn.hasCooldown() && burn.hasTargets() && !burn.hasTimer();
    }
    void Execute(std::span<GameEntity* const> burns) override
    {
        if (game_.isBattleWon() || game_.isBattleLost()) return;
        for (GameEntity* burn : burns) Tick(*burn);
    }
    static void Tick(GameEntity& burn)
    {
        const bool isLast = burn.count() == 1;
        burn.ReplaceCount(burn.count() - 1);
        if (!isLast) burn.AddTimer(burn.cooldown());

        const BurnType type = burn.burn().BurnType;
        std::vector<GameEntityRef>& targets = burn.EditTargets();
        std::erase_if(targets, [&](const GameEntityRef& target) {
            return !IsAliveUnit(target) || !isSuffering(*target.get(), type);
        });
        for (const GameEntityRef& target : targets) {
            HitEntity(*target.get(), burn);
            if (isLast) End(*target.get(), type);
        }
        if (isLast || targets.empty()) burn.isDestroyed(true);
    }
    static void End(GameEntity& unit, BurnType type)
    {
        if (type == BurnType::Fire)
            unit.isBurning(false);
        else
            unit.RemovePoisoned();
    }
    const GameContext& game_;
};

} // namespace

CombatEffectsFeature::CombatEffectsFeature(Contexts& contexts)
{
    Add<OnHitEffectTriggerSystem>(contexts);
    Add<HandleFreezeEntitySystem>(contexts);
    Add<DestroyFreezeEntitySystem>(contexts);
    Add<FreezeEffectSystem>(contexts);
    Add<ExplodeSystem>(contexts);
    Add<BurnStartSystem>(contexts);
    Add<BurnTickSystem>(contexts);
}
