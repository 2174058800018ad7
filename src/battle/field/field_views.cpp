// Field views: the landscape of a battle and the strongholds, as the player sees them.

#include "app/camera.h"
#include "battle/field/layers.h"
#include "host/scene/tween.h"
#include "host/world/battlefield.h"
#include "host/world/particles.h"
#include "host/world/stronghold.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/view.h"

namespace {

constexpr float kFallVolume = 0.7f;

/// Hides its object while the entity is `Hidden`.
class HideView final : public GamePrismView {
    void Setup() override
    {
        Watch<IHiddenListener, IHiddenRemovedListener>([this] { Refresh(); });
    }
    void Refresh() { object().SetActive(!entity().isHidden()); }
};

HOST_BEHAVIOUR(HideView);

/// Shots that leave the field touch its bounds. Its verges keep a crowd on the road, and in the graveyard, where
/// zombies rise beside it, on the screen.
class MapView final : public GamePrismView {
    void Setup() override
    {
        bounds_->SetLayer(layers::OutOfBounds);
        verges_->SetLayer(layers::PlayerBaseInside);
    }
    host::Child<host::PolygonCollider> bounds_{*this, "Bounds"};
    host::Child<host::PolygonCollider> verges_{*this, "Verges"};
};

HOST_BEHAVIOUR(MapView);

/// Turns the stronghold to its enemies. Its template has the outline of its body, the walls along the road, and the
/// display of its hit points, which hangs at the top of the screen while it is fought for.
class BaseView final : public GamePrismView {
    void Setup() override
    {
        const bool isPlayer = entity().isPlayer();
        object().SetScale({isPlayer ? 1.f : -1.f, 1});
        // At home nobody runs into it. As a body, it would make the next battle depend on the shape of the window.
        object().get<host::Body>()->SetSimulated(!entity().isMapPreview());
        if (isPlayer && entity().isMapPreview()) Watch<IAnyDynamicScreenSizeListener>([this] { StandAtHome(); });
        body_->SetLayer(isPlayer ? layers::PlayerBase : layers::EnemyBase);
        pathWalls_->SetLayer(isPlayer ? layers::PlayerBaseInside : layers::EnemyBaseInside);
        entity().AddRigidbody(object().get<host::Body>());
        if (entity().isMapPreview()) return;
        Listen<IDeadListener>([this] {
            constexpr float kHeight = 5.6f;
            WatchFall(contexts().game, object().position().x, kHeight);
        });
        if (contexts().ui.hasSafeAreaParent()) ShowHp();
        if (isPlayer) PopUp();
    }
    void Cleanup() override
    {
        if (hpShown_) hpShown_->Destroy();
        if (entity().isDead()) WatchField(contexts().game);
    }

    /// On the home screen the player's own stronghold stands in the middle. It keeps its distance from the army, which
    /// belongs to the interface.
    void StandAtHome()
    {
        constexpr host::Vec2 kPlace{-0.6f, 0.5f}, kMiddle = host::Battlefield::kViewCenter;
        constexpr float kScale = 1.5f;
        const float size = InterfaceSize(contexts().game);
        object().SetScale(kScale * size);
        object().SetPosition(kMiddle + (kPlace - kMiddle) * size);
    }
    /// Rises like a page of a pop-up book. The enemy's stronghold was already there on the home screen.
    void PopUp()
    {
        constexpr float kFlat = 0.3f, kSeconds = 0.4f;
        const auto show = [this](float height) { stronghold_->SetPose({.scaleY = height}); };
        show(kFlat);
        host::Change(object(), kFlat, 1, kSeconds, show).With(host::Ease::OutBack);
        host::PlayEffect("spawn", object().position() + host::Vec2{1.5f, -2.2f}).size = 1.6f;
    }
    void ShowHp()
    {
        Listen<IAnyActiveBattleRemovedListener>([this] { host::FadeTo(*hpView_, 0, 0.3f); });
        hpShown_ = hpView_->object();
        hpShown_->SetParent(contexts().ui.safeAreaParent().get());
        hpShown_->SetSiblingIndex(0);
        hpShown_->SetActive(true);
    }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    host::Child<host::PolygonCollider> body_{*this, "."};
    host::Child<host::PolygonCollider> pathWalls_{*this, "PathWalls"};
    host::Child<host::CanvasGroup> hpView_{*this, "HpView"};
    host::ObjectRef hpShown_; // no longer below the stronghold
};

HOST_BEHAVIOUR(BaseView);

/// Lights up at every hit, and falls into disrepair below half of its hit points.
class BaseHitView final : public GamePrismView {
    void Setup() override
    {
        Listen<IProcessedHitDamageListener>([this] {
            flash_ = host::Change(object(), 0.4f, 0, 0.2f, [this](float strength) { stronghold_->SetFlash(strength); });
        });
        Listen<IHpListener>([this] { ShowState(); });
    }
    void ShowState()
    {
        const GameEntity& base = entity();
        if (base.isDead()) return;
        const bool isDamaged = base.hp() < base.maxHp() / 2;
        if (isDamaged == std::exchange(isDamaged_, isDamaged)) return;
        stronghold_->SetState(isDamaged ? host::Stronghold::State::Damaged : host::Stronghold::State::Intact);
    }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    Motion flash_;
    bool isDamaged_ = false;
};

HOST_BEHAVIOUR(BaseHitView);

/// Shakes and sinks into its own dust.
class SimpleBaseDestructionView final : public GamePrismView {
    void Setup() override
    {
        Listen<IDeadListener>([this] { Fall(); });
    }
    void Fall()
    {
        constexpr float kSeconds = 2.2f;
        constexpr host::Vec2 kFoot{0.2f, -2};
        host::PlayEffect("base_fall", object().position());
        host::PlayEffect("base_sink", object().position() + kFoot).Repeat(0.12f, kSeconds);
        fall_ = host::Change(object(), 0, 1, kSeconds, [this](float part) { stronghold_->SetFall(part); })
                    .With(host::Ease::Linear)
                    .OnStart([this] {
                        AudioHelper::PlaySfx(contexts().game.audioConfig()->SfxConfig.BaseDestroyedClips, kFallVolume);
                    });
    }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    Motion fall_;
};

HOST_BEHAVIOUR(SimpleBaseDestructionView);

/// Falls as a clip of the rig says. At the clip's hit dust and stars rise.
class AnimatorBaseDestructionView final : public GamePrismView {
    void Describe(host::Fields& f) override { f("Clip", clip_)("CustomSfx", customSfx_); }
    void Setup() override
    {
        Listen<IDeadListener>([this] { Fall(); });
    }
    void Fall()
    {
        const host::PuppetClip& clip = host::rig().GetClip(clip_);
        const auto show = [this, &clip](float time) {
            host::Pose pose;
            clip.Apply(time, pose);
            stronghold_->SetPose(pose[host::kRootPart]);
        };
        fall_ = host::Sequence(object())
                    .Append(host::Change(object(), 0, clip.length, clip.length, show).With(host::Ease::Linear))
                    .CallAt(clip.hit.value_or(0), [this] {
                        host::PlayEffect("base_fall", object().position());
                        host::PlayEffect("triumph", object().position());
                        CameraShake(contexts().game, 0.35f, 0.5f);
                    });
        if (customSfx_)
            AudioHelper::PlaySfx(customSfx_, kFallVolume);
        else
            AudioHelper::PlaySfx(contexts().game.audioConfig()->SfxConfig.BaseDestroyedClips, kFallVolume);
    }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    std::string clip_;
    host::AudioClip customSfx_;
    Motion fall_;
};

HOST_BEHAVIOUR(AnimatorBaseDestructionView);

} // namespace
