// Freeze: the enemies on the field stand in ice for some seconds.

#include "battle/flow/battle_speed.h"
#include "skills/active/kinds/kinds.h"

namespace {

// Gathers the enemies present at the cast into one entity that carries the freeze and its list of
// targets, so later arrivals are not on it. Bosses, statues and targets of possession are left
// out.
void CastFreeze(GameContext& game, GameEntity& skill)
{
    auto& enemies = UnitsOf(game, GameMatcher::Enemy(),
                            {GameMatcher::Boss(), GameMatcher::Petrified(), GameMatcher::PossessTarget()});
    if (enemies.isEmpty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).FreezeSkill);
    Spend(skill);
    // A value of 6 at double battle speed gives 3 seconds.
    skill.AddTimer(ValueOf(skill) / GetBattleSpeed(game));

    std::vector<GameEntityRef> targets;
    for (GameEntity& enemy : enemies) targets.emplace_back(enemy);
    GameEntity& freeze = CreateBattleSessionEntity(game);
    freeze.AddFreeze(ValueOf(skill));
    freeze.AddTargets(std::move(targets));
}

} // namespace

FreezeActiveSkillFeature::FreezeActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Freeze)
{
    OnActivate("FreezeActivateSystem", CastFreeze);
    OnTimeUp("FreezeDeactivateSystem");
}
