/*
 * Collects the damage dealt to an entity in `IncomingHitDamage` and later takes the sum off its
 * hit points in one step, which may mark it `Dead`. Area damage starts as an entity with
 * `isAoeHit`, made by a timer here or by other code; it strikes what its circle reaches through
 * `HitEntity` and is then destroyed. `HitSystem` turns the sums into lost hit points, and the
 * systems after it remove the fallen and count them. Healing takes a shorter way and changes the
 * hit points at once, without waiting for the hits of the frame.
 */
#include "battle/combat/hit_points.h"

#include "analytics/tracking_service.h"
#include "app/numbers.h"
#include "battle/combat/chances.h"
#include "battle/combat/damage_numbers.h"
#include "battle/combat/triggers.h"
#include "battle/field/map.h"
#include "battle/flow/battle.h"
#include "config/unit_config.h"
#include "ecs/bases.h"
#include "host/log.h"
#include "host/world/particles.h"
#include "host/world/physics.h"

namespace {

/// A unit under Vengeance strikes back at its attacker.
void RememberForVengeance(GameEntity& target, double damage, const GameEntity& source)
{
    if (!target.isVengeance() || !source.hasAttackingUnitRef()) return;
    // Gets an entity of its own for each hit, since the sum in `IncomingHitDamage` no longer tells
    // the attackers apart. The hit points noted are those from before the frame's damage, which
    // `HitSystem` subtracts later.
    CreateBattleSessionEntity(GameOf(target)).AddVengeanceHit(target, source.attackingUnitRef(), damage, target.hp());
}

} // namespace

void HitEntity(GameEntity& target, double damage, GameEntity* source)
{
    if (!target.isEnabled() || !target.hasHp() || target.isDestroyed() || target.isDead()) return;
    const GameContext& game = GameOf(target);
    if (target.isBase() && (game.isBattleWon() || game.isBattleLost())) return; // by shots that were still flying
    // Damage adds up, but the last source replaces those before it: 5 from one and 7 from another
    // leave 12 with the second as source.
    const double before = target.hasIncomingHitDamage() ? target.incomingHitDamage().Value : 0;
    target.ReplaceIncomingHitDamage(before + damage, source);
    // Here only area hits: the function below remembers blows, shots and burns. Nobody takes revenge for a skill.
    if (source && source->isAoeHit()) RememberForVengeance(target, damage, *source);
}

void HitEntity(GameEntity& target, GameEntity& source)
{
    if (!source.hasBaseDamage()) return;
    HitEntity(target, source.baseDamage(), &source);
    RememberForVengeance(target, source.baseDamage(), source);
}

bool HealEntity(GameEntity& target, double amount)
{
    // The number shows what was really gained: at 95 of 100 a heal of 10 gives 5. At the maximum,
    // or with an amount of zero, nothing changes and no number appears.
    const double healed = std::min(amount, target.maxHp() - target.hp());
    if (healed <= 0) return false;
    target.ReplaceHp(std::min(target.hp() + amount, target.maxHp()));
    CreateHealNumber(GameOf(target), FormatCombatEffect(healed, RoundUp), GetEffectPosition(target), target.isPlayer());
    return true;
}

std::string FormatHp(double hp) { return FormatNumber(hp, RoundUp); }

// ---- Area hits

std::vector<GameEntityRef> DoInstantExplosionDamage(GameContext& game, const AreaHit& hit, GameEntity* source)
{
    constexpr float kUnit = 0.5f; // a unit that only touches the circle is hit as well
    // The margin widens only the picture: a radius of 2 is drawn as 2.5. Who is struck depends on
    // the unit's own radius further down.
    if (!hit.Effect.empty()) host::PlayEffect(hit.Effect, hit.Position).Cover(hit.Radius + kUnit);

    std::vector<GameEntityRef> struck;
    const auto strike = [&](GameEntity& victim) {
        HitEntity(victim, hit.Damage, source);
        struck.emplace_back(victim);
    };
    const ecs::Matcher otherSide = hit.IsPlayer ? GameMatcher::Enemy() : GameMatcher::Player();
    // Measures to the rim of the unit, not to its middle. With a radius of 2, a unit of radius 0.4
    // is struck at a distance of 2.3, as 1.9 is less than 2, but not at 2.5.
    for (GameEntity& unit : game.GetGroup(ecs::AllOf(GameMatcher::Unit(), otherSide).NoneOf(GameMatcher::Dead())))
        if (hit.Radius > host::Distance(hit.Position, unit.rigidbody()->position()) - unit.unitRadius()) strike(unit);
    if (hit.CanHitBase)
        if (GameEntity* base = TryGetBase(game, !hit.IsPlayer); base && IsBaseHit(*base, hit.Radius, hit.Position))
            strike(*base);
    return struck;
}

void DoInstantExplosionDamage(GameEntity& area)
{
    // The area is passed as its own source, so `HitEntity` sees `isAoeHit` on it and can remember
    // its attacker for Vengeance.
    DoInstantExplosionDamage(GameOf(area),
                             {area.position(), area.attackRadius(), area.baseDamage(), area.isPlayer(),
                              area.canHitBase(), area.hasPrefabId() ? std::string_view(area.prefabId()) : ""},
                             &area);
}

bool IsBaseHit(const GameEntity& base, float hitRadius, host::Vec2 hitPosition)
{
    return std::ranges::any_of(base.polygon(), [&](host::Vec2 corner) {
        const host::Vec2 way = corner - hitPosition;
        // Squares are compared, so no root is needed: a corner 2 aside and 2 up gives 8, inside a
        // radius of 3 with its 9. A corner exactly on the circle does not count.
        return host::Dot(way, way) < hitRadius * hitRadius;
    });
}

namespace {

/// Puddles and storms strike again each time their timer has run out.
struct DotProxySystem final : GameReaction {
    // Reacts to a new proxy as well as to a timer that is gone: one made without a timer strikes
    // right away, one with a timer waits in `Accepts` until it has lost it.
    explicit DotProxySystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::Timer()), Added(GameMatcher::DotProxy()))
    {}
    bool Accepts(const GameEntity& proxy) const override { return !proxy.hasTimer() && proxy.isDotProxy(); }
    void Execute(GameEntities proxies) override
    {
        for (GameEntity* proxy : proxies) {
            host::log().Info("Trigger Dot");
            Strike(*proxy);
            // Without a loop count one strike is all; with one the proxy stays for the next round
            // of its timer.
            if (!proxy->hasLoopCount()) proxy->isDestroyed(true);
        }
    }
    void Strike(const GameEntity& proxy)
    {
        // The strike needs a separate entity because `AoeHitSystem` destroys what it has handled,
        // and the proxy may have to strike again.
        GameEntity& hit = CreateBattleSessionEntity(game);
        hit.AddAttackRadius(proxy.attackRadius());
        hit.AddBaseDamage(proxy.baseDamage());
        hit.AddPosition(proxy.position());
        hit.isPlayer(proxy.isPlayer());
        hit.isAoeHit(true);
        hit.canHitBase(proxy.canHitBase());
        if (proxy.hasAttackingUnitRef()) hit.AddAttackingUnitRef(proxy.attackingUnitRef());
        if (proxy.hasPrefabId()) hit.AddPrefabId(proxy.prefabId());
    }
};

struct AoeHitSystem final : GameReaction {
    explicit AoeHitSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::AoeHit())) {}
    bool Accepts(const GameEntity& hit) const override
    {
        // `DoInstantExplosionDamage` reads these three without asking, so an incomplete hit must
        // not get through.
        return hit.hasAttackRadius() && hit.hasPosition() && hit.hasBaseDamage();
    }
    void Execute(GameEntities hits) override
    {
        for (GameEntity* hit : hits) {
            DoInstantExplosionDamage(*hit);
            hit->isDestroyed(true);
        }
    }
};

// ---- Hits and deaths

struct HitSystem final : GameReaction {
    explicit HitSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::IncomingHitDamage())) {}
    bool Accepts(const GameEntity& target) const override { return target.hasHp() && !target.isDead(); }
    void Execute(GameEntities targets) override
    {
        // The processed hits of the last run stay readable until here. They have to go first,
        // because `Apply` adds the same component again to targets that are struck twice in a row.
        ClearProcessedHits();
        for (GameEntity* target : targets) Apply(*target);
    }
    void ClearProcessedHits()
    {
        for (GameEntity& target : processed_) target.RemoveProcessedHitDamage();
    }
    static void Apply(GameEntity& target)
    {
        const IncomingHitDamageComponent hit = target.incomingHitDamage();
        const double left = target.hp() - hit.Value;
        // Exactly 0 is death too. With 30 left and 45 dealt the target dies and its hit points
        // stop at 0, while the processed damage keeps the full 45. It is already marked dead when
        // the hit points change.
        if (left <= 0) Kill(target);
        target.ReplaceHp(std::max(left, 0.0));
        target.AddProcessedHitDamage(hit.Value, hit.HitSource);
        target.RemoveIncomingHitDamage();
    }
    static void Kill(GameEntity& target)
    {
        target.isTargetInAttackRange(false);
        target.isWindingUpAttack(false);
        target.TryRemoveTimer();
        target.TryRemoveTarget();
        target.isDead(true);
    }
    ecs::Group<GameEntity>& processed_ = game.GetGroup(GameMatcher::ProcessedHitDamage());
};

/// The dead leave the field in the frame in which they fall; a boss stays for its last clip.
struct DestroyDeadSystem final : GameReaction {
    explicit DestroyDeadSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& dead) const override { return !dead.isBase(); }
    void Execute(GameEntities dead) override
    {
        for (GameEntity* unit : dead) {
            if (unit->hasBossConfig())
                unit->isFrozen(false); // ice would keep it standing
            else
                unit->isDestroyed(true);
            // Bosses get this far too, so they have a death effect like other units. Its position
            // is copied to a new entity, which does not depend on the fallen one.
            if (!unit->isUnit() || !unit->hasRigidbody()) continue;
            GameEntity& effect = CreateBattleSessionEntity(game);
            effect.isDeathEffect(true);
            effect.AddPosition(unit->rigidbody()->position());
            effect.isEnemy(unit->isEnemy());
        }
    }
};

struct KillCountSystem final : GameReaction {
    explicit KillCountSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& dead) const override { return !dead.isBase(); }
    void Execute(GameEntities dead) override
    {
        if (!game.isBattleSession()) return;
        GameEntity& session = *game.battleSessionEntity();
        if (!session.hasKillCount()) session.AddKillCount(0);
        if (!session.hasDeathCount()) session.AddDeathCount(0);
        for (const GameEntity* unit : dead) {
            // Possession is asked before the side, so a possessed unit counts as a kill even when
            // it is on the player's side.
            if (unit->isEnemy() || unit->isPossessed())
                session.ReplaceKillCount(session.killCount() + 1);
            else if (unit->isPlayer())
                session.ReplaceDeathCount(session.deathCount() + 1);
            if (unit->hasUnitConfig()) Report(*unit);
        }
    }
    void Report(const GameEntity& unit)
    {
        contexts.service.trackingService()->TrackUnitDied(unit.unitConfig()->UnitName.Key, unit.isPlayer(),
                                                          GetBattlePlace(game), DungeonOfBattle(game));
    }
};

} // namespace

HpFeature::HpFeature(Contexts& contexts)
{
    // The order carries a hit through in one pass: a proxy makes an area hit, the area hit adds
    // incoming damage, and `HitSystem` applies it. Block and the first triggers must stand before
    // `HitSystem` to find the damage still pending; the removal and the count need the deaths it
    // causes.
    Add<DotProxySystem>(contexts);
    Add<AoeHitSystem>(contexts);
    Add<BlockFeature>(contexts);
    Add<TriggerSystemsBeforeHit>(contexts);
    Add<HitSystem>(contexts);
    Add<TriggerSystemsAfterHit>(contexts);
    Add<DestroyDeadSystem>(contexts);
    Add<KillCountSystem>(contexts);
}
