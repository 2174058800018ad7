/*
 * Turns a skill's selector into a list of units, seen from the unit that owns the skill. The owner
 * itself and its current target are answered directly; the other kinds first narrow the field to
 * living units of one side and then choose by distance or by chance. An empty list means that
 * nothing suitable was found.
 */
#include "skills/unit/targets.h"

#include "config/unit_skills_config.h"
#include "host/random.h"
#include "host/world/physics.h"

namespace {

ecs::Group<GameEntity>& Selectable(GameContext& game, bool isPlayer)
{
    // A body is required because the distances below are measured between bodies.
    const ecs::Matcher side = isPlayer ? GameMatcher::Player() : GameMatcher::Enemy();
    return game.GetGroup(ecs::AllOf(GameMatcher::Unit(), side, GameMatcher::Rigidbody())
                             .NoneOf(GameMatcher::Dead(), GameMatcher::Destroyed()));
}

float SquareDistance(const GameEntity& a, const GameEntity& b)
{
    const host::Vec2 way = a.rigidbody()->position() - b.rigidbody()->position();
    return host::Dot(way, way);
}

std::vector<GameEntityRef> Around(const GameEntity& center, float range, ecs::Group<GameEntity>& units,
                                  const GameEntity& except)
{
    // Distances stay squared and are compared with the squared range, which spares the root: a
    // range of 3 admits up to 9. The bound itself is included.
    std::vector<GameEntityRef> found;
    for (GameEntity& unit : units)
        if (&unit != &except && SquareDistance(unit, center) <= range * range) found.emplace_back(unit);
    return found;
}

} // namespace

std::vector<GameEntityRef> FindTargets(const TargetSelector& selector, GameEntity& initiator)
{
    using enum TargetSelector::Kind;
    if (selector.Pick == Self) return {initiator};
    if (selector.Pick == PickCurrentTarget)
        return initiator.hasTarget() ? std::vector{initiator.target()} : std::vector<GameEntityRef>();

    // The comparison yields the side to search. A player's unit that picks allies gives true, and
    // so does an enemy that picks its foes: both search the player's units. The other two cases
    // search the enemies.
    ecs::Group<GameEntity>& units = Selectable(GameOf(initiator), initiator.isPlayer() == selector.PickAllies);
    if (units.isEmpty()) return {};
    if (selector.Pick == PickInRangeTarget) return Around(initiator, selector.Range, units, initiator);
    if (selector.Pick == PickAroundTarget) {
        const GameEntity* target = initiator.targetOr(nullptr).get();
        if (!target || !target->hasRigidbody()) return {};
        return Around(*target, selector.Range, units, initiator);
    }

    const std::vector<GameEntity*> all = units.entities();
    if (selector.Pick == PickRandomTarget) return {all[size_t(host::random().Range(0, units.size()))]};
    const auto distance = [&](const GameEntity* unit) { return SquareDistance(*unit, initiator); };
    return {selector.Pick == PickClosestTarget ? std::ranges::min(all, {}, distance)
                                               : std::ranges::max(all, {}, distance)};
}
