/*
 * Runs unit skills from the moment a unit receives one until the unit dies or the skill is used
 * up. A skill entity waits for its `Trigger` flag; when it fires, it checks chance and targets,
 * makes a separate effect entity and raises its own `Count`. That count ends skills with a limit,
 * while a death ends whatever the fallen unit owned. The feature at the end puts triggering and
 * clean-up before the effect systems, so new effects are carried out after them in the same pass.
 */
#include "skills/unit/unit_skills.h"

#include "battle/combat/combat_effects.h"
#include "battle/combat/triggers.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "config/unit_skills_config.h"
#include "host/random.h"
#include "skills/unit/effects.h"
#include "skills/unit/targets.h"

GameEntity& GiveUnitSkill(GameEntity& unit, const UnitSkillConfig& config, double value)
{
    GameEntity& skill = CreateBattleSessionEntity(GameOf(unit));
    skill.AddBattleUnitSkill(config.CreateComponent(value));
    skill.AddAttackingUnitRef(unit);
    skill.AddCount(0);
    if (config.HasTriggerLimit) skill.AddMaxCount(config.TriggerCount);
    // The same `value` that shapes the effect's component is also the chance here, between 0 for
    // hardly ever and 1 for every time.
    if (config.HasTriggerChance) skill.AddSuccessChance(value);
    if (config.TargetSelector) skill.AddTargetSelector(config.TargetSelector.get());
    skill.MustHaveTarget(config.MustHaveTarget);

    // The trigger type is a set of bits, so one skill may react to several events. The loop
    // doubles the bit each time and adds a flag for each one that is set.
    for (auto bit = int(Trigger::Immediate); bit <= int(Trigger::Interval); bit <<= 1)
        if (int(config.TriggerType) & bit) AddRespectiveFlagComponent(skill, Trigger(bit), unit);
    if (skill.isOnInterval()) {
        skill.AddTimer(0);
        // The interval follows the battle speed: 6 seconds at double speed give a cooldown of 3.
        skill.AddCooldown(double(config.TriggerIntervalSeconds) / GetBattleSpeed(GameOf(skill)));
    }
    return skill;
}

namespace {

struct TriggerUnitSkillSystem final : GameReaction {
    explicit TriggerUnitSkillSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Trigger())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasBattleUnitSkill(); }
    void Execute(GameEntities skills) override
    {
        if (!game.isBattleSession() || game.isBattleWon() || game.isBattleLost()) return;
        for (GameEntity* skill : skills) {
            // The flag is cleared before firing, so that the next trigger counts as newly gained
            // and wakes this system again, even when this attempt comes to nothing.
            skill->isTrigger(false);
            // The owner may be dead: some skills react to exactly that.
            if (GameEntity* owner = skill->attackingUnitRef().get()) TryFire(*skill, *owner);
        }
    }
    void TryFire(GameEntity& skill, GameEntity& owner)
    {
        const IEffect& effect = *skill.battleUnitSkill();
        if (owner.Has(effect.component())) return; // the effect still lasts
        // With a chance of 0.25, a draw of 0.2 fires and one of 0.6 doesn't. A failed draw isn't
        // counted towards the limit.
        if (skill.hasSuccessChance() && skill.successChance() < double(host::random().Uniform01())) return;

        // No list and an empty list mean different things. Without a selector there is no list,
        // and the owner's own target is enough; a selector that found nobody stops the skill.
        std::optional<std::vector<GameEntityRef>> targets;
        if (skill.MustHaveTarget()) {
            if (skill.hasTargetSelector()) targets = FindTargets(*skill.targetSelector(), owner);
            if (targets ? targets->empty() : !owner.hasTarget()) return;
        }
        CreateCombatEffect(game, effect, owner, std::move(targets)).isUnitSkill(true);
        // Only real firings get this far. The change of `Count` is what wakes the system that
        // enforces the limit.
        skill.ReplaceCount(skill.count() + 1);
    }
};

struct DestroyBattleUnitSkillOnTriggerLimitSystem final : GameReaction {
    explicit DestroyBattleUnitSkillOnTriggerLimitSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Count()))
    {}
    bool Accepts(const GameEntity& skill) const override
    {
        // A limit of 2 lets the skill fire twice: the second firing raises the count to 2 and ends
        // it. The effect just made is an entity of its own.
        return skill.hasBattleUnitSkill() && skill.hasMaxCount() && skill.count() >= skill.maxCount();
    }
    void Execute(GameEntities skills) override
    {
        for (GameEntity* skill : skills) skill->isDestroyed(true);
    }
};

/// Destroys a dead unit's skills, and the stacks that they have collected.
struct DestroyBattleUnitSkillOnUnitDeathSystem final : GameReaction {
    explicit DestroyBattleUnitSkillOnUnitDeathSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isUnit(); }
    void Execute(GameEntities) override
    {
        // The units that died aren't looked at one by one: a single pass over everything owned
        // covers any number of deaths in a frame.
        for (GameEntity& owned : owned_)
            if (!LivingOwnerOf(owned)) owned.isDestroyed(true);
    }
    ecs::Group<GameEntity>& owned_ =
        game.GetGroup(ecs::AnyOf(GameMatcher::BattleUnitSkill(), GameMatcher::BuffUnitSkill()));
};

} // namespace

UnitSkillsFeature::UnitSkillsFeature(Contexts& contexts)
{
    // Triggering comes before the clean-up after deaths, so a skill that is set off by its owner's
    // death can still fire before it is destroyed.
    Add<TriggerUnitSkillSystem>(contexts);
    Add<DestroyBattleUnitSkillOnTriggerLimitSystem>(contexts);
    Add<DestroyBattleUnitSkillOnUnitDeathSystem>(contexts);

    using M = GameMatcher;
    using namespace unit_effects;
    // These effects differ only in the component that they wait for and the function that they
    // run, so one system type serves them all and the name tells them apart.
    const auto add = [&](const char* name, const ecs::Matcher& component, EffectSystem::Apply apply) {
        AddNamed<EffectSystem>(name, contexts, component, apply);
    };
    add("UnitMultiAttackSystem", M::MultiAttack(), MultiAttack);
    Add<UnitMultiAttackProcessSystem>(contexts);
    add("UnitPushSystem", M::Push(), Push);
    add("UnitRushSystem", M::Rush(), Rush);
    add("UnitInstaKillSystem", M::InstaKillUnitSkill(), InstaKill);
    Add<FireProjectileUnitSkillSystem>(contexts);
    add("UnitHealSystem", M::Heal(), Heal);
    add("UnitSpawnSkillSystem", M::SpawnUnitSkill(), Spawn);
    Add<UnitBattleCrySystem>(contexts);
    add("UnitUndeadSkillSystem", M::UndeadUnitSkill(), Undead);
    add("UnitBuffSkillSystem", M::BuffUnitSkill(), Buff);
    add("UnitBerserkSystem", M::BerserkUnitSkill(), Berserk);
    add("UnitDamageRecoilSkillSystem", M::DamageRecoilUnitSkill(), DamageRecoil);
    add("UnitCritComboSkillSystem", M::CritComboUnitSkill(), CritCombo);
    add("UnitWeakenSkillSystem", M::WeakenUnitSkill(), Weaken);
}
