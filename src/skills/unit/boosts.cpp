// Boost effects: unit skills that make units stronger or weaker.

#include "battle/combat/hit_points.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "config/unit_skills_config.h"
#include "skills/buffed_view.h"
#include "skills/ornaments.h"
#include "skills/unit/effects.h"

namespace {

constexpr int32_t kStacksToFullSize = 3; // a unit is weakened no more often, and the text says so

/// This isn't a hit: no unit dies of it.
void AddStrength(GameEntity& unit, double damage, double hp)
{
    unit.ReplaceBaseDamage(unit.baseDamage() + damage);
    unit.ReplaceHp(unit.hp() + hp);
    unit.ReplaceMaxHp(unit.maxHp() + hp);
}

// One stack gives a third and two give two thirds. From three on the result stays 1, so Buff may
// go on counting while the unit stops growing.
float PartOfFullSize(int32_t stacks) { return std::min(float(stacks) / kStacksToFullSize, 1.f); }

/// The entity that counts how often the owner was strengthened (`Count`). Each time adds the same `Hp` and
/// `BaseDamage`: a share of what the owner had before the first time.
GameEntity& BuffStacksOf(GameContext& game, GameEntity& owner, BuffUnitSkillComponent buff)
{
    for (GameEntity& stacks : game.GetGroup(ecs::AllOf(GameMatcher::BuffUnitSkill(), GameMatcher::Count())))
        if (stacks.attackingUnitRef() == owner) return stacks;
    GameEntity& stacks = CreateBattleSessionEntity(game);
    // The Buff effect system reacts to this component as well, but passes this entity over because
    // it isn't marked as a `UnitSkill`. The component also lets the stacks be found and destroyed
    // when the owner dies.
    stacks.AddBuffUnitSkill(buff.HpIncrease, buff.DamageIncrease);
    stacks.AddAttackingUnitRef(owner);
    // The share is taken once, from the owner's present hit points and not from its maximum. With
    // 80 hp and an `HpIncrease` of 0.1, every later buff adds 8, so growth is linear and doesn't
    // compound.
    stacks.AddHp(owner.hp() * buff.HpIncrease);
    stacks.AddBaseDamage(owner.baseDamage() * buff.DamageIncrease);
    stacks.AddCount(0);
    return stacks;
}

void BeginBattleCry(GameEntity& cry)
{
    const auto [increase, seconds] = cry.battleCry();
    cry.isActive(true);
    // The timer shrinks as the battle speeds up: 4 seconds at double speed become 2. Losing this
    // timer is what brings the cry back to the system for its end.
    cry.AddTimer(double(seconds) / GetBattleSpeed(GameOf(cry)));
    if (const GameEntity* crier = LivingOwnerOf(cry)) PlayOn(*crier, "roar", 0.7f);
    for (GameEntity* unit : LivingTargetsOf(cry)) {
        // A unit that is already under a cry gains nothing more, so speed-ups don't pile up.
        if (unit->hasBattleCry()) continue;
        // The gain is stored as an absolute amount. A speed of 2 with an increase of 0.5 gains 1,
        // and exactly that 1 is taken off again at the end, even if the speed has changed in
        // between.
        const float gain = unit->moveSpeed() * increase;
        unit->ReplaceMoveSpeed(unit->moveSpeed() + gain);
        unit->AddBattleCry(gain, seconds);
        if (!unit->isTargetInAttackRange() && !unit->isMovementDisabled()) Skid(*unit, seconds / 2);
    }
}

void EndBattleCry(GameEntity& cry)
{
    cry.isDestroyed(true);
    for (GameEntity* unit : LivingTargetsOf(cry)) {
        if (!unit->hasBattleCry()) continue;
        unit->ReplaceMoveSpeed(unit->moveSpeed() - unit->battleCry().MoveSpeedIncrease);
        unit->RemoveBattleCry();
    }
}

} // namespace

void unit_effects::Heal(GameContext&, GameEntity& effect)
{
    for (GameEntity* unit : LivingTargetsOf(effect))
        if (HealEntity(*unit, unit->maxHp() * effect.heal())) PlayOn(*unit, "healing", 0.6f);
}

void UnitBattleCrySystem::Execute(GameEntities cries)
{
    // A cry comes here twice: inactive when it gets its `BattleCry`, and active when its timer is
    // gone.
    for (GameEntity* cry : cries) (cry->isActive() ? EndBattleCry : BeginBattleCry)(*cry);
}

void unit_effects::Buff(GameContext& game, GameEntity& effect)
{
    GameEntity* owner = LivingOwnerOf(effect);
    if (!owner) return;
    GameEntity& stacks = BuffStacksOf(game, *owner, effect.buffUnitSkill());
    // New stacks start at zero, so the first buff counts as one. The amounts added below are the
    // same whatever the count is.
    stacks.ReplaceCount(stacks.count() + 1);
    AddStrength(*owner, stacks.baseDamage(), stacks.hp());

    const float grown = owner->isBuffed() ? 1 : PartOfFullSize(stacks.count());
    ChangeSize(*owner, {.Scale = host::Lerp(1, kBuffedScale, grown), .Boasts = true});
    PaintWeaponRed(*owner);
}

/// Once in a unit's life: the component stays.
void unit_effects::Berserk(GameContext&, GameEntity& effect)
{
    const auto [threshold, increase] = effect.berserkUnitSkill();
    GameEntity* owner = LivingOwnerOf(effect);
    // A share exactly at the threshold still sets it off: with 0.3, a unit with 30 of 100 hp goes
    // berserk and one with 31 doesn't.
    if (!owner || owner->hasBerserkUnitSkill() || owner->hp() / owner->maxHp() > threshold) return;
    owner->ReplaceBaseDamage(owner->baseDamage() * (1 + increase));
    owner->AddBerserkUnitSkill(threshold, increase);

    constexpr float kAboveBar = 1.4f, kInterval = 0.8f;
    PlayOn(*owner, "anger", kAboveBar).Repeat(kInterval).size = 1.3f;
}

void unit_effects::CritCombo(GameContext&, GameEntity& effect)
{
    for (GameEntity* unit : LivingTargetsOf(effect))
        unit->ReplaceUnitCritChance(unit->unitCritChanceOr(0) + effect.critComboUnitSkill());
}

/// Every stack takes the same amount as the first.
void unit_effects::Weaken(GameContext&, GameEntity& effect)
{
    constexpr float kSmallest = 0.75f;
    for (GameEntity* unit : LivingTargetsOf(effect)) {
        if (!unit->hasBaseDamage()) continue;
        const WeakenedComponent before = unit->hasWeakened() ? unit->weakened() : WeakenedComponent{};
        const int32_t stacks = before.WeakenedCount;
        if (stacks >= kStacksToFullSize) continue;
        // The total divided by the count gives the first amount back, so later changes to the
        // unit's strength don't alter the step. If the first stack took 6, the second takes 6 / 1
        // and the third 12 / 2.
        const double damage = stacks > 0 ? before.TotalReducedDamage / stacks : unit->baseDamage() * kWeakenStep;
        const double hp = stacks > 0 ? before.TotalReducedHp / stacks : unit->maxHp() * kWeakenStep;
        unit->ReplaceWeakened(before.TotalReducedDamage + damage, before.TotalReducedHp + hp, stacks + 1);
        AddStrength(*unit, -damage, -hp);

        const float whole = unit->isBuffed() ? kBuffedScale : 1;
        // One stack shrinks the unit to about 0.92 of its whole size, and three shrink it to 0.75.
        // A buffed unit shrinks from its enlarged size, so it stays bigger than an ordinary one
        // with as many stacks.
        ChangeSize(*unit, {.Scale = whole * host::Lerp(1, kSmallest, PartOfFullSize(stacks + 1))});
        PlayOn(*unit, "spatter", 0.7f).size = 1.4f;
    }
}
