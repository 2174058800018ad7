// Champion: all soldiers give up their lives, and one hero with their whole strength appears in front of the gate.

#include "battle/combat/combat.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "config/unit_config.h"
#include "host/world/puppet.h"
#include "skills/active/kinds/kinds.h"
#include "skills/ornaments.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

// Adds up the strength of the player's soldiers and puts it into one new unit at this place. The
// cast spends the skill; the merge reads the soldiers while they still live, sends a spirit off
// from each and spawns the champion at once, but held back. From then on two kinds of timeline do
// the work: each spirit's kills its soldier, and the light's releases the champion. The skill's
// timer is the length that the light reports.
constexpr host::Vec2 kChampionPlace{-7, 0};

/// The spirit of one soldier: it leaves the soldier, who dies, and flies to the champion.
class ChampionSkillEffectView final : public GamePrismView {
public:
    // Everything hangs on one timeline that starts after `delay` and ends by destroying the
    // spirit's own entity. The soldier shrinks to half its size in the first quarter of the flight
    // and dies just after that: with a delay of 0.3 and a duration of 1, it is small at 0.55 and
    // dead at 0.56.
    void Leave(GameEntity& soldier, float delay)
    {
        constexpr float kShrink = 0.25f, kDeath = 0.26f; // of the flight
        constexpr float kFade = 0.2f;
        const host::Vec2 start = object().position();
        const auto fly = [this, start](float t) {
            // The added height is 0 at both ends and `height_` at t = 0.5, so the straight line
            // becomes an arc.
            object().SetPosition(host::Lerp(start, kChampionPlace, t) + host::Vec2{0, 4 * height_ * t * (1 - t)});
        };
        flight_ = host::Sequence(object())
                      .Wait(delay)
                      .Call([this] { essence_->SetActive(true); })
                      .Append(host::Change(object(), 0, 1, duration_, fly).With(host::Ease::Linear))
                      .Join(host::ScaleTo(*soldier.gameObjectLink(), 0.5f, duration_ * kShrink))
                      .Call([this] { AudioHelper::PlaySfx(clips_, volume_, randomPitch()); })
                      .Append(host::ScaleTo(*essence_, 0, kFade))
                      .Call([this] { entity().isDestroyed(true); })
                      .CallAt(delay + duration_ * kDeath, [unit = GameEntityRef(soldier)] {
                          // The soldier may fall in battle before its moment comes, so it is held
                          // by reference and checked first.
                          if (IsAliveUnit(unit)) unit->isDead(true);
                      });
    }

private:
    void Setup() override {}
    void Describe(host::Fields& f) override
    {
        f("Duration", duration_)("Height", height_)("Clips", clips_)("Volume", volume_);
    }

    host::Child<host::Object> essence_{*this, "EssenceObject"};
    float duration_ = 0;
    float height_ = 0;
    std::vector<host::AudioClip> clips_;
    float volume_ = 1;
    Motion flight_;
};

/// The column of light in which the champion appears. Until the light ends, the champion neither fights nor is
/// attacked.
class ChampionSpawnEffectView final : public GamePrismView {
public:
    /// Returns how long it takes.
    float Shape(GameEntity& champion, float gathering)
    {
        constexpr float kLightUp = 0.25f, kEarliestRelease = 0.5f, kDim = 0.3f;
        host::Puppet& puppet = PuppetOf(champion);
        puppet.Cancel(); // a champion doesn't play the spawn clip of other units
        puppet.color.a = 0;
        puppet.object().SetScale(0.5f);
        sparks_->Play();

        // The champion is fully visible after `kLightUp + gathering`, but is never released before
        // 0.5. A gathering of 0.15 gives 0.4 and is raised to 0.5; one of 1.5 gives 1.75.
        const float release = std::max(kEarliestRelease, kLightUp + gathering);
        shaping_ = host::Sequence(object())
                       .Append(host::FadeTo(*shine_, 1, kLightUp))
                       .Append(host::FadeTo(puppet, 1, gathering))
                       .Join(host::ScaleTo(puppet.object(), 1, gathering))
                       .CallAt(release, [this, unit = GameEntityRef(champion)] { Release(unit); })
                       .Insert(release, host::FadeTo(*shine_, 0, kDim))
                       .CallAt(release + sparks_->lifetime(), [this] { entity().isDestroyed(true); });
        // This ends with the dimming of the light. The entity itself stays until the last sparks
        // have lived out their time.
        return release + kDim;
    }

private:
    void Setup() override {}
    void Release(const GameEntityRef& champion)
    {
        sparks_->Stop();
        // The sparks have to stop in any case; the rest needs a living champion.
        if (!IsAliveUnit(champion)) return;
        champion->isIgnore(false);
        UpdateHold(*champion.get());
        BreakOffAttack(*champion.get());
        AudioHelper::PlaySfx(SkillSounds(contexts().game).ChampionSkill[1]);
    }

    host::Child<host::Graphic> shine_{*this, "Shine"};
    host::Child<host::Particles> sparks_{*this, "SpawnParticles"};
    Motion shaping_;
};

HOST_BEHAVIOUR(ChampionSkillEffectView);
HOST_BEHAVIOUR(ChampionSpawnEffectView);

// Without soldiers it returns before `Spend`, so the skill is not used up.
void CastChampion(GameContext& game, GameEntity& skill)
{
    if (GetSoldiers(game).isEmpty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).ChampionSkill[0]);
    Spend(skill);
}

void MergeSoldiers(GameContext& game, GameEntity& skill)
{
    constexpr float kApart = 0.15f, kLongestGathering = 1.5f, kHpBonus = 1.1f, kMass = 3;
    const UnitConfig& config = *host::LoadConfig<UnitConfig>("ChampionUnitConfig");
    const auto speed = float(GetBattleSpeed(game));
    UnitStrength strength{.Hp = config.Hp,
                          .Damage = config.Damage,
                          .MoveSpeed = speed * config.MoveSpeed,
                          .Mass = kMass,
                          .AttackSpeedMulti = speed};

    // Up to ten soldiers leave 0.15 apart. More of them share 1.5 seconds, so 30 soldiers leave
    // 0.05 apart.
    const float apart = std::min(kApart, kLongestGathering / float(GetSoldiers(game).size()));
    float delay = 0;
    for (GameEntity& soldier : GetSoldiers(game)) {
        const int32_t spirits = soldier.isMultiSpawn() ? 2 : 1; // a soldier that is about to split counts twice
        strength.Hp += spirits * soldier.hp();
        strength.Damage += spirits * soldier.baseDamage();
        strength.FoodCost += spirits * soldier.foodCostOr(0);
        soldier.TryRemoveFoodCost(); // it can't be recovered twice
        soldier.isMovementDisabled(true);
        soldier.isPending(true); // so that Clone leaves this soldier alone
        AddPrefab(CreateBattleSessionEntity(game), GetEffect(game, ActiveSkill::Champion), PlaceOf(soldier))
            .get<ChampionSkillEffectView>()
            ->Leave(soldier, delay);
        delay += apart;
    }
    // The bonus comes after the sum, so it covers the champion's own hit points too: 100 from the
    // config and 200 from soldiers make 330. The skill's value raises the damage only.
    strength.Hp *= double(kHpBonus);
    strength.Damage *= ValueOf(skill);

    GameEntity& champion = SpawnUnit(game.contexts(), kChampionPlace, config, strength, true);
    champion.isChampion(true);
    // Together with the two flags below, this holds the champion back until `Release`.
    champion.isIgnore(true);
    champion.isMovementDisabled(true);
    champion.isAttackDisabled(true);
    host::Object& light = AddPrefab(CreateBattleSessionEntity(game), "ChampionSpawnEffect", kChampionPlace);
    // After the loop `delay` is the number of soldiers times `apart`. Ten soldiers give a
    // gathering of 1.5, a release at 1.75 and a timer of 2.05.
    skill.AddTimer(light.get<ChampionSpawnEffectView>()->Shape(champion, delay));
}

} // namespace

ChampionActiveSkillFeature::ChampionActiveSkillFeature(Contexts& contexts)
    : SkillFeature(contexts, ActiveSkill::Champion)
{
    OnActivate("ChampionActivateSystem", CastChampion);
    OnActive("ChampionEffectSystem", MergeSoldiers);
    OnTimeUp("ChampionDeactivateSystem");
}
