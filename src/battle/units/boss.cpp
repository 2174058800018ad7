#include "battle/units/boss.h"

#include "battle/units/boss_config.h"
#include "battle/units/fighter_view.h"

namespace {

const host::PuppetClip& clipOf(const AttackContainer& attack) { return host::rig().clip(attack.OverrideController); }

} // namespace

float GetAttackDuration(const AttackContainer& attack) { return clipOf(attack).length + attack.RestTime; }

BossAttackSystem::BossAttackSystem(Contexts& all)
    : GameReaction(all, Removed(GameMatcher::Timer()), Added(GameMatcher::Boss()))
{}

bool BossAttackSystem::Accepts(const GameEntity& entity) const
{
    return entity.isBoss() && entity.hasUnitType() && entity.hasBossConfig() && !entity.hasTimer() &&
           !entity.isWindingUpAttack();
}

void BossAttackSystem::Execute(GameEntities bosses)
{
    for (GameEntity* boss : bosses) {
        const BossConfig& config = *boss->bossConfig();
        const auto count = int32_t(config.AttackSequence.size());
        const int32_t next = boss->hasCurrentAttack() ? (boss->currentAttack().Index + 1) % count : 0;
        const AttackContainer& attack = config.Attacks.at(size_t(config.AttackSequence.at(size_t(next))));
        boss->ReplaceCurrentAttack(next, &attack);
        boss->ReplaceBaseAttackCooldown(GetAttackDuration(attack));
    }
}

namespace {

/// Has several attacks, each with a clip of its own.
class BossView final : public FighterView, IDeadListener {
    void Setup() override
    {
        FighterView::Setup();
        Listen<IDeadListener>(*this);
    }
    std::string_view attackClip() const override
    {
        return entity().hasCurrentAttack() ? entity().currentAttack().Attack->OverrideController : std::string_view();
    }
    float attackSeconds() const override
    {
        const GameEntity& boss = entity();
        const float speed = boss.hasAttackSpeedMultiplier() ? boss.attackSpeedMultiplier() : 1;
        return clipOf(*boss.currentAttack().Attack).length / speed;
    }
    host::Vec2 attackPoint() const override
    {
        const bool isSecond = &clipOf(*entity().currentAttack().Attack) == &puppet().unit().clip("attack2");
        return isSecond ? puppet().throwPoint() : puppet().attackPoint();
    }
    void OnDead(GameEntity&) override { puppet().Finish("death"); }
};

HOST_BEHAVIOUR(BossView);

} // namespace
