/*
 * Chooses whom each fighter attacks and notes whether that target is close enough to strike.
 * TargetSystem handles the two sides one after the other: it copies the opponents' positions and
 * radii into a shared list, then lets each unit keep, drop or replace its target. Wind-ups and
 * strikes under way are checked before the search, since they can hold a unit to its target.
 * BreakOffAttack offers the same cleanup to callers outside that pass.
 */
#include "battle/combat/targeting.h"

#include "app/geometry.h"
#include "battle/combat/combat.h"
#include "battle/field/map.h"
#include "ecs/bases.h"
#include "host/world/physics.h"

namespace {

// The required components let the search read positions and radii without checking for them first.
ecs::Matcher GetFighters(const ecs::Matcher& side)
{
    return ecs::AllOf(GameMatcher::AttackRadius(), GameMatcher::TargetingRadius(), GameMatcher::Rigidbody(),
                      GameMatcher::UnitRadius(), side)
        .NoneOf(GameMatcher::Dead(), GameMatcher::Ignore());
}

/// From the fighter's edge to the outline of the stronghold.
float DistanceToBase(const GameEntity& unit, const GameEntity& base)
{
    const host::Vec2 position = unit.rigidbody()->position();
    return host::Distance(position, FindClosesPointToPolyLine(position, base.polygon(), true)) - unit.unitRadius();
}

// The range flag speaks of the current target, so both go together.
void CleanupTarget(GameEntity& unit)
{
    unit.TryRemoveTarget();
    unit.isTargetInAttackRange(false);
}

// Leaves the target in place; BreakOffAttack clears that as well.
void CancelAttack(GameEntity& unit)
{
    unit.isCancelAttack(true);
    unit.isWindingUpAttack(false);
    unit.TryRemoveTimer();
}

/// Each fighter turns to the nearest opponent, or to the stronghold behind them when nobody is within reach. Once it
/// raises its weapon, it keeps its target.
struct TargetSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        UpdateUnits(players_, enemies_, true);
        UpdateUnits(enemies_, players_, false);
    }
    void UpdateUnits(ecs::Group<GameEntity>& units, ecs::Group<GameEntity>& opponents, bool isPlayer)
    {
        if (units.size() == 0) return;
        opponents_.clear();
        for (GameEntity& opponent : opponents)
            opponents_.push_back({&opponent, opponent.rigidbody()->position(), opponent.unitRadius()});
        // The flag asks for the other side's stronghold: players look for the enemy's, enemies for
        // the player's.
        GameEntity* base = TryGetBase(game, !isPlayer);
        for (GameEntity& unit : units) UpdateUnit(unit, base);
    }
    void UpdateUnit(GameEntity& unit, GameEntity* base) const
    {
        if (unit.isWindingUpAttack() && !unit.hasTimer()) unit.isWindingUpAttack(false); // it took too long

        const GameEntity* target = unit.targetOr(nullptr).get();
        if (target && target->isIgnore()) return CleanupTarget(unit);
        if (unit.isWindingUpAttack()) {
            if (unit.isAttackDisabled()) return CleanupTarget(unit);
            // The range flag dates from an earlier search, because a wind-up with a living target
            // returns below before it is renewed.
            if (!unit.isTargetInAttackRange()) return CancelAttack(unit);
            // A dead or vanished target doesn't end the wind-up: the search below may find a new
            // one for it.
            if (target && !target->isDead()) return;
        }
        if (unit.isExecuteAttack() && target) return;

        const Found found = FindClosest(unit, base);
        if (!found.entity) {
            if (unit.hasTarget()) CleanupTarget(unit);
            return;
        }
        if (found.entity != target) unit.ReplaceTarget(*found.entity);
        unit.isTargetInAttackRange(found.squareDistance < unit.attackRadius() * unit.attackRadius());
    }

    struct Found {
        GameEntity* entity = nullptr;
        float squareDistance = 0; ///< less the square of both radii
    };
    Found FindClosest(const GameEntity& unit, GameEntity* base) const
    {
        const host::Vec2 position = unit.rigidbody()->position();
        const float radius = unit.unitRadius(), reach = unit.attackRadius();
        // Starting from the targeting radius makes it the limit: an opponent exactly on it isn't
        // taken, and of two equally near the first stays.
        Found best{nullptr, unit.targetingRadius() * unit.targetingRadius()};
        for (const Opponent& opponent : opponents_) {
            const host::Vec2 way = opponent.position - position;
            // With centres 5 apart and radii of 1 each this is 25 - 4 = 21: an attack radius of 5
            // covers it, one of 4 doesn't. Overlapping units give a negative value.
            const float both = radius + opponent.radius, square = host::Dot(way, way) - both * both;
            if (square < best.squareDistance) best = {opponent.entity, square};
        }
        // An opponent within attack reach wins even over a nearer stronghold. Otherwise the
        // stronghold must be nearer than the best opponent, or within the targeting radius when
        // there is none.
        if (!base || (best.entity && best.squareDistance < reach * reach)) return best;
        const float distance = DistanceToBase(unit, *base);
        return distance * distance < best.squareDistance ? Found{base, distance * distance} : best;
    }

    /// What a search needs to know of an opponent, read once for all searches.
    struct Opponent {
        GameEntity* entity;
        host::Vec2 position;
        float radius;
    };
    std::vector<Opponent> opponents_;
    ecs::Group<GameEntity>& players_ = game.GetGroup(GetFighters(GameMatcher::Player()));
    ecs::Group<GameEntity>& enemies_ = game.GetGroup(GetFighters(GameMatcher::Enemy()));
};

} // namespace

void BreakOffAttack(GameEntity& unit)
{
    if (unit.isWindingUpAttack()) CancelAttack(unit);
    CleanupTarget(unit);
}

void AddTargetSystem(ecs::Feature& combat, Contexts& contexts) { combat.Add<TargetSystem>(contexts); }
