/*
 * Carries an attack from the raised weapon to the damage on its target. Attacks don't touch hit
 * points themselves: they create damage sources, entities that hold the amount, place, side and
 * attacker. The chance systems may change a source that has an impact, and ImpactSystem then
 * passes it to HitEntity. The order in the constructor at the end lets an instant blow go through
 * all these steps in one pass.
 */
#include "battle/combat/combat.h"

#include "ages/balancing.h"
#include "ages/event_battle_balancing.h"
#include "app/game_mode.h"
#include "app/geometry.h"
#include "battle/combat/chances.h"
#include "battle/combat/hit_points.h"
#include "battle/combat/targeting.h"
#include "battle/flow/battle.h"
#include "battle/units/boss.h"
#include "config/effects.h"
#include "config/unit_config.h"
#include "ecs/bases.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "sound/audio.h"
#include "stats/stat_tree.h"

// Amount and side are copied, so the source keeps them if the initiator changes or dies before the
// hit. Without an Impact component it is still idle for the impact systems.
GameEntity& CreateDamageSource(GameEntity& initiator, host::Vec2 position, double damage)
{
    GameEntity& source = CreateBattleSessionEntity(GameOf(initiator));
    source.AddBaseDamage(damage);
    source.AddPosition(position);
    source.isPlayer(initiator.isPlayer());
    source.AddAttackingUnitRef(initiator);
    return source;
}

GameEntity& CreateInstantImpactEntity(GameEntity& initiator, GameEntity& target, host::Vec2 position, double damage)
{
    GameEntity& source = CreateDamageSource(initiator, position, damage);
    // This component wakes the critical strike, life steal and impact systems. They run later,
    // after the source has been completed here.
    source.AddImpact(target);
    source.isDestroyOnImpact(true);
    return source;
}

const host::PuppetClip* GetAttackAnimationClip(const GameEntity& unit)
{
    const auto* puppet = unit.hasGameObjectLink() ? unit.gameObjectLink()->get<host::Puppet>() : nullptr;
    return puppet ? &puppet->unit().GetClip("attack") : nullptr;
}

namespace {

/// Hits everybody around in this frame. `effect` is how it looks, or nothing.
GameEntity& CreateInstantExplosionEntity(GameEntity& initiator, host::Vec2 position, float radius, double damage,
                                         std::string_view effect)
{
    GameEntity& source = CreateDamageSource(initiator, position, damage);
    // There is no Impact here, because the victims are not known yet: the source carries a radius
    // instead of a target.
    source.AddAttackRadius(radius);
    if (!effect.empty()) source.AddPrefabId(std::string(effect));
    source.isAoeHit(true);
    return source;
}

/// A unit with a target within reach raises its weapon, as often as its cooldown allows.
struct WindUpAttackSystem final : GameReaction {
    // Two events can start an attack: the cooldown runs out while a target is near, or a target
    // comes near after the cooldown has run out. With just one of them, a unit would stop after
    // its first blow or never begin.
    explicit WindUpAttackSystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::Timer()), Added(GameMatcher::TargetInAttackRange()))
    {}
    bool Accepts(const GameEntity& unit) const override
    {
        // The event tells only that something changed, so the whole state is checked again. A unit
        // that is still winding up must not start a second time.
        return unit.hasTarget() && !unit.hasTimer() && !unit.isWindingUpAttack() && !unit.isAttackDisabled() &&
               unit.isTargetInAttackRange() && unit.hasBaseAttackCooldown();
    }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units) {
            unit->isWindingUpAttack(true);
            // The cooldown counts from the raising of the weapon, not from the blow. A cooldown of
            // 1.2 at a speed multiplier of 1.5 gives 0.8; a unit without a multiplier uses 1.
            unit->AddTimer(unit->baseAttackCooldown() / unit->attackSpeedMultiplierOr(1));
        }
    }
};

/// A blow lands or a shot leaves.
struct ExecuteAttackSystem final : GameReaction {
    explicit ExecuteAttackSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ExecuteAttack())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        // The target may have died or left during the wind-up; the blow is then dropped.
        return unit.isTargetInAttackRange() && unit.hasTarget() && unit.target();
    }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units) Attack(*unit, *unit->target().get());
    }

    void Attack(GameEntity& unit, GameEntity& target)
    {
        // Decoys never strike, and bosses have their own attack. Both leave before the unit config
        // is read and before the attack sound.
        if (unit.unitType() == UnitType::Decoy) return;
        if (unit.unitType() == UnitType::Boss) return ExecuteBossAttack(unit);

        const UnitConfig& config = *unit.unitConfig();
        AudioHelper::PlayAttackSfx(config.AttackSfx);
        switch (unit.unitType()) {
        case UnitType::Ranged:
            // A ballistic projectile takes its damage along and delivers it on arrival. The other
            // kind of shot hurts in this frame, whatever the distance.
            return config.IsBallisticProjectile ? Shoot(unit, target, config)
                                                : InstantRangedDamage(unit, target, config);
        case UnitType::Kamikaze:
            return KamizazeAttack(unit, target, config);
        default:
            return InstantMeleeDamage(unit, target, config);
        }
    }

    static void InstantMeleeDamage(GameEntity& unit, GameEntity& target, const UnitConfig& config)
    {
        double damage = unit.baseDamage();
        if (unit.hasRush()) { // boosts one attack
            // A rush of 0.5 turns 20 damage into 30. Strike receives the raised amount, so an
            // explosion on hit grows too. Removing the rush here limits it to this attack.
            damage *= 1 + unit.rush();
            unit.RemoveRush();
        }
        const host::Vec2 own = unit.rigidbody()->position(), goal = target.rigidbody()->position();
        // The impact is placed halfway between the two bodies: for x = 2 and x = 4 at x = 3.
        Strike(unit, target, config, (own + goal) / 2, damage);
        ShowBlow(unit, target, config);
    }
    static void InstantRangedDamage(GameEntity& unit, GameEntity& target, const UnitConfig& config)
    {
        Strike(unit, target, config, target.rigidbody()->position(), unit.baseDamage());
        // The empty damage keeps this bullet from hurting anybody. The impact above has already
        // taken care of the damage, and a second amount would count the shot twice.
        if (unit.hasAttackExecutePosition())
            ShootBullet(unit, unit.attackExecutePosition(), target.rigidbody()->position(), {}); // only to be seen
    }
    static void Strike(GameEntity& unit, GameEntity& target, const UnitConfig& config, host::Vec2 position,
                       double damage)
    {
        GameEntity& impact = CreateInstantImpactEntity(unit, target, position, damage);
        if (!config.ExplodeOnHit) return;
        // The explosion is a source of its own, tied to the impact. It is centred on the target's
        // body, even for a melee blow whose impact lies halfway. With 30 damage and a multiplier
        // of 0.5 it deals 15.
        impact.AddExplosionOnHit(CreateInstantExplosionEntity(
            unit, target.rigidbody()->position(), config.ImpactExplosionRadius,
            damage * double(config.ImpactExplosionDamageMulti), config.ImpactExplosionPrefab));
    }
    static void Shoot(GameEntity& unit, const GameEntity& target, const UnitConfig& config)
    {
        BallisticProjectileData shot = GetBallisticProjectileData(config);
        // Replaces the amount from the config, so that the shot follows the unit's present damage.
        shot.ProjectileDamage = unit.baseDamage();
        ShootBallisticProjectile(unit, target, shot);
    }
    /// The unit hits itself with all the hit points that it has left.
    static void KamizazeAttack(GameEntity& unit, GameEntity& target, const UnitConfig& config)
    {
        // Both blows are only recorded here and land in ImpactSystem. The unit can therefore still
        // strike its target after the blow against itself has been created.
        CreateInstantImpactEntity(unit, unit, unit.rigidbody()->position(), unit.hp());
        InstantMeleeDamage(unit, target, config);
    }

    static void ShowBlow(const GameEntity& unit, const GameEntity& target, const UnitConfig& config)
    {
        constexpr float kChestHeight = 0.95f, kDepth = 0.8f; // of the body's radius: its figure is slimmer
        constexpr float kDoorpost = 0.65f; // before the outline of a stronghold, which lies in its open gate
        const host::Vec2 own = unit.rigidbody()->position();
        // A stronghold is wide, so the nearest point of its outline stands for it; for a unit it
        // is the centre of the body.
        const host::Vec2 goal =
            target.isBase() ? FindClosesPointToPolyLine(own, target.polygon(), true) : target.rigidbody()->position();
        const float before = target.isBase() ? kDoorpost : target.unitRadius() * kDepth;
        // Steps back from the goal towards the attacker. With the attacker at x = 0 and a target
        // of radius 0.5 at x = 3, the step is 0.4 and the effect appears at x = 2.6, raised to
        // chest height.
        const host::Vec2 front = goal + host::Normalized(own - goal) * before;
        host::PlayEffect(GetEffect(target, config.AttackSfx), front + host::Vec2{0, kChestHeight});
    }
    static std::string_view GetEffect(const GameEntity& target, AttackSfx blow)
    {
        if (target.isBase()) return target.isEnemy() ? "base_hit" : "thud";
        switch (blow) {
        case AttackSfx::SwordSmall:
        case AttackSfx::SwordBig:
        case AttackSfx::LaserSword:
            return "slash";
        case AttackSfx::Knife:
            return "prick";
        default:
            return "hit";
        }
    }
};

/// Gives the damage of blows and shots to their targets. Hits on the enemy's stronghold are worth coins.
struct ImpactSystem final : GameReaction {
    explicit ImpactSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Impact())) {}
    bool Accepts(const GameEntity& source) const override { return source.hasBaseDamage() && source.hasPosition(); }
    void Execute(GameEntities sources) override
    {
        // Sources of both sides arrive in one list, so it is walked twice to put the player's hits
        // before the enemy's.
        for (const bool isPlayer : {true, false}) // the player strikes first
            for (GameEntity* source : sources)
                if (source->isPlayer() == isPlayer) Land(*source);
    }
    void Land(GameEntity& source)
    {
        // Marked before the target is checked, so that a blow whose target is gone disappears as
        // well.
        if (source.isDestroyOnImpact()) source.isDestroyed(true);
        GameEntity* target = source.impact().get();
        if (!target) return;
        // Must come before HitEntity: the reward is capped by the hit points that the stronghold
        // has before this hit.
        if (target->isBase() && target->isEnemy()) HitReward(source.baseDamage(), source.position(), *target);
        HitEntity(*target, source);
        // Handed on to the victim, where the damage number reads it. An ordinary hit leaves an
        // earlier mark in place.
        if (source.isCriticalHit()) target->isCriticalHit(true);
    }
    void HitReward(double damage, host::Vec2 position, const GameEntity& base)
    {
        GameEntity& reward = CreateBattleSessionEntity(game);
        reward.AddRewardType(RewardType::BattleCurrencyCached);
        reward.AddCurrencyType(CurrencyType::Coins);
        // Damage beyond the remaining hit points earns nothing: a blow of 50 against the last 20
        // is paid as 20.
        reward.AddRewardAmount(GetCoinsPerBaseHit(std::min(damage, base.hp())) *
                               GetTotalMultiplier(game, {StatType::GoldGainedMultiplier}));
        reward.AddPosition(position);
        reward.isClaim(true);
        reward.isDestroyed(true); // once it is paid, in this frame: a long attack on a stronghold brings thousands
    }
    double GetCoinsPerBaseHit(double damage)
    {
        const int32_t age = game.currentBattle();
        // Event stories have their own balancing, which needs no time line.
        if (IsGameMode(game, GameMode::EventStory)) return EventBattleBalancing::GetCoinsPerBaseHit(game, damage, age);
        return Balancing::GetCoinsPerBaseHit(game, damage, age, game.currentTimeLine());
    }
};

} // namespace

// Each step feeds the next: targets before wind-ups, attacks before the rolls, and the rolls
// before ImpactSystem. With the chance systems after ImpactSystem, a critical strike would change
// an amount that had already been dealt.
CombatFeature::CombatFeature(Contexts& contexts)
{
    AddTargetSystem(*this, contexts);
    AddBossAttackSystem(*this, contexts);
    Add<WindUpAttackSystem>(contexts);
    Add<ExecuteAttackSystem>(contexts);
    AddImpactChanceSystems(*this, contexts);
    Add<ImpactSystem>(contexts);
}
