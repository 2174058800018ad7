// Morale: the army on the field is stronger and quicker for the rest of the battle.

#include "skills/active/kinds/kinds.h"

namespace {

ecs::Group<GameEntity>& UnitsToEncourage(GameContext& game)
{
    return UnitsOf(game, GameMatcher::Player(), {GameMatcher::CompanionUnit(), GameMatcher::Decoy()});
}

void CastMorale(GameContext& game, GameEntity& skill)
{
    // With nobody to encourage, the cast ends before Spend, so the skill stays available.
    if (UnitsToEncourage(game).isEmpty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).MoraleSkill);
    Spend(skill);
}

void RaiseMorale(GameContext& game, GameEntity& skill)
{
    constexpr float kQuicker = 1.2f;
    // Cleared at once because the bonus has no timer; nothing here takes it back from a unit
    // later.
    skill.isActive(false);
    for (GameEntity& unit : UnitsToEncourage(game)) {
        unit.isMoraleActive(true);
        MultiplyStrength(unit, ValueOf(skill));
        // A unit without a multiplier counts as 1 and gets 1.2; one that already has 1.5 gets 1.8.
        unit.ReplaceAttackSpeedMultiplier(unit.attackSpeedMultiplierOr(1) * kQuicker);
        unit.ReplaceMoveSpeed(unit.moveSpeed() * kQuicker);
    }
}

} // namespace

MoraleActiveSkillFeature::MoraleActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Morale)
{
    OnActivate("MoraleActivateSystem", CastMorale);
    OnActive("MoraleEffectSystem", RaiseMorale);
}
