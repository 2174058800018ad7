// TargetSelector: finds the targets of a unit skill.

#include "config/unit_skills_config.h"
#include "host/random.h"
#include "host/world/physics.h"

namespace {

// The living units of one side. A Rigidbody is required because SquareDistance reads the position
// from it.
ecs::Group<GameEntity>& Selectable(GameContext& game, bool isPlayer)
{
    const ecs::Matcher side = isPlayer ? GameMatcher::Player() : GameMatcher::Enemy();
    return game.GetGroup(ecs::AllOf(GameMatcher::Unit(), side, GameMatcher::Rigidbody())
                             .NoneOf(GameMatcher::Dead(), GameMatcher::Destroyed()));
}

// Stays squared to spare the root, so callers compare it with a squared range. Both entities need
// a Rigidbody.
float SquareDistance(const GameEntity& a, const GameEntity& b)
{
    const host::Vec2 way = a.rigidbody()->position() - b.rigidbody()->position();
    return host::Dot(way, way);
}

// The edge belongs to the range: with a range of 3, a unit at a squared distance of 9 is still
// found. `except` is left out by identity, not by position.
std::vector<GameEntityRef> Around(const GameEntity& center, float range, ecs::Group<GameEntity>& units,
                                  const GameEntity& except)
{
    std::vector<GameEntityRef> found;
    for (GameEntity& unit : units)
        if (&unit != &except && SquareDistance(unit, center) <= range * range) found.emplace_back(unit);
    return found;
}

} // namespace

std::vector<GameEntityRef> TargetSelector::FindTargets(GameContext& game, GameEntity& initiator) const
{
    if (Pick == Kind::Self) return {initiator};
    if (Pick == Kind::PickCurrentTarget)
        return initiator.hasTarget() ? std::vector{initiator.target()} : std::vector<GameEntityRef>();

    // Equal flags select the player's side: a player's unit that picks allies (true, true) gets
    // player units, and so does an enemy that picks opponents (false, false).
    ecs::Group<GameEntity>& units = Selectable(game, initiator.isPlayer() == PickAllies);
    // From here on there is at least one unit, which the random pick and min and max below need.
    if (units.isEmpty()) return {};
    if (Pick == Kind::PickInRangeTarget) return Around(initiator, Range, units, initiator);
    if (Pick == Kind::PickAroundTarget) {
        const GameEntity* target = initiator.targetOr(nullptr).get();
        if (!target || !target->hasRigidbody()) return {};
        // Only the initiator is left out. The target lies at distance 0 from itself, so it is
        // found too as long as it is in the group.
        return Around(*target, Range, units, initiator);
    }

    const std::vector<GameEntity*> all = units.entities();
    if (Pick == Kind::PickRandomTarget) return {all[size_t(host::random().Range(0, units.size()))]};
    const auto distance = [&](const GameEntity* unit) { return SquareDistance(*unit, initiator); };
    return {Pick == Kind::PickClosestTarget ? std::ranges::min(all, {}, distance)
                                            : std::ranges::max(all, {}, distance)};
}
