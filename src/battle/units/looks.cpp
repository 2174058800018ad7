// What one sees of a unit: its clips, its blows and what is done to it.

#include "app/game_mode.h"
#include "events/event_names.h"
#include "host/tween.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "ui/view.h"

namespace {

constexpr float kWalking = 0.15f; // world units in a second: slower ones stand

/// Plays the clip of what the unit does. When the blow of an attack lands in it, the attack lands.
class UnitAnimationController final : public GamePrismView,
                                      public host::IFrame,
                                      public host::IClipEvents,
                                      IWindingUpAttackListener,
                                      ICancelAttackListener,
                                      ITargetInAttackRangeListener,
                                      ITargetInAttackRangeRemovedListener,
                                      IAttackSpeedMultiplierListener,
                                      IFrozenListener,
                                      IFrozenRemovedListener,
                                      IPetrifiedListener {
public:
    void OnFrame(float) override
    {
        if (!isLinked()) return;
        const float speed = host::length(body_->velocity());
        if (speed > kWalking)
            puppet_->Rest("walk", speed / puppet_->unit().clip("walk").pace());
        else
            puppet_->Rest(hasWon() ? "cheer" : "idle");
    }

    void OnClipHit(const host::PuppetClip& clip) override
    {
        if (!isLinked() || &clip != &attack()) return;
        GameEntity& unit = entity();
        if (unit.isDead() || !unit.isWindingUpAttack()) return;
        unit.isExecuteAttack(true);
        unit.isWindingUpAttack(false);
        unit.ReplaceAttackExecutePosition(puppet_->attackPoint());
        unit.ReplaceAttackExecuteRotation(puppet_->facesLeft ? 180 : 0);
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
        Listen<IPetrifiedListener>(*this);
        puppet_->SetSpeed(1);
        puppet_->SetRepeating(false);
    }

    bool hasWon() const
    {
        const GameContext& game = contexts().game;
        return entity().isPlayer() ? game.isBattleWon() : game.isBattleLost();
    }
    const host::PuppetClip& attack() const { return puppet_->unit().clip("attack"); }
    float attackSeconds() const { return entity().baseAttackCooldown() / entity().attackSpeedMultiplier(); }

    void OnWindingUpAttack(GameEntity&) override { puppet_->Play("attack", attackSeconds()); }
    void OnCancelAttack(GameEntity&) override { puppet_->Cancel(); }
    void OnTargetInAttackRange(GameEntity& unit) override { StayInAttack(unit); }
    void OnTargetInAttackRangeRemoved(GameEntity& unit) override { StayInAttack(unit); }
    void StayInAttack(const GameEntity& unit)
    {
        if (unit.hasLoopedAttack()) puppet_->SetRepeating(unit.isTargetInAttackRange());
    }
    void OnAttackSpeedMultiplier(GameEntity&, float) override
    {
        if (&puppet_->clip() == &attack()) puppet_->SetDuration(attackSeconds());
    }

    void OnFrozen(GameEntity&) override { puppet_->SetSpeed(0); }
    void OnFrozenRemoved(GameEntity& unit) override
    {
        if (unit.isPetrified()) return;
        puppet_->SetSpeed(1);
        puppet_->Cancel();
    }
    void OnPetrified(GameEntity&) override { puppet_->SetSpeed(0); }

    host::Child<host::Puppet> puppet_{*this, "."};
    host::Child<host::Body> body_{*this, "."};
};

HOST_BEHAVIOUR(UnitAnimationController);

/// Lights up when it is hit, turns to stone, glows while somebody else commands it.
class UnitColorView final : public GamePrismView,
                            IProcessedHitDamageListener,
                            IFrozenListener,
                            IFrozenRemovedListener,
                            IPossessedListener,
                            IPossessedRemovedListener,
                            IPetrifiedListener {
    void Setup() override
    {
        Listen<IProcessedHitDamageListener>(*this);
        Listen<IFrozenListener>(*this);
        Listen<IFrozenRemovedListener>(*this);
        Listen<IPossessedListener>(*this);
        Listen<IPossessedRemovedListener>(*this);
        Listen<IPetrifiedListener>(*this);
        puppet_->look = {};
        if (hpFill_) hpFill_->color = host::Color::Hex(entity().isPlayer() ? 0x2FE016 : 0xF9595F);
    }
    void Cleanup() override
    {
        for (host::Tween* tween : {&hit_, &possess_, &petrify_}) tween->Kill();
    }

    void OnProcessedHitDamage(GameEntity& unit, double, GameEntityRef) override
    {
        if (!unit.isFrozen() && !unit.isPetrified()) puppet_->Flinch();
        hit_.Kill();
        hit_ = Fade(0.4f, 0, 0.2f, &host::PuppetLook::flash);
    }
    void OnFrozen(GameEntity&) override { puppet_->look.frozen = true; }
    void OnFrozenRemoved(GameEntity&) override { puppet_->look.frozen = false; }
    void OnPetrified(GameEntity&) override
    {
        possess_.Kill();
        puppet_->look.tintStrength = 0;
        petrify_ = Fade(0, 1, 0.8f, &host::PuppetLook::stone).With(host::Ease::Linear);
    }
    void OnPossessed(GameEntity& unit) override
    {
        if (unit.isPetrified()) return;
        constexpr host::Color kPossessed = host::Color::Hex(0x9A72D6);
        puppet_->look.tint = kPossessed;
        possess_.Kill();
        possess_ = Fade(0.6f, 0.5f, 0.5f, &host::PuppetLook::tintStrength)
                       .With(host::Ease::InOutSine)
                       .Repeat(host::kEndless, host::Loop::BackAndForth);
    }
    void OnPossessedRemoved(GameEntity&) override
    {
        possess_.Kill();
        puppet_->look.tintStrength = 0;
    }

    host::Tween Fade(float from, float to, float seconds, float host::PuppetLook::*strength)
    {
        return host::Change(object(), from, to, seconds,
                            [this, strength](float value) { puppet_->look.*strength = value; });
    }

    host::Child<host::Puppet> puppet_{*this, "."};
    host::Child<host::Graphic> hpFill_{*this, "HpBar/Fill", host::kOptional};
    host::Tween hit_, possess_, petrify_;
};

HOST_BEHAVIOUR(UnitColorView);

/// Where somebody falls, paper flies and a soul leaves; on solid ground a splat stays for a while.
class UnitDeathEffectsView final : public GamePrismView, IAnyDeathEffectListener {
    void Setup() override
    {
        Listen<IAnyDeathEffectListener>(*this);
        const GameEntity* event = TryGetGameModeEventEntity(contexts().game);
        hasGround_ =
            !event || (event->eventName() != EventNames::DeepSpace && event->eventName() != EventNames::UnderWater);
    }
    void OnAnyDeathEffect(GameEntity& effect) override
    {
        if (!effect.hasPosition()) return;
        const host::Side side = effect.isEnemy() ? host::Side::Enemy : host::Side::Player;
        host::PlayEffect("death", effect.position(), side);
        if (hasGround_) host::PlayEffect("splatter", effect.position(), side);
    }
    bool hasGround_ = true;
};

HOST_BEHAVIOUR(UnitDeathEffectsView);

} // namespace
