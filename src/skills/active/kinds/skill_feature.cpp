/*
 * Turns the life of a skill into hooks, each of them a reaction system that calls a plain function
 * with the skill's entity. When the skill is asked for, the OnActivate step usually calls Spend;
 * the `Active` flag set there triggers the OnActive step, and the loss of the `Timer` triggers the
 * OnTimeUp step. The entity's flags are the only state passed between these steps. The remaining
 * functions are shared tools with which the steps choose units, strengthen them and strike areas.
 */
#include "skills/active/kinds/skill_feature.h"

#include "battle/units/units.h"
#include "config/active_skills_config.h"

namespace {

/// Runs a step when something has happened to one skill.
struct SkillStepSystem final : GameReaction {
    using Run = std::function<void(GameContext& game, GameEntity& skill)>;
    SkillStepSystem(Contexts& all, const ecs::Trigger& trigger, ActiveSkill skill, Run run)
        : GameReaction(all, trigger),
          skill_(skill),
          run_(std::move(run))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasActiveSkill(skill_); }
    // Accepts lets only the entity of this skill through, so the first one is taken and the step
    // runs once.
    void Execute(GameEntities skills) override { run_(game, *skills.front()); }

    const ActiveSkill skill_;
    const Run run_;
};

} // namespace

void SkillFeature::OnActivate(std::string name, Step step)
{
    AddNamed<SkillStepSystem>(std::move(name), contexts_, Gained(GameMatcher::Activate()), skill_,
                              [step](GameContext& game, GameEntity& skill) {
                                  // A request outside the fight, or for a skill that is used or
                                  // acting, is dropped here, so the steps needn't check for it.
                                  if (game.isActiveBattle() && !skill.isUsed() && !skill.isActive()) step(game, skill);
                              });
}

void SkillFeature::OnActive(std::string name, Step step)
{
    AddNamed<SkillStepSystem>(std::move(name), contexts_, Gained(GameMatcher::Active()), skill_, step);
}

void SkillFeature::OnTimeUp(std::string name, Step step)
{
    AddNamed<SkillStepSystem>(std::move(name), contexts_, Lost(GameMatcher::Timer()), skill_,
                              [step](GameContext& game, GameEntity& skill) {
                                  // Done even without a step, so a lasting skill that has nothing
                                  // to undo still ends.
                                  skill.isActive(false);
                                  if (step) step(game, skill);
                              });
}

void Spend(GameEntity& skill)
{
    skill.isUsed(true);
    skill.isActive(true);
}

double ValueOf(const GameEntity& skill) { return GetCurrentSkillValue(GameOf(skill), skill.activeSkill()); }

bool IsActing(const GameContext& game, ActiveSkill id)
{
    const GameEntity* skill = game.GetEntityWithActiveSkill(id);
    return skill && skill->isActive();
}

ecs::Group<GameEntity>& UnitsOf(GameContext& game, const ecs::Matcher& side,
                                std::initializer_list<ecs::Matcher> without)
{
    // The rigidbody is required because callers read a unit's place from it through PlaceOf.
    return game.GetGroup(
        ecs::AllOf(GameMatcher::Unit(), GameMatcher::Rigidbody(), side).NoneOf(GameMatcher::Dead()).NoneOf(without));
}

ecs::Group<GameEntity>& GetSoldiers(GameContext& game)
{
    return UnitsOf(game, GameMatcher::Player(),
                   {GameMatcher::CompanionUnit(), GameMatcher::Possessed(), GameMatcher::Decoy()});
}

// Both numbers grow alike, so the share of health stays the same: 30 of 40 times 1.5 becomes 45 of
// 60.
void MultiplyHp(GameEntity& unit, double factor)
{
    unit.ReplaceHp(unit.hp() * factor);
    unit.ReplaceMaxHp(unit.maxHp() * factor);
}

void MultiplyStrength(GameEntity& unit, double factor)
{
    unit.ReplaceBaseDamage(unit.baseDamage() * factor);
    MultiplyHp(unit, factor);
}

void StrikeArea(GameContext& game, host::Vec2 position, float radius, double damage, std::string_view effect)
{
    GameEntity& hit = CreateBattleSessionEntity(game);
    hit.AddPosition(position);
    hit.AddAttackRadius(radius);
    hit.AddBaseDamage(damage);
    hit.isPlayer(true);
    // Without an effect no prefab is named.
    if (!effect.empty()) hit.AddPrefabId(std::string(effect));
    // The flag comes last, when the hit has all its data.
    hit.isAoeHit(true);
}

double DamageOf(GameContext& game, ActiveSkill skill)
{
    // Meteorites and the like that still fall at the end of the session exist for one frame more.
    if (!game.isBattleSession()) return 0;
    return GetCurrentSkillValue(game, skill) * GetStartingUnitDamage(game.contexts());
}

const std::string& GetEffect(const GameContext& game, ActiveSkill skill)
{
    return GetActiveSkillConfig(game, skill).Effect;
}
