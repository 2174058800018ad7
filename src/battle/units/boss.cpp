/*
 * Runs a boss's attacks from choice to effect, and draws its fall. BossAttackSystem picks the next
 * entry of the configured sequence and stores it as the current attack, from which BossView takes
 * the clip, its length and the point of the blow. FighterView plays that clip on wind-up and, at
 * the clip's hit, writes the place of the attack; ExecuteBossAttack then turns the attack into a
 * damage area or minions there. The current attack must therefore be set before the wind-up
 * begins.
 */
#include "battle/units/boss.h"

#include "app/camera.h"
#include "battle/combat/combat.h"
#include "battle/dungeons/bosses_balancing.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/fighter_view.h"
#include "battle/units/units.h"
#include "config/boss_config.h"
#include "ecs/bases.h"
#include "host/errors.h"
#include "host/random.h"
#include "host/world/particles.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

const host::PuppetClip& ClipOf(const AttackContainer& attack) { return host::rig().GetClip(attack.OverrideController); }

/// Chooses the next attack as soon as the last one is over.
struct BossAttackSystem final : GameReaction {
    // Boss being added brings the first attack, and each end of the timer a later one.
    explicit BossAttackSystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::Timer()), Added(GameMatcher::Boss()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // A timer that ends during a wind-up is passed over: changing the current attack then
        // would change the clip and the damage of a blow already under way.
        return entity.isBoss() && entity.hasUnitType() && entity.hasBossConfig() && !entity.hasTimer() &&
               !entity.isWindingUpAttack();
    }
    void Execute(GameEntities bosses) override
    {
        for (GameEntity* boss : bosses) {
            const BossConfig& config = *boss->bossConfig();
            const auto count = int32_t(config.AttackSequence.size());
            // Walks through the sequence and wraps: with three entries the index goes 0, 1, 2, 0.
            const int32_t next = boss->hasCurrentAttack() ? (boss->currentAttack().Index + 1) % count : 0;
            // Two lookups: the sequence holds indices into Attacks, so one attack can occur in it
            // several times. An empty sequence or a wrong index throws here.
            const AttackContainer& attack = config.Attacks.at(size_t(config.AttackSequence.at(size_t(next))));
            // The entity keeps a pointer into the config, which has to outlive the current attack.
            boss->ReplaceCurrentAttack(next, &attack);
            boss->ReplaceBaseAttackCooldown(GetAttackDuration(attack));
        }
    }
};

// Builds the part that both area attacks share; the caller adds what makes it a single hit or a
// lasting one. A base damage of 100 with a multiplier of 1.5 gives 150.
GameEntity& CreateBossArea(GameEntity& boss, const AttackContainer& attack)
{
    GameEntity& area =
        CreateDamageSource(boss, boss.attackExecutePosition(), boss.baseDamage() * double(attack.DamageMulti));
    area.AddAttackRadius(attack.ImpactRadius);
    area.canHitBase(attack.CanHitBase);
    if (!attack.ImpactExplosionPrefab.empty()) area.AddPrefabId(attack.ImpactExplosionPrefab);
    return area;
}

void SpawnMinions(const GameEntity& boss, const AttackContainer& attack)
{
    constexpr float kRoad = 2; // they don't appear farther from its middle
    Contexts& contexts = boss.context().contexts();
    GameContext& game = contexts.game;
    // Levels count from 1 and difficulty from 0. The Bosses dungeon proxy must exist, as it is
    // dereferenced unchecked.
    const int32_t difficulty = game.GetEntityWithDungeonProxy(DungeonType::Bosses)->level() - 1;
    UnitStrength strength;
    strength.Hp = BossesBalancing::GetBossHpMulti(game, difficulty) * attack.UnitConfig->Hp;
    strength.Damage = BossesBalancing::GetBossDmgMulti(game, difficulty) * attack.UnitConfig->Damage;
    strength.MoveSpeed = float(GetTotalSpeed(game, {StatType::MovementSpeed}));
    strength.AttackSpeedMulti = float(GetBattleSpeed(game));

    for (int32_t i = 0; i < attack.Count; ++i) {
        // The first one always appears at the top of the ring, each later one within a larger part of it.
        const float angle = host::random().Range(0.f, 2 * host::kPi * float(i) / float(attack.Count));
        // Angle 0 points up and a quarter turn points left. With four minions the second lands
        // between top and left, and the last anywhere in the first three quarters of the ring.
        host::Vec2 place =
            boss.attackExecutePosition() + host::Vec2{-std::sin(angle), std::cos(angle)} * attack.ImpactRadius;
        // Clamped before it becomes the move offset, so both agree. A place at height 3 is brought
        // to 2 and may then lie inside the ring.
        place.y = std::clamp(place.y, -kRoad, kRoad);
        strength.MoveOffset = place.y;
        SpawnUnit(contexts, place, *attack.UnitConfig, strength, boss.isPlayer()).isMinion(true);
    }
}

} // namespace

// Uses the clip's own length, without the attack speed multiplier that attackSeconds applies. A
// clip of 1.2 seconds and a rest of 2 give 3.2.
float GetAttackDuration(const AttackContainer& attack) { return ClipOf(attack).length + attack.RestTime; }

void ExecuteBossAttack(GameEntity& boss)
{
    const AttackContainer& attack = *boss.currentAttack().Attack;
    if (attack.ScreenShake) {
        CameraShake(GameOf(boss), 0.2f, 0.5f);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
    }
    switch (attack.AttackType) {
    case BossAttackType::AoeHit:
        CreateBossArea(boss, attack).isAoeHit(true);
        break;
    case BossAttackType::AoeDot: {
        GameEntity& area = CreateBossArea(boss, attack);
        // A faster battle shortens the interval: 0.5 seconds at speed 2 become 0.25.
        area.AddTimer(attack.IntervalTime / float(GetBattleSpeed(GameOf(area))));
        // Count is the number of loops here, but the number of minions for a Spawn attack.
        area.AddLoopCount(attack.Count);
        area.isDotProxy(true);
        break;
    }
    case BossAttackType::Spawn:
        SpawnMinions(boss, attack);
        break;
    default:
        // A new attack type needs its own case above, or it ends here.
        throw host::ArgumentOutOfRangeError("AttackType");
    }
    AudioHelper::PlaySfx(attack.AttackSfx, attack.AttackSfxVolume);
}

namespace {

/// Has several attacks, each with a clip of its own.
class BossView final : public FighterView {
    void Setup() override
    {
        FighterView::Setup();
        Listen<IDeadListener>([this] { Fall(); });
    }
    void Cleanup() override
    {
        if (entity().isDead()) WatchField(contexts().game);
    }
    std::string_view attackClip() const override
    {
        // Empty before the first attack is chosen; FighterView::IsAttack takes that as no attack.
        return entity().hasCurrentAttack() ? entity().currentAttack().Attack->OverrideController : std::string_view();
    }
    float attackSeconds() const override
    {
        // Needs a current attack. A clip of 1.2 seconds at multiplier 2 is played in 0.6.
        return ClipOf(*entity().currentAttack().Attack).length / entity().attackSpeedMultiplierOr(1);
    }
    host::Vec2 attackPoint() const override
    {
        // Compares addresses and not names, as FighterView::IsAttack does, so both lookups must
        // return the same stored clip.
        const bool isSecond = &ClipOf(*entity().currentAttack().Attack) == &puppet().unit().GetClip("attack2");
        return isSecond ? puppet().throwPoint() : puppet().attackPoint();
    }

    /// The boss falls, the ground shakes, and the body stays.
    void Fall()
    {
        puppet().Finish("death");
        puppet().look.shadow = false;
        CameraShake(contexts().game, 0.15f, 0.4f);
        if (!contexts().game.isActiveBattle()) // otherwise its minions still fight
            WatchFall(contexts().game, object().position().x, puppet().unit().height);
        // The impact waits for the hit moment of the clip; a clip without one gets no delay.
        host::DelayedCall(object(), puppet().clip().hit.value_or(0), [this] { HitGround(); });
    }
    void HitGround()
    {
        GameContext& game = contexts().game;
        puppet().look.lies = true;
        host::PlayEffect("boss_fall", {puppet().Bounds().center().x, object().position().y});
        CameraShake(game, 0.55f, 0.7f);
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.BaseDestroyedClips);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
    }
};

HOST_BEHAVIOUR(BossView);

} // namespace

// The system's type is local to this file, so CombatFeature adds it through this function.
void AddBossAttackSystem(ecs::Feature& combat, Contexts& contexts) { combat.Add<BossAttackSystem>(contexts); }
