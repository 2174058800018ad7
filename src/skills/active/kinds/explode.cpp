// Explode: a blast around each of the player's units, as strong as that unit is. It does them no harm.

#include "skills/active/kinds/kinds.h"

namespace {

ecs::Group<GameEntity>& ExplodingUnits(GameContext& game)
{
    return UnitsOf(game, GameMatcher::Player(), {GameMatcher::Petrified(), GameMatcher::Decoy()});
}

void CastExplode(GameContext& game, GameEntity& skill)
{
    if (ExplodingUnits(game).isEmpty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).ExplodeSkill, 0.7f);
    Spend(skill);
}

void ExplodeUnits(GameContext& game, GameEntity& skill)
{
    constexpr float kRadius = 2;
    skill.isActive(false);
    for (const GameEntity& unit : ExplodingUnits(game))
        StrikeArea(game, PlaceOf(unit), kRadius, ValueOf(skill) * unit.baseDamage(),
                   GetEffect(game, ActiveSkill::Explode));
}

} // namespace

ExplodeActiveSkillFeature::ExplodeActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Explode)
{
    OnActivate("ExplodeActivateSystem", CastExplode);
    OnActive("ExplodeEffectSystem", ExplodeUnits);
}
