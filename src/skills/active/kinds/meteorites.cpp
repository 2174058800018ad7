// Meteorites: twenty rocks fall on the road, one after the other, at random places.

#include "app/camera.h"
#include "battle/flow/battle_speed.h"
#include "host/random.h"
#include "skills/active/kinds/kinds.h"
#include "skills/ornaments.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

// Creates all the meteorites in one go and lets each run by itself from then on. The cast spends
// the skill; the effect step ends it and gives each entity a place and a growing delay. The view
// of each waits, falls and sets `Landed`, to which a reaction answers with the damage, and
// destroys the entity once the impact has faded. `Delay` has to be there before the view is added,
// because its setup reads it.
void CastMeteorites(GameContext& game, GameEntity& skill)
{
    AudioHelper::PlaySfx(SkillSounds(game).MeteoritesUse);
    Spend(skill);
}

void CallMeteorites(GameContext& game, GameEntity& skill)
{
    constexpr int kCount = 20; // its text says so
    constexpr float kApart = 0.5f;
    constexpr host::Vec2 kReach{8, 2};
    // The skill is over at once, while its rocks go on falling for some time without it.
    skill.isActive(false);
    for (int i = 0; i < kCount; ++i) {
        const host::Vec2 place{host::random().Range(-kReach.x, kReach.x), host::random().Range(-kReach.y, kReach.y)};
        GameEntity& meteorite = CreateBattleSessionEntity(game);
        meteorite.isMeteorite(true);
        // The first falls at once and the last after 19 * 0.5 = 9.5 seconds at normal battle
        // speed.
        meteorite.AddDelay(float(i) * kApart);
        meteorite.AddPosition(place);
        AddPrefab(meteorite, "MeteoriteView", place);
    }
}

/// Falls, and reports `Landed`.
class MeteoriteView final : public GamePrismView {
    void Setup() override
    {
        using host::Ease;
        constexpr float kFall = 1.2f, kAppear = 0.3f, kWave = 0.2f, kLinger = 1;
        constexpr host::Vec2 kWaveScale{3, 1.5f};
        // Angles are mere looks and come from `looksRandom`; the places, which decide who is hit,
        // come from `random`.
        const float angle = host::looksRandom().Range(0.f, 360.f);
        rock_->SetRotation(angle);
        // The joined steps start together with the fall: the shadow grows for all of its 1.2
        // seconds, the rock only for the first 0.3. The battle speed applies to the whole
        // sequence, so the delays between the rocks shrink with it too.
        fall_ = host::Sequence(object())
                    .Wait(entity().delay())
                    .Call([this] { Appear(); })
                    .Append(host::MoveTo(*falling_, {}, kFall).With(Ease::Linear))
                    .Join(GrowFromNothing(shadow_->object(), kFall).With(Ease::Linear))
                    .Join(host::TurnTo(*rock_, angle - host::looksRandom().Range(60.f, 90.f), kFall).With(Ease::InSine))
                    .Join(GrowFromNothing(*rock_, kAppear))
                    .Call([this] { Land(); })
                    .Append(host::ScaleTo(impactWave_->object(), kWaveScale, kWave))
                    .Join(host::FadeTo(*impactWave_, 0, kWave))
                    .Join(host::FadeTo(*shadow_, 0, kWave))
                    .Wait(kLinger)
                    .Call([this] { entity().isDestroyed(true); })
                    .Speed(float(GetBattleSpeed(contexts().game)));
    }
    void Appear()
    {
        falling_->SetActive(true);
        tail_->Play();
    }
    void Land()
    {
        rock_->SetActive(false);
        tail_->Stop();
        AudioHelper::PlaySfx(SkillSounds(contexts().game).MeteoriteImpact);
        // This is what brings the damage. The entity lives on for the wave and the linger, 1.2
        // seconds at normal speed, so the reaction still finds it and its position.
        entity().isLanded(true);
    }

    host::Child<host::Object> falling_{*this, "Falling"};
    // The same child as `falling_`, here as its particles.
    host::Child<host::Particles> tail_{*this, "Falling"};
    host::Child<host::Object> rock_{*this, "Rock"};
    host::Child<host::Graphic> shadow_{*this, "Shadow"};
    host::Child<host::Graphic> impactWave_{*this, "ImpactWave"};
    Motion fall_;
};

HOST_BEHAVIOUR(MeteoriteView);

struct MeteoriteLandedSystem final : GameReaction {
    explicit MeteoriteLandedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Landed())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isMeteorite(); }
    void Execute(GameEntities meteorites) override
    {
        constexpr float kRadius = 2;
        // Shake and haptic come once for a batch, even if several rocks land together.
        CameraShake(game, 0.1f, 0.1f);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
        for (const GameEntity* meteorite : meteorites)
            StrikeArea(game, meteorite->position(), kRadius, DamageOf(game, ActiveSkill::Meteorite),
                       GetEffect(game, ActiveSkill::Meteorite));
    }
};

} // namespace

// No step for a timer is needed, as the effect step clears `Active` itself.
MeteoritesActiveSkillFeature::MeteoritesActiveSkillFeature(Contexts& contexts)
    : SkillFeature(contexts, ActiveSkill::Meteorite)
{
    OnActivate("MeteoriteActivateSystem", CastMeteorites);
    OnActive("MeteoriteEffectSystem", CallMeteorites);
    Add<MeteoriteLandedSystem>(contexts);
}
