// BlackHole: a vortex sucks the enemies into the middle of the road, and bursts.

#include "app/camera.h"
#include "battle/units/units.h"
#include "host/clock.h"
#include "host/world/particles.h"
#include "skills/active/kinds/kinds.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

constexpr host::Vec2 kVortexPlace{0, 1.5f};
constexpr host::Vec2 kVortexFoot{0, 0.5f}; // the point to which it pulls the feet
constexpr float kVortexReach = 10;         // its force gets weaker with the distance, and ends here

// Cast, opening, pull, burst and squeeze all take their enemies from this group, so a change here
// changes them together.
ecs::Group<GameEntity>& PreyOfVortex(GameContext& game)
{
    return UnitsOf(game, GameMatcher::Enemy(), {GameMatcher::Boss()});
}

void CastBlackHole(GameContext& game, GameEntity& skill)
{
    constexpr double kSeconds = 3; // at any speed of the battle
    // Without prey it returns before Spend, so the skill stays ready and its bubble shakes.
    if (PreyOfVortex(game).isEmpty()) return;
    Spend(skill);
    skill.AddTimer(kSeconds);
}

void OpenVortex(GameContext& game, GameEntity&)
{
    for (GameEntity& enemy : PreyOfVortex(game)) enemy.isMovementDisabled(true);
    CameraShake(game, 0.1f, 0.5f);
    // This entity carries only the picture and sound of the vortex. BlackHoleView marks it
    // destroyed once the explosion has faded.
    GameEntity& vortex = CreateBattleSessionEntity(game);
    vortex.AddPosition(kVortexPlace);
    AddPrefab(vortex, GetEffect(game, ActiveSkill::BlackHole), kVortexPlace);
}

/// Closes when the skill's timer ends, also when a change of the battle's speed moves that end.
class BlackHoleView final : public GamePrismView {
    // The values index the BlackHoleSkill sounds, so their order must match the order of that
    // list.
    enum Sound : size_t { Opening, Closing, Burst };

    void Setup() override
    {
        constexpr float kSeconds = 0.25f;
        Play(Opening);
        // The hum is played directly on its own source and not through AudioHelper, so muting has
        // to be checked here.
        if (!contexts().audio.isMuteAudio()) hum_->Play();
        pull_->Play();
        opening_ = host::ScaleTo(*blackHoles_, 1, kSeconds).With(host::Ease::InOutSine);
        GameEntity& skill = *contexts().game.GetEntityWithActiveSkill(ActiveSkill::BlackHole);
        // Each new timer value plans the closing again from the seconds now left. Without a timer
        // the planned sequence is left alone, so that it can play out.
        Watch<IGameTimerListener>(skill, [&] {
            if (skill.hasTimer()) CloseIn(float(skill.timer()));
        });
    }
    // Plans everything backwards from the burst. With 3 seconds left it waits 2.7, swells for 0.12
    // and collapses for 0.18, so Explode comes at 3.0. With less than 0.3 left the wait is 0, and
    // the burst comes after the 0.3 seconds that swelling and collapsing take.
    void CloseIn(float seconds)
    {
        constexpr float kLastGulp = 1.25f, kSwell = 0.12f, kCollapse = 0.18f, kWave = 0.2f, kWaveScale = 4;
        // The closing sound and the fading of the hum fill the last 1.25 seconds: with 3 left they
        // start at 1.75. With only 1 left they start at once, and the minimum keeps that start
        // from being negative.
        const float gulp = std::min(kLastGulp, seconds);
        closing_ = host::Sequence(object())
                       .Wait(std::max(seconds - kSwell - kCollapse, 0.f))
                       .Append(host::ScaleTo(*blackHoles_, 1.2f, kSwell).With(host::Ease::InOutSine))
                       .Append(host::ScaleTo(*blackHoles_, 0, kCollapse).With(host::Ease::InSine))
                       .Call([this] { Explode(); })
                       .Append(host::ScaleTo(shockWave_->object(), kWaveScale, kWave))
                       .Join(host::FadeTo(*shockWave_, 0, 2 * kWave).With(host::Ease::InQuad))
                       .Wait(explosion_->lifetime())
                       .Call([this] { entity().isDestroyed(true); })
                       .CallAt(seconds - gulp, [this] { Play(Closing); })
                       .Insert(seconds - gulp, host::Change(object(), hum_->volume(), 0, gulp,
                                                            [this](float volume) { hum_->SetVolume(volume); }));
    }
    // Picture and sound only. Push and damage come from BurstVortex when the skill's time is up,
    // and the two coincide because CloseIn aims at the same moment.
    void Explode()
    {
        blackHoles_->SetActive(false);
        explosion_->Play();
        Play(Burst);
    }
    void Play(Sound sound) const { AudioHelper::PlaySfx(SkillSounds(contexts().game).BlackHoleSkill[sound]); }

    host::Child<host::AudioSource> hum_{*this, "."};
    host::Child<host::Object> blackHoles_{*this, "BlackHoles"};
    host::Child<host::Particles> pull_{*this, "Pull"};
    host::Child<host::Graphic> shockWave_{*this, "ShockWave"};
    host::Child<host::Particles> explosion_{*this, "Explosion"};
    Motion opening_, closing_;
};

HOST_BEHAVIOUR(BlackHoleView);

/// Pulls the enemies in on a spiral.
struct BlackHoleActiveSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        constexpr float kWeakest = 2, kStrongest = 9, kSwirl = 0.5f;
        if (!IsActing(game, ActiveSkill::BlackHole)) return;
        for (const GameEntity& enemy : PreyOfVortex(game)) {
            const host::Vec2 way = kVortexFoot - PlaceOf(enemy);
            // At distance 4 the strength is 6, and squared below it gives 36. Within distance 1 it
            // stays at 9, or 81 squared, and from 8 outwards it stays at 2, so even the farthest
            // enemy is still drawn in slowly.
            const float strength = std::clamp(kVortexReach - host::GetLength(way), kWeakest, kStrongest);
            // Adds half of the way turned by a right angle, which bends the pull into a spiral: a
            // way of (2, 0) becomes (2, 1). Normalizing leaves the force to the strength alone.
            const host::Vec2 direction = host::Normalized(way + kSwirl * host::Vec2{-way.y, way.x});
            // Scaled by the frame's time because it is applied in each frame; otherwise a higher
            // frame rate would pull harder.
            enemy.rigidbody()->AddImpulse(direction * (strength * strength * host::clock().delta()));
        }
    }
};

void BurstVortex(GameContext& game, GameEntity& skill)
{
    constexpr float kRadius = 2.5f;
    skill.isComplete(true);
    CameraShake(game, 0.3f, 0.2f);
    for (GameEntity& enemy : PreyOfVortex(game)) {
        UpdateHold(enemy);
        const host::Vec2 way = PlaceOf(enemy) - kVortexFoot;
        // Pushes outwards once, hence without the frame's time: 9 at distance 1, 6 at distance 4.
        // The maximum stops at 0 from distance 10 on, where a negative force would pull enemies
        // back in.
        enemy.rigidbody()->AddImpulse(host::Normalized(way) * std::max(kVortexReach - host::GetLength(way), 0.f));
    }
    // The damage has its own radius of 2.5, far smaller than the reach of the push.
    StrikeArea(game, {}, kRadius, DamageOf(game, ActiveSkill::BlackHole));
}

/// Near the vortex bodies are slimmer, so that they all fit in. Afterwards they grow back.
struct BlackHoleEnemyColliderSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        if (IsActing(game, ActiveSkill::BlackHole))
            for (GameEntity& enemy : PreyOfVortex(game)) Squeeze(enemy);
        else
            for (GameEntity& unit : squeezed_) Restore(unit);
    }
    static void Squeeze(GameEntity& unit)
    {
        constexpr float kWithin = 3, kSlimmest = 0.5f;
        // The part falls with the distance, but not below half. A unit of radius 0.4 gets 0.28 at
        // distance 2.1 and 0.2 at 1.5 or nearer. From 3 outwards the part is 1 or more and the
        // unit is left as it is.
        const float part = std::max(host::Distance(PlaceOf(unit), kVortexPlace) / kWithin, kSlimmest);
        if (part < 1) unit.ReplaceColliderRadius(unit.unitRadius(), unit.unitRadius() * part);
    }
    static void Restore(GameEntity& unit)
    {
        const auto [original, current] = unit.colliderRadius();
        // The component goes one frame after the full radius was set. Removing it at once would
        // skip that last change, and the collider, which follows the changes, would stay a little
        // too slim.
        if (current >= original) return unit.RemoveColliderRadius();
        // Grows by one unit of length per second, so from 0.2 back to 0.4 takes about 0.2 seconds.
        // The minimum ends it exactly at the original radius.
        unit.ReplaceColliderRadius(original, std::min(current + host::clock().delta(), original));
    }
    // Chosen by the component and not by PreyOfVortex, so a unit that has left the prey in the
    // meantime still grows back.
    ecs::Group<GameEntity>& squeezed_ = game.GetGroup(GameMatcher::ColliderRadius());
};

class UnitColliderView final : public GamePrismView {
    void Setup() override
    {
        Listen<IColliderRadiusListener>([this] { collider_->SetRadius(entity().colliderRadius().CurrentRadius); });
    }
    host::Child<host::CircleCollider> collider_{*this, "."};
};

HOST_BEHAVIOUR(UnitColliderView);

} // namespace

BlackHoleActiveSkillFeature::BlackHoleActiveSkillFeature(Contexts& contexts)
    : SkillFeature(contexts, ActiveSkill::BlackHole)
{
    // The lines follow a cast: it sets the timer, the vortex opens, pulls in each frame and bursts
    // when the time is up. The collider system must go on running after that, since it restores
    // the bodies only while the skill is not acting.
    OnActivate("BlackHoleActivateSystem", CastBlackHole);
    OnActive("BlackHoleEffectSystem", OpenVortex);
    Add<BlackHoleActiveSystem>(contexts);
    OnTimeUp("BlackHoleCompleteSystem", BurstVortex);
    Add<BlackHoleEnemyColliderSystem>(contexts);
}
