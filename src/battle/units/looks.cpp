// Unit looks: what the player sees of a unit: its clips, its blows and what is done to it.

#include "app/event_names.h"
#include "app/game_mode.h"
#include "battle/units/fighter_view.h"
#include "battle/units/units.h"
#include "host/random.h"
#include "host/scene/tween.h"
#include "host/world/particles.h"

namespace {

/// An attack takes as long as the unit needs from one to the next.
class UnitAnimationController final : public FighterView {
    void Setup() override
    {
        FighterView::Setup();
        Listen<IPetrifiedListener>([this] { puppet().SetSpeed(0); });
        Listen<IDeadListener>([this] { Fall(); });
    }
    std::string_view attackClip() const override { return "attack"; }
    float attackSeconds() const override { return entity().baseAttackCooldown() / entity().attackSpeedMultiplier(); }

    /// The unit is destroyed in this frame, so a copy of its puppet falls in its place. Ice and stone only burst.
    void Fall()
    {
        constexpr float kDropSeconds = 0.2f;
        const GameEntity& unit = entity();
        const GameEntity* map = contexts().game.mapEntity();
        const bool isCalledAway = unit.hp() > 0 && contexts().game.isActiveBattle(); // a skill has removed it
        if (!map || isCalledAway || IsHeld(unit) || unit.isIgnore()) return;
        host::Object& fallen = host::Object::Create("Fallen", map->gameObjectLink().get());
        fallen.SetPosition(object().position());
        fallen.SetScale(object().scale());
        fallen.SetDrawOrder(object().drawOrder());
        host::Puppet& figure = fallen.Add<host::Puppet>();
        figure.SetUnit(puppet().unit().id, puppet().side());
        figure.look = puppet().look;
        figure.look.flash = 0;
        figure.look.shadow = figure.look.frozen = false; // it may have thawed in this very frame
        figure.TakePose(puppet());
        figure.Finish("death");
        const float pace = host::looksRandom().Range(0.9f, 1.6f); // a beaten army falls at once, but not in step
        figure.SetSpeed(pace);
        host::Change(fallen, figure.look.lift, 0, kDropSeconds, [&figure](float lift) {
            figure.look.lift = lift;
        }).With(host::Ease::InQuad);
        host::DelayedCall(fallen, figure.clip().length / pace, [&fallen] { fallen.Destroy(); });
    }
};

HOST_BEHAVIOUR(UnitAnimationController);

/// Lights up when it is hit, turns to stone, glows while it is possessed.
class UnitColorView final : public GamePrismView {
    void Setup() override
    {
        Listen<IProcessedHitDamageListener>([this] { LightUp(); });
        Listen<IFrozenListener, IFrozenRemovedListener>([this] { puppet_->look.frozen = entity().isFrozen(); });
        Listen<IPossessedListener>([this] { Glow(); });
        Listen<IPossessedRemovedListener>([this] { EndGlow(); });
        Listen<IPetrifiedListener>([this] {
            EndGlow();
            petrify_ = Fade(0, 1, 0.8f, &host::PuppetLook::stone).With(host::Ease::Linear);
        });
        puppet_->look = {};
        if (hpFill_) hpFill_->color = host::Color::Hex(entity().isPlayer() ? 0x2FE016 : 0xF9595F);
    }

    void LightUp()
    {
        const GameEntity& unit = entity();
        if (!unit.isFrozen() && !unit.isPetrified()) puppet_->Flinch();
        // A whole army hits a boss: it would shine all the time.
        hit_ = Fade(unit.isBoss() ? 0.3f : 0.8f, 0, 0.2f, &host::PuppetLook::flash);
    }
    void Glow()
    {
        if (entity().isPetrified()) return;
        constexpr host::Color kPossessed = host::Color::Hex(0x9A72D6);
        puppet_->look.tint = kPossessed;
        possess_ = Fade(0.6f, 0.5f, 0.5f, &host::PuppetLook::tintStrength)
                       .With(host::Ease::InOutSine)
                       .Repeat(host::kEndless, host::Loop::BackAndForth);
    }
    void EndGlow()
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
    Motion hit_, possess_, petrify_;
};

HOST_BEHAVIOUR(UnitColorView);

/// Where a unit falls, paper flies and a soul leaves; on solid ground a splatter stays for a while, at most until the
/// session ends.
class UnitDeathEffectsView final : public GamePrismView {
    void Setup() override
    {
        Listen<IAnyDeathEffectListener>([this](const GameEntity& effect) { Show(effect); });
        const GameEntity* event = TryGetGameModeEventEntity(contexts().game);
        hasGround_ =
            !event || (event->eventName() != EventNames::DeepSpace && event->eventName() != EventNames::UnderWater);
    }
    void Cleanup() override { host::EndLooseEffects(); } // no scorch of this battle shows on the home screen
    void Show(const GameEntity& effect)
    {
        if (!effect.hasPosition()) return;
        const host::Side side = effect.isEnemy() ? host::Side::Enemy : host::Side::Player;
        host::PlayEffect("death", effect.position(), side, &object());
        if (hasGround_) host::PlayEffect("splatter", effect.position(), side, &object());
    }
    bool hasGround_ = true;
};

HOST_BEHAVIOUR(UnitDeathEffectsView);

} // namespace
