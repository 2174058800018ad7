// Skill effects: what a unit or a stronghold shows for as long as a skill acts on it.

#include "config/active_skills_config.h"
#include "host/data/record.h"
#include "host/scene/template.h"
#include "host/world/puppet.h"
#include "skills/active/active_skills.h"
#include "skills/ornaments.h"
#include "sound/audio.h"
#include "ui/view.h"

namespace {

/// The root of a skill's effect template. It ends its object.
class LastingEffect : public host::Behaviour {
public:
    virtual void Begin(const GameEntity& bearer) = 0;
    virtual void End() = 0;
};

/// Drawn for a fighter two units high, and scaled to fit others. Of its children a "Shine" fades in and out, a "Token"
/// pops up and stays, a "Head" sits on the unit's head, and all particles play.
class SkillEffectView final : public LastingEffect, public host::IFrame {
    static constexpr float kFadeSeconds = 0.5f;

    void Begin(const GameEntity& unit) override
    {
        constexpr float kFighter = 2;
        puppet_ = &PuppetOf(unit);
        const host::Rect box = puppet_->unit().box();
        scale_ = std::max(box.w, box.h) / kFighter;
        OnFrame(0);
        if (head_) head_->SetPosition({0, box.h / scale_});

        for (host::Particles* particles : object().findAll<host::Particles>()) particles->Play();
        AudioHelper::PlaySfx(clip_, volume_, randomPitch());
        if (token_) growing_ = GrowFromNothing(*token_, growSeconds_).With(host::Ease::OutBack);
        if (shine_) {
            shine_->color.a = 0;
            shining_ = host::Sequence(object())
                           .Append(host::FadeTo(*shine_, 1, kFadeSeconds))
                           .Join(GrowFromNothing(shine_->object(), kFadeSeconds));
        }
        if (duration_ > 0) host::DelayedCall(object(), duration_ - kFadeSeconds, [this] { Dim(); });
    }
    void End() override
    {
        Dim();
        if (token_) token_->SetActive(false);
        if (!endEffect_.empty()) host::PlayEffect(endEffect_, object().worldPosition());
        constexpr float kLastParticle = 1;
        host::DelayedCall(object(), kLastParticle, [this] { object().Destroy(); });
    }
    void Dim()
    {
        for (host::Particles* particles : object().findAll<host::Particles>()) particles->Stop();
        if (shine_) shining_ = host::FadeTo(*shine_, 0, kFadeSeconds);
    }

    /// What the unit wears on its back turns with it.
    void OnFrame(float) override
    {
        if (!puppet_) return;
        const host::Vec2 scale{puppet_->looksLeft() ? -scale_ : scale_, scale_};
        if (scale != object().scale()) object().SetScale(scale);
    }
    void Describe(host::Fields& f) override
    {
        f("Duration", duration_)("GrowSeconds", growSeconds_)("EndEffect", endEffect_);
        f("Clip", clip_)("Volume", volume_);
    }

    host::Child<host::Graphic> shine_{*this, "Shine", host::kOptional};
    host::Child<host::Object> token_{*this, "Token", host::kOptional};
    host::Child<host::Object> head_{*this, "Head", host::kOptional};
    float duration_ = 0; // of shine and particles; 0: for as long as the skill acts
    float growSeconds_ = 0.4f;
    std::string endEffect_;
    host::AudioClip clip_;
    float volume_ = 1;
    const host::Puppet* puppet_ = nullptr; // on the parent
    float scale_ = 1;
    Motion growing_, shining_;
};

/// A burning skull above a unit or stronghold that strikes back.
class VengeanceSkillEffectView final : public LastingEffect {
    static constexpr float kSeconds = 0.2f;

    void Begin(const GameEntity& bearer) override
    {
        constexpr float kAboveHead = 1.1f, kOnStronghold = 1.5f;
        constexpr host::Vec2 kGate{1.3f, 1.55f};
        object().SetPosition(bearer.isUnit() ? host::Vec2{0, PuppetOf(bearer).unit().height + kAboveHead} : kGate);
        if (!bearer.isUnit()) object().SetScale(kOnStronghold);
        eyes_->Play();

        // A unit that comes later has its skull from the start.
        const GameEntity* skill = GameOf(bearer).GetEntityWithActiveSkill(ActiveSkill::Vengeance);
        if (!skill || skill->elapsedTime() >= kSeconds) return;
        GrowFromNothing(*skull_, kSeconds).With(host::Ease::OutBack);
        if (bearer.isUnit()) PlayOn(bearer, "thorns", kChestHeight);
    }
    void End() override
    {
        eyes_->Stop();
        host::FadeTo(*group_, 0, kSeconds).OnComplete([this] { object().Destroy(); });
    }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Object> skull_{*this, "Skull"};
    host::Child<host::Particles> eyes_{*this, "Eyes"};
};

/// Gives its entity a skill's effect for as long as a flag is set.
class EffectBearerView : public GamePrismView {
protected:
    template <class... Listeners>
    void Mirror(ActiveSkill skill, bool (GameEntity::*isSet)() const)
    {
        Watch<Listeners...>(entity(), [this, skill, isSet] {
            host::ObjectRef& shown = shown_[skill];
            if ((entity().*isSet)() == bool(shown)) return;
            if (shown) return std::exchange(shown, {})->get<LastingEffect>()->End();
            const std::string& effect = GetActiveSkillConfig(contexts().game, skill).Effect;
            shown = host::Instantiate(*host::FindTemplate(effect), &object());
            shown->get<LastingEffect>()->Begin(entity());
        });
    }

private:
    std::map<ActiveSkill, host::ObjectRef> shown_;
};

class UnitActiveSkilleEffectView final : public EffectBearerView {
    void Setup() override
    {
        Mirror<IFrozenListener, IFrozenRemovedListener>(ActiveSkill::Freeze, &GameEntity::isFrozen);
        Mirror<IPetrifiedListener>(ActiveSkill::Medusa, &GameEntity::isPetrified);
        Mirror<IHealingListener, IHealingRemovedListener>(ActiveSkill::Heal, &GameEntity::isHealing);
        Mirror<IPossessedListener, IPossessedRemovedListener>(ActiveSkill::Possess, &GameEntity::isPossessed);
        Mirror<IMoraleActiveListener, IMoraleActiveRemovedListener>(ActiveSkill::Morale, &GameEntity::isMoraleActive);
        Mirror<IVengeanceListener, IVengeanceRemovedListener>(ActiveSkill::Vengeance, &GameEntity::isVengeance);
    }
};

class BaseActiveSkilleEffectView final : public EffectBearerView {
    void Setup() override
    {
        Mirror<IVengeanceListener, IVengeanceRemovedListener>(ActiveSkill::Vengeance, &GameEntity::isVengeance);
    }
};

HOST_BEHAVIOUR(SkillEffectView);
HOST_BEHAVIOUR(VengeanceSkillEffectView);
HOST_BEHAVIOUR(UnitActiveSkilleEffectView);
HOST_BEHAVIOUR(BaseActiveSkilleEffectView);

} // namespace
