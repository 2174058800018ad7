// PredatorMissile: a mark appears in the middle of the road, and after a countdown a rocket strikes it.

#include "app/camera.h"
#include "battle/combat/combat.h"
#include "battle/flow/battle_speed.h"
#include "skills/active/kinds/kinds.h"
#include "skills/ornaments.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

// There is no search for a target: the missile strikes a fixed place, so it can be cast on an
// empty field.
void CastMissile(GameContext& game, GameEntity& skill)
{
    AudioHelper::PlaySfx(SkillSounds(game).MeteoritesUse);
    Spend(skill);
}

void LaunchMissile(GameContext& game, GameEntity& skill)
{
    // From here the missile's entity carries the attack alone, and the skill has nothing more to
    // do.
    skill.isActive(false);
    GameEntity& missile = CreateBattleSessionEntity(game);
    missile.isPredatorMissile(true);
    // This stays at the default place, where the strike will later happen. Only the picture of the
    // rocket flies, as a child of the view.
    missile.AddPosition({});
    AddPrefab(missile, "Predator Missile");
}

class MissileTargetView final : public host::Behaviour {
public:
    void Appear() { GrowFromNothing(object(), kSeconds); }
    /// Starts the last warning.
    void Activate()
    {
        host::ColorTo(*missileTarget_, activeColor_, kSeconds);
        host::FadeTo(*glow_, 0.75f, kSeconds);
    }
    void Describe(host::Fields& f) override { f("ActiveColor", activeColor_); }

private:
    static constexpr float kSeconds = 0.25f;
    host::Child<host::Graphic> missileTarget_{*this, "MissileTarget"};
    host::Child<host::Graphic> glow_{*this, "Glow"};
    host::Color activeColor_;
};

/// Counts down, flies, and reports `Landed`.
class PredatorMissileView final : public GamePrismView {
    void Setup() override
    {
        using host::Ease;
        // Together they make 3 seconds before the rocket starts, or 1.5 at double battle speed,
        // since the speed applies to the whole sequence.
        constexpr float kCountdown = 2.55f, kWarning = 0.45f;
        AudioHelper::PlaySfx(SkillSounds(contexts().game).PredatorMissileSkill);
        target_->Appear();
        missile_->SetPosition(startPosition_);
        // The path is a straight line to the mark, so turning the rocket once is enough.
        missile_->SetRotation(GetStraightRotation(startPosition_, {}));
        // The shadow starts on the ground under the rocket. It moves to the mark with the same
        // duration and ease as the rocket, which keeps it underneath all the way, and it grows as
        // the rocket comes down.
        shadow_->SetPosition({startPosition_.x, 0});
        flight_ = host::Sequence(object())
                      .Wait(kCountdown)
                      .Call([this] { target_->Activate(); })
                      .Wait(kWarning)
                      .Call([this] { Ignite(); })
                      .Append(host::MoveTo(*missile_, {}, duration_).With(Ease::InSine))
                      .Join(host::MoveXTo(*shadow_, 0, duration_).With(Ease::InSine))
                      .Join(GrowFromNothing(*shadow_, duration_).With(Ease::Linear))
                      .Call([this] { Land(); })
                      .Speed(float(GetBattleSpeed(contexts().game)));
    }
    // Runs at the end of the warning, just before the flight is played.
    void Ignite()
    {
        missile_->SetActive(true);
        tail_->Play();
    }
    void Land()
    {
        AudioHelper::PlaySfx(SkillSounds(contexts().game).MeteoriteImpact);
        // The view does no damage itself. The flag hands over to PredatorMissileLandedSystem,
        // which strikes and then removes the entity.
        entity().isLanded(true);
    }
    void Describe(host::Fields& f) override { f("StartPosition", startPosition_)("Duration", duration_); }

    host::Child<MissileTargetView> target_{*this, "Target"};
    host::Child<host::Object> missile_{*this, "Missile"};
    host::Child<host::Particles> tail_{*this, "Tail"};
    host::Child<host::Object> shadow_{*this, "Shadow"};
    host::Vec2 startPosition_; // from the mark
    float duration_ = 0;       // of the flight
    Motion flight_;
};

HOST_BEHAVIOUR(MissileTargetView);
HOST_BEHAVIOUR(PredatorMissileView);

struct PredatorMissileLandedSystem final : GameReaction {
    explicit PredatorMissileLandedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Landed())) {}
    // `Landed` alone is not enough; the entity must also be a predator missile.
    bool Accepts(const GameEntity& entity) const override { return entity.isPredatorMissile(); }
    void Execute(GameEntities missiles) override
    {
        constexpr float kRadius = 3;
        // The shake and the haptic come once for the batch, even if several missiles land
        // together.
        CameraShake(game, 0.5f, 0.5f);
        AudioHelper::PlayHaptic(HapticFeedback::HeavyImpact);
        for (GameEntity* missile : missiles) {
            // The hit becomes an entity of its own with a copy of the place, so it doesn't depend
            // on the missile, which is removed next. If the session has just ended, DamageOf gives
            // 0.
            StrikeArea(game, missile->position(), kRadius, DamageOf(game, ActiveSkill::PredatorMissile),
                       GetEffect(game, ActiveSkill::PredatorMissile));
            missile->isDestroyed(true);
        }
    }
};

} // namespace

PredatorMissileActiveSkillFeature::PredatorMissileActiveSkillFeature(Contexts& contexts)
    : SkillFeature(contexts, ActiveSkill::PredatorMissile)
{
    OnActivate("PredatorMissileActivateSystem", CastMissile);
    OnActive("PredatorMissileEffectSystem", LaunchMissile);
    Add<PredatorMissileLandedSystem>(contexts);
}
