#include "battle/boss.h"

#include "battle/boss_config.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "ui/view.h"

namespace {

const host::PuppetClip& clipOf(const AttackContainer& attack) { return host::rig().clip(attack.OverrideController); }

} // namespace

float GetAttackDuration(const AttackContainer& attack) { return clipOf(attack).length + attack.RestTime; }

BossAttackSystem::BossAttackSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer()), ecs::Added(GameMatcher::Boss()))
{}

bool BossAttackSystem::Filter(const GameEntity& entity) const
{
    return entity.isBoss() && entity.hasUnitType() && entity.hasBossConfig() && !entity.hasTimer() &&
           !entity.isWindingUpAttack();
}

void BossAttackSystem::Execute(std::span<GameEntity* const> bosses)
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

/// Plays the clip of the present attack. When its blow lands, the attack lands.
class BossView final : public GamePrismView,
                       public host::IFrame,
                       public host::IClipEvents,
                       IWindingUpAttackListener,
                       ICancelAttackListener,
                       ITargetInAttackRangeListener,
                       ITargetInAttackRangeRemovedListener,
                       IAttackSpeedMultiplierListener,
                       IFrozenListener,
                       IFrozenRemovedListener,
                       IDeadListener {
public:
    void OnFrame(float) override
    {
        constexpr float kWalking = 0.05f; // world units in a second: slower ones stand
        if (!isLinked()) return;
        const float speed = host::length(body_->velocity());
        if (speed > kWalking)
            puppet_->Rest("walk", speed / puppet_->unit().clip("walk").pace());
        else
            puppet_->Rest(contexts().game.isBattleLost() ? "cheer" : "idle");
    }

    void OnClipHit(const host::PuppetClip& clip) override
    {
        if (!isLinked()) return;
        GameEntity& boss = entity();
        if (boss.isDead() || !boss.isWindingUpAttack() || &clip != &clipOf(*boss.currentAttack().Attack)) return;
        const bool isSecond = &clip == &puppet_->unit().clip("attack2");
        boss.isExecuteAttack(true);
        boss.isWindingUpAttack(false);
        boss.ReplaceAttackExecutePosition(isSecond ? puppet_->throwPoint() : puppet_->attackPoint());
        boss.ReplaceAttackExecuteRotation(puppet_->facesLeft ? 180 : 0);
    }

private:
    void Setup() override
    {
        Listen<IWindingUpAttackListener>(*this);
        Listen<ICancelAttackListener>(*this);
        Listen<ITargetInAttackRangeListener>(*this);
        Listen<ITargetInAttackRangeRemovedListener>(*this);
        Listen<IAttackSpeedMultiplierListener>(*this);
        Listen<IFrozenListener>(*this);
        Listen<IFrozenRemovedListener>(*this);
        Listen<IDeadListener>(*this);
    }

    float clipSeconds() const
    {
        const GameEntity& boss = entity();
        const float speed = boss.hasAttackSpeedMultiplier() ? boss.attackSpeedMultiplier() : 1;
        return clipOf(*boss.currentAttack().Attack).length / speed;
    }
    void OnWindingUpAttack(GameEntity& boss) override
    {
        puppet_->Play(boss.currentAttack().Attack->OverrideController, clipSeconds());
    }
    void OnCancelAttack(GameEntity&) override { puppet_->Cancel(); }
    void OnTargetInAttackRange(GameEntity& boss) override { StayInAttack(boss); }
    void OnTargetInAttackRangeRemoved(GameEntity& boss) override { StayInAttack(boss); }
    void StayInAttack(const GameEntity& boss)
    {
        if (boss.hasLoopedAttack()) puppet_->SetRepeating(boss.isTargetInAttackRange());
    }
    void OnAttackSpeedMultiplier(GameEntity& boss, float) override
    {
        if (boss.hasCurrentAttack() && &puppet_->clip() == &clipOf(*boss.currentAttack().Attack))
            puppet_->SetDuration(clipSeconds());
    }
    void OnFrozen(GameEntity&) override { puppet_->SetSpeed(0); }
    void OnFrozenRemoved(GameEntity&) override
    {
        puppet_->SetSpeed(1);
        puppet_->Cancel();
    }
    void OnDead(GameEntity&) override { puppet_->Finish("death"); }

    host::Child<host::Puppet> puppet_{*this, "."};
    host::Child<host::Body> body_{*this, "."};
};

HOST_BEHAVIOUR(BossView);

} // namespace
