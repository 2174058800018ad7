/*
 * Turns battle events into the Trigger flag on the skills that wait for them.
 * AddRespectiveFlagComponent marks a skill with what it waits for; each TriggerSystem then
 * collects one kind of event, finds the unit concerned and flags the matching skills in its group.
 * Skills for a unit's own events store that unit, while the "any" kinds carry only a flag. The two
 * features are tables of such systems, one for attacks, hits, spawns and intervals, the other for
 * deaths and kills.
 */
#include "battle/combat/triggers.h"

void AddRespectiveFlagComponent(GameEntity& skill, Trigger trigger, GameEntity& unit)
{
    switch (trigger) {
    case Trigger::Immediate:
        return skill.isTrigger(true);
    case Trigger::AttackLands:
        return skill.AddOnAttackLands(unit);
    case Trigger::Hit:
        return skill.AddOnHit(unit);
    case Trigger::Kill:
        return skill.AddOnKill(unit);
    case Trigger::Death:
        return skill.AddOnDeath(unit);
    case Trigger::AnySpawn:
        return skill.isOnAnySpawn(true);
    case Trigger::AnyAttackLands:
        return skill.isOnAnyAttackLands(true);
    case Trigger::AnyHit:
        return skill.isOnAnyHit(true);
    case Trigger::AnyKill:
        return skill.isOnAnyKill(true);
    case Trigger::AnyDeath:
        return skill.isOnAnyDeath(true);
    case Trigger::AttackStarts:
        return skill.AddOnAttackStarts(unit);
    case Trigger::AnyAttackStarts:
        return skill.isOnAnyAttackStarts(true);
    case Trigger::Interval:
        // The interval system's group asks for both flags, so a skill with only one of them would
        // be left out.
        skill.isEndless(true);
        skill.isOnInterval(true);
        return;
    }
}

namespace {

/// nullptr when no unit did it, or when that unit is gone.
GameEntity* TryGetUnitFromHitSource(const GameEntityRef& source)
{
    GameEntity* hit = source.get();
    if (!hit || hit->isUnit()) return hit;
    // A hit that is no unit itself leads to its attacker through a stored reference, which may be
    // empty by now.
    const bool carriesDamage = hit->hasImpact() || hit->isProjectile() || hit->isAoeHit();
    return carriesDamage ? hit->attackingUnitRefOr(nullptr).get() : nullptr;
}

// The hit still to come takes precedence over the one already processed. Without either there is
// no attacker, and Execute passes over the event.
GameEntity* TryGetLastUnitThatAttackedMe(const GameEntity& victim)
{
    if (victim.hasIncomingHitDamage()) return TryGetUnitFromHitSource(victim.incomingHitDamage().HitSource);
    return victim.hasProcessedHitDamage() ? TryGetUnitFromHitSource(victim.processedHitDamage().HitSource) : nullptr;
}

// Leaves out units that are marked dead while they still have hit points, or that have no such
// component.
bool HasFallen(const GameEntity& unit) { return unit.hasHp() && unit.hp() <= 0; }

/// Sets `Trigger` on the skills that wait for one kind of event.
struct TriggerSystem final : GameReaction {
    struct Event {
        ecs::Trigger Happens;
        ecs::Matcher Skills; ///< the skills that wait for the event
        /// The unit whose events a skill waits for; nullptr: any unit's.
        GameEntityRef (GameEntity::*UnitOf)() const = nullptr;
        bool ByAttacker = false; ///< the attacker's skills react, not the victim's
        bool (*Counts)(const GameEntity&) = nullptr;
    };
    TriggerSystem(Contexts& all, const Event& event)
        : GameReaction(all, event.Happens),
          event_(event),
          skills_(game.GetGroup(event.Skills))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.isEnabled() && (!event_.Counts || event_.Counts(entity));
    }
    void Execute(GameEntities entities) override
    {
        for (const GameEntity* entity : entities) {
            const GameEntity* unit = event_.ByAttacker ? TryGetLastUnitThatAttackedMe(*entity) : entity;
            if (!unit) continue;
            // None of the groups set up below matches on Trigger, so raising it doesn't change the
            // group during the loop.
            for (GameEntity& skill : skills_)
                if (!event_.UnitOf || (skill.*event_.UnitOf)() == *unit) skill.isTrigger(true);
        }
    }
    // A copy, since the features pass temporaries.
    const Event event_;
    ecs::Group<GameEntity>& skills_;
};

} // namespace

TriggerSystemsBeforeHit::TriggerSystemsBeforeHit(Contexts& contexts)
{
    using M = GameMatcher;
    const auto add = [&](const char* name, const TriggerSystem::Event& event) {
        AddNamed<TriggerSystem>(name, contexts, event);
    };
    const ecs::Trigger attack = ecs::Added(M::ExecuteAttack()), hit = ecs::Added(M::IncomingHitDamage());
    add("OnAttackStartsTriggerSystem", {attack, M::OnAttackStarts(), &GameEntity::onAttackStarts});
    add("OnAttackLandsTriggerSystem", {hit, M::OnAttackLands(), &GameEntity::onAttackLands, true});
    add("OnIncomingHitDamageTriggerSystem", {hit, M::OnHit(), &GameEntity::onHit});
    add("OnAnySpawnTriggerSystem", {ecs::Added(M::Unit()), M::OnAnySpawn()});
    add("OnAnyAttackStartsTriggerSystem", {attack, M::OnAnyAttackStarts()});
    // The same event as for any hit, but it needs a known attacker: a hit whose source is gone
    // sets off OnAnyHit and not this.
    add("OnAnyAttackLandsTriggerSystem",
        {hit, ecs::AllOf(M::OnAnyAttackLands()).NoneOf(M::Destroyed()), nullptr, true});
    add("OnAnyIncomingHitDamageTriggerSystem", {hit, M::OnAnyHit()});
    // The loss of a timer on any entity starts the search, but the group holds only interval
    // skills without one. Of two such skills, one with its timer still running, only the other is
    // triggered.
    add("OnIntervalTriggerSystem",
        {ecs::Lost(M::Timer()), ecs::AllOf(M::OnInterval(), M::Endless()).NoneOf(M::Timer())});
}

TriggerSystemsAfterHit::TriggerSystemsAfterHit(Contexts& contexts)
{
    using M = GameMatcher;
    const auto add = [&](const char* name, const TriggerSystem::Event& event) {
        AddNamed<TriggerSystem>(name, contexts, event);
    };
    const ecs::Trigger death = ecs::Added(M::Dead());
    add("OnDeathTriggerSystem", {death, M::OnDeath(), &GameEntity::onDeath, false, HasFallen});
    add("OnAnyDeathTriggerSystem", {death, M::OnAnyDeath(), nullptr, false, HasFallen});
    // Kills ask for an attacker instead of HasFallen: a unit at 0 hit points with no hit recorded
    // sets off death skills but no kill skills.
    add("OnKillTriggerSystem", {death, M::OnKill(), &GameEntity::onKill, true});
    add("OnAnyKillTriggerSystem", {death, M::OnAnyKill(), nullptr, true});
}
