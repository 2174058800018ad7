/*
 * Runs the effects that follow a hit, each as an entity of its own. CreateCombatEffect creates it,
 * the effect adds its component, and the system that listens for this component takes over.
 * Freezes and burns keep a list of targets and use Timer as their clock, while marks on the units
 * tell the rest of the game who is frozen, burning or poisoned. Explosions are over at once, but
 * can start further effects on the units they struck.
 */
#include "battle/combat/combat_effects.h"

#include "battle/combat/combat.h"
#include "battle/combat/hit_points.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "ui/view.h"

// Missing targets and an empty list differ. Without targets an explosion bursts at its cause; with
// an empty list it has no place to burst, and a burn ends as soon as it starts.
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

/// Flames and bubbles around a unit; they outlive it for a moment.
class BurnEffectsView final : public GamePrismView {
    // The view follows the marks on the unit. Poison repeats at the interval stored in its
    // component, so the bubbles keep the pace of the damage, while fire has a fixed pace.
    void Setup() override
    {
        Listen<IBurningListener>([this] { fire_ = Start("fire", 2.2f, 0.12f); });
        Listen<IBurningRemovedListener>([this] { Stop(fire_); });
        Listen<IPoisonedListener>([this] { poison_ = Start("poison", 1.6f, entity().poisoned()); });
        Listen<IPoisonedRemovedListener>([this] { Stop(poison_); });
        Listen<IDeadListener, IAnyBattleWonListener, IAnyBattleLostListener>([this] { StopBoth(); });
    }
    void Cleanup() override { StopBoth(); }

    host::ObjectRef Start(std::string_view effect, float size, float interval)
    {
        const host::Rect box = object().get<host::Puppet>()->unit().box();
        // The middle of the figure's box across, but the height of the object itself, so the
        // effect rises from the ground.
        const host::Vec2 feet = object().worldPosition() + host::Vec2{box.center().x, 0};
        host::Particles& particles = host::PlayEffect(effect, feet, host::Side::Player, &object()).Repeat(interval);
        particles.size = size;
        particles.spread = box.size();
        return particles.object();
    }
    static void Stop(host::ObjectRef& effect)
    {
        // The field is emptied first, so a second call does nothing. That happens when a unit dies
        // and its mark is removed afterwards.
        if (host::Object* object = std::exchange(effect, {}).get()) {
            const host::Vec2 position = object->worldPosition();
            // Detached so that the last particles can fade after the unit is gone. The world
            // position is read before and set again after, which keeps them in place.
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

/// Starts the effects that waited for a blow that has landed.
struct OnHitEffectTriggerSystem final : GameReaction {
    explicit OnHitEffectTriggerSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Trigger())) {}
    bool Accepts(const GameEntity& waiting) const override { return waiting.hasOnHitEffectContainer(); }
    void Execute(GameEntities waiting) override
    {
        for (GameEntity* entity : waiting) {
            // The waiting entity is used up whether the shot has hit or missed.
            entity->isDestroyed(true);
            if (!entity->hasAttackingUnitRef() || !entity->attackingUnitRef()) continue; // a shot that missed
            CreateCombatEffect(game, *entity->onHitEffectContainer(), entity->attackingUnitRef()).isHitEffect(true);
        }
    }
};

// ---- Ice

struct HandleFreezeEntitySystem final : GameReaction {
    explicit HandleFreezeEntitySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Freeze())) {}
    bool Accepts(const GameEntity& freeze) const override { return freeze.hasTargets(); }
    void Execute(GameEntities freezes) override
    {
        for (GameEntity* freeze : freezes) {
            // The duration is divided by the battle speed once, at the start: 3 seconds at a speed
            // of 1.5 last 2.
            freeze->AddTimer(freeze->freeze() / GetBattleSpeed(game));
            for (const GameEntityRef& target : freeze->targets())
                if (IsAliveUnit(target)) target->isFrozen(true);
        }
    }
};

/// A unit stays frozen while another freeze lasts.
struct DestroyFreezeEntitySystem final : GameReaction {
    explicit DestroyFreezeEntitySystem(Contexts& all)
        : GameReaction(all, Lost(GameMatcher::Timer())),
          running_(game.GetGroup(ecs::AllOf(GameMatcher::Freeze(), GameMatcher::Targets(), GameMatcher::Timer())))
    {}
    bool Accepts(const GameEntity& freeze) const override { return freeze.hasFreeze() && freeze.hasTargets(); }
    void Execute(GameEntities freezes) override
    {
        // If one freeze ends after 2 seconds and another after 3, a unit in both thaws after 3.
        // The first finds it in the second's list and leaves it alone.
        for (GameEntity* freeze : freezes) {
            freeze->isDestroyed(true);
            for (const GameEntityRef& target : freeze->targets())
                if (IsAliveUnit(target) && !IsInAnotherFreeze(target)) target->isFrozen(false);
        }
    }
    // Searches the freezes that still have a timer. The one that has just ended has lost its timer
    // and so doesn't find itself; two that end together don't hold each other's units either.
    bool IsInAnotherFreeze(const GameEntityRef& target) const
    {
        for (const GameEntity& freeze : running_)
            if (std::ranges::find(freeze.targets(), target) != freeze.targets().end()) return true;
        return false;
    }
    ecs::Group<GameEntity>& running_;
};

// Reacts to freezing and thawing alike. The attack is broken off both times, so a thawed unit
// doesn't finish an old wind-up but looks for a target again.
struct FreezeEffectSystem final : GameReaction {
    explicit FreezeEffectSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Frozen())) {}
    bool Accepts(const GameEntity& unit) const override { return unit.isUnit(); }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units) {
            UpdateHold(*unit);
            BreakOffAttack(*unit);
        }
    }
};

// ---- Explosions

/// A shot explodes where it was aimed at, whatever it has hit on its way.
host::Vec2 GetExplodePosition(const GameEntity& entity)
{
    // From the most exact to the least: a body, then the aimed point of a shot, then a plain
    // position, and the origin if there is none.
    if (entity.hasRigidbody()) return entity.rigidbody()->position();
    if (entity.hasProjectileTargetPosition()) return entity.projectileTargetPosition();
    return entity.positionOr({});
}

struct ExplodeSystem final : GameReaction {
    explicit ExplodeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Explode())) {}
    bool Accepts(const GameEntity& effect) const override
    {
        // Damage and side are taken from the cause, so without it there is no explosion.
        return effect.hasAttackingUnitRef() && effect.attackingUnitRef();
    }
    void Execute(GameEntities effects) override
    {
        for (GameEntity* effect : effects) {
            effect->isDestroyed(true);
            const GameEntityRef cause = effect->attackingUnitRef();
            // A copy, because each explosion creates more entities while the loop is running.
            // Without targets the cause itself marks the place.
            const std::vector<GameEntityRef> places = effect->hasTargets() ? effect->targets() : std::vector{cause};
            for (const GameEntityRef& place : places)
                if (place) Explode(*effect, *cause.get(), GetExplodePosition(*place.get()));
        }
    }
    void Explode(GameEntity& effect, GameEntity& cause, host::Vec2 position)
    {
        const ExplodeComponent& explosion = effect.explode();
        // The percentage is a fraction: 0.5 with a base damage of 40 makes 20.
        const AreaHit hit{.Position = position,
                          .Radius = explosion.ExplosionRadius,
                          .Damage = explosion.ExplosionDamagePercent * cause.baseDamage(),
                          .IsPlayer = cause.isPlayer(),
                          .Effect = explosion.ExplosionPrefab};
        const std::vector<GameEntityRef> struck = DoInstantExplosionDamage(game, hit, &effect);
        // The units struck become the targets of the next effects, which is how an explosion sets
        // its victims on fire. If nobody was struck, the list is empty rather than missing.
        for (const auto& next : explosion.OnExplodeEffects) CreateCombatEffect(game, *next, cause, struck);
    }
};

// ---- Fire and poison

bool IsSuffering(const GameEntity& unit, BurnType type)
{
    // Fire is a plain flag, while poison is a component that carries its interval.
    return type == BurnType::Fire ? unit.isBurning() : unit.hasPoisoned();
}

/// Each unit suffers from one fire and one poison at a time; ice doesn't burn.
struct BurnStartSystem final : GameReaction {
    explicit BurnStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Burn())) {}
    bool Accepts(const GameEntity& burn) const override
    {
        return burn.hasTargets() && burn.hasAttackingUnitRef() && burn.attackingUnitRef() &&
               burn.attackingUnitRef()->hasBaseDamage();
    }
    void Execute(GameEntities burns) override
    {
        for (GameEntity* burn : burns) Start(*burn);
    }
    void Start(GameEntity& burn)
    {
        const BurnComponent& how = burn.burn();
        const double interval = double(how.TickInterval) / GetBattleSpeed(game);
        std::vector<GameEntityRef>& targets = burn.EditTargets();
        // The test also does the work: Afflict marks the unit and tells whether it stays in the
        // list. A unit that already suffers is left out, so it belongs to one burn of each type,
        // and that burn may clear the mark at its end. A unit listed twice is dropped the second
        // time.
        std::erase_if(targets, [&](const GameEntityRef& target) { return !Afflict(target, how.BurnType, interval); });
        if (targets.empty()) {
            burn.isDestroyed(true);
            return;
        }
        // Fixed at the start, so the ticks go on unchanged if the attacker dies. With 40 base
        // damage and 0.25 each tick deals 10.
        burn.ReplaceBaseDamage(burn.attackingUnitRef()->baseDamage() * how.DamagePercent);
        burn.AddCount(how.Ticks);
        // The first damage comes after one interval, not at once: four ticks of 0.5 seconds hurt
        // at 0.5, 1, 1.5 and 2. Timer runs down and is lost, while Cooldown keeps the length for
        // the next round.
        burn.AddTimer(interval);
        burn.AddCooldown(interval);
    }
    /// False when the unit is spared.
    static bool Afflict(const GameEntityRef& target, BurnType type, double interval)
    {
        if (!IsAliveUnit(target) || IsSuffering(*target.get(), type)) return false;
        if (type == BurnType::Poison) {
            target->AddPoisoned(float(interval));
            return true;
        }
        // Checked after poison, which therefore takes hold of frozen units too.
        if (target->isFrozen()) return false;
        target->isBurning(true);
        return true;
    }
};

struct BurnTickSystem final : GameReaction {
    explicit BurnTickSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& burn) const override
    {
        // Other entities lose timers as well; these components single out a burn that has been
        // started.
        return burn.hasBurn() && burn.hasCount() && burn.hasCooldown() && burn.hasTargets();
    }
    void Execute(GameEntities burns) override
    {
        // Once the battle is decided the timers are not renewed, so the burns stop hurting.
        if (game.isBattleWon() || game.isBattleLost()) return;
        for (GameEntity* burn : burns) Tick(*burn);
    }
    static void Tick(GameEntity& burn)
    {
        // Read before the count goes down. The last tick sets no new timer, but still hurts before
        // it clears the marks.
        const bool isLast = burn.count() == 1;
        burn.ReplaceCount(burn.count() - 1);
        if (!isLast) burn.AddTimer(burn.cooldown());

        const BurnType type = burn.burn().BurnType;
        std::vector<GameEntityRef>& targets = burn.EditTargets();
        // Leaves out units that have died or lost their mark since the last tick.
        std::erase_if(targets, [&](const GameEntityRef& target) {
            return !IsAliveUnit(target) || !IsSuffering(*target.get(), type);
        });
        for (const GameEntityRef& target : targets) {
            HitEntity(*target.get(), burn);
            if (isLast) End(*target.get(), type);
        }
        // Ends early when no target is left, even if ticks remain.
        if (isLast || targets.empty()) burn.isDestroyed(true);
    }
    static void End(GameEntity& unit, BurnType type)
    {
        if (type == BurnType::Fire)
            unit.isBurning(false);
        else
            unit.RemovePoisoned();
    }
};

} // namespace

// A waiting effect started by the first system is picked up by those below in the same pass, and
// so is fire spread by an explosion. New freezes get their timers before old ones are ended, so a
// unit caught by both stays frozen.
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
