// Necromancy: zombies rise for the player where units of both sides have fallen.

#include "app/barriers.h"
#include "battle/units/units.h"
#include "battle/units/zombies.h"
#include "config/unit_config.h"
#include "host/random.h"
#include "skills/active/kinds/kinds.h"

namespace {

void RaiseTheDead(GameContext& game, GameEntity& skill)
{
    constexpr float kHp = 0.45f;
    // Nobody has fallen yet: the skill returns before it is marked as used and can be cast again
    // later.
    if (!skill.hasNecromancy()) return;
    // Only `Used` is set, not `Active` as Spend would do, because the whole effect happens within
    // this step.
    skill.isUsed(true);

    UnitData zombie = TryGetStartingUnitData(game.contexts(), true).value();
    zombie.Hp *= double(kHp);
    zombie.MoveSpeed *= ZombieUnitUtils::kMoveSpeed;
    // The zombie's own attacks are slow: its speed is computed from that of the first unit.
    const float attackSpeed =
        ZombieUnitUtils::config().AttackDuration * ZombieUnitUtils::kAttackSpeed / zombie.AttackDuration;

    std::vector<host::Vec2>& graves = skill.EditNecromancy();
    // Shuffling first makes the leading `count` places a random choice in which no entry is taken
    // twice. The value is cut to a whole number and limited by the places: 5.9 with eight graves
    // raises five zombies, with three graves three.
    host::random().Shuffle(graves);
    const int32_t count = std::min(int32_t(ValueOf(skill)), int32_t(graves.size()));
    for (int32_t i = 0; i < count; ++i)
        ZombieUnitUtils::CreateSpawnRequest(game.contexts(), graves[size_t(i)], zombie, attackSpeed, i).isPlayer(true);
}

struct NecromancyCollectTheDeadSystem final : GameReaction {
    explicit NecromancyCollectTheDeadSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isUnit(); }
    void Execute(GameEntities units) override
    {
        GameEntity* skill = game.GetEntityWithActiveSkill(ActiveSkill::Necromancy);
        if (!skill) return;
        // The list is created at the first death, so having it means that there is at least one
        // place; RaiseTheDead relies on this.
        if (!skill->hasNecromancy()) skill->AddNecromancy({});
        for (const GameEntity* unit : units) skill->EditNecromancy().push_back(PlaceOf(*unit));
    }
};

} // namespace

NecromancyActiveSkillFeature::NecromancyActiveSkillFeature(Contexts& contexts)
    : SkillFeature(contexts, ActiveSkill::Necromancy)
{
    OnActivate("NecromancyActivateSystem", RaiseTheDead);
    contexts.app.afterGameBarrier()->Add<NecromancyCollectTheDeadSystem>(contexts);
}
