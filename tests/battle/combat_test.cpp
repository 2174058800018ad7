/*
 * Checks combat on a simulated battlefield, from choosing a target through attacks, shots and hits
 * to effects, skill triggers and damage numbers. The tests share a pattern: place units that stand
 * still, queue a hit, shot or effect, call Run so that the systems process it, then read hp or
 * flags. Nothing queued counts until Run, and Run(0) still advances the battle by a frame, which
 * the loops over frames rely on. Tests of chance script the random draws in the order in which the
 * systems take them. The last test plays whole battles and compares their results as text.
 */
#include "battle/combat/combat.h"

#include "battle/combat/combat_effects.h"
#include "battle/combat/damage_numbers.h"
#include "battle/combat/hit_points.h"
#include "battle/combat/triggers.h"
#include "battle/earnings/earnings.h"
#include "battle/flow/battle.h"
#include "config/rune_config.h"
#include "config/unit_config.h"
#include "host/data/preferences.h"
#include "host/random.h"
#include "host/scene/scene.h"
#include "host/widgets/text.h"
#include "host/world/particles.h"
#include "host/world/puppet.h"
#include "stats/stat_tree.h"
#include "support/battlefield.h"
#include "support/running_game.h"

namespace {

class Combat : public Battlefield {
protected:
    // The combat systems are added before the battle opens and starts, so they are in place from
    // its first frame.
    Combat()
    {
        systems.Add<CombatFeature>(contexts);
        systems.Add<HpFeature>(contexts);
        systems.Add<CombatEffectsFeature>(contexts);
        systems.Add<CombatEffectFeature>(contexts);
        Open();
        StartBattle();
    }

    /// A unit that neither moves nor attacks.
    GameEntity& Dummy(bool isPlayer, host::Vec2 position, double hp = 100)
    {
        // The 10 damage matters although the unit never attacks by itself: tests start its attack
        // by hand and expect 10 hp lost.
        GameEntity& unit = Spawn(isPlayer, position, {.Hp = hp, .Damage = 10});
        unit.isMovementDisabled(true);
        unit.isAttackDisabled(true);
        return unit;
    }
    // Raises a stat for the whole game through an entity of its own. Depending on the stat, 0.25
    // is stored as an increase of 0.25 or as a multiplier of 1.25. Run(0) lets the stat systems
    // take it in before the test goes on.
    void Raise(const StatId& stat, double factor)
    {
        GameEntity& source = game.CreateEntity();
        source.AddStatId(stat);
        if (IsIncreaseFactor(stat.StatType))
            source.AddIncreaseFactor(factor);
        else
            source.AddMultiplier(1 + factor);
        source.isApply(true);
        Run(0);
    }
    // Deals damage with a known attacker, unlike HitEntity with a null source, so that critical
    // strikes, life steal and attack triggers can respond. The hit has been processed on return,
    // and a killed victim must not be used afterwards.
    void Strike(GameEntity& attacker, GameEntity& victim, double damage)
    {
        CreateInstantImpactEntity(attacker, victim, PlaceOf(victim), damage);
        Run(0);
    }
    /// The damage numbers over the field.
    std::vector<std::string> labels()
    {
        std::vector<std::string> texts;
        // Texts that are inactive, themselves or through a parent, are skipped, so a number that
        // has faded out doesn't count even if its object still exists.
        for (host::Text* text : host::scene().root().findAll<host::Text>())
            if (text->object().name() == "DamageNumberText" && text->object().isActiveInHierarchy())
                texts.push_back(text->text());
        return texts;
    }
    // Call it only while that stronghold stands, as it dereferences the result of TryGetBase
    // unchecked.
    GameEntity& Base(bool isPlayer) { return *TryGetBase(game, isPlayer); }
};

// ---- Targets

TEST_F(Combat, TheNearestOpponentWithinSightIsTheTarget)
{
    // Reach and body sizes combine as the sides of a right triangle: a unit is within reach r if
    // its distance is below sqrt(r² + both²), where both is the sum of the two radii. Sight
    // reaches 8, hence the 64, and the attack radius of 1.5 gives the 2.25. Each limit is tried
    // 0.01 outside and 0.01 inside.
    GameEntity &unit = Dummy(true, {-4, 0}), &enemy = Dummy(false, {4.5f, 0});
    unit.ReplaceAttackRadius(1.5f);
    const float both = unit.unitRadius() + enemy.unitRadius();
    const struct {
        float distance;
        bool isTarget, isInRange;
    } cases[] = {{std::sqrt(64 + both * both) + 0.01f, false, false},
                 {std::sqrt(64 + both * both) - 0.01f, true, false},
                 {std::sqrt(2.25f + both * both) + 0.01f, true, false},
                 {std::sqrt(2.25f + both * both) - 0.01f, true, true}};
    for (const auto& each : cases) {
        enemy.rigidbody()->SetPosition({-4 + each.distance, 0});
        Run(0);
        EXPECT_EQ(unit.hasTarget(), each.isTarget) << each.distance;
        EXPECT_EQ(unit.isTargetInAttackRange(), each.isInRange) << each.distance;
    }
    // An ignored unit is no target even at close range, and the range flag must go together with
    // the target.
    enemy.isIgnore(true);
    Run(0);
    EXPECT_FALSE(unit.hasTarget() || unit.isTargetInAttackRange());
}

TEST_F(Combat, UnitsInAttackRangeComeBeforeTheStronghold)
{
    GameEntity& unit = Dummy(true, {7, 0}); // its wall is at 8.1
    unit.ReplaceAttackRadius(2);
    Run(0);
    EXPECT_EQ(unit.target(), Base(false));
    EXPECT_TRUE(unit.isTargetInAttackRange());

    // At distance 4 this enemy is in sight but beyond the attack radius of 2, so the stronghold,
    // whose wall is 1.1 away, stays the target. At distance 2 the body radii bring it into range,
    // and it takes over.
    GameEntity& far = Dummy(false, {3, 0});
    Run(0);
    EXPECT_EQ(unit.target(), Base(false));
    far.rigidbody()->SetPosition({5, 0});
    Run(0);
    EXPECT_EQ(unit.target(), far);
}

TEST_F(Combat, WindUpKeepsItsTargetWhileInRange)
{
    GameEntity &unit = Spawn(true, {0, 0}), &first = Dummy(false, {0.9f, 0});
    Run(0);
    // Without a wind-up under way, the check of the kept target would prove nothing.
    ASSERT_TRUE(unit.isWindingUpAttack());
    // This enemy is nearer, at about 0.81 against 0.9, so only the wind-up can explain that the
    // first one stays the target.
    Dummy(false, {0.75f, 0.3f});
    Run(0);
    EXPECT_EQ(unit.target(), first);

    // Losing the range must cancel the wind-up along with its timer, or the attack would still go
    // off later.
    unit.isTargetInAttackRange(false);
    Run(0);
    EXPECT_FALSE(unit.isWindingUpAttack() || unit.hasTimer());
}

// ---- Attacks

TEST_F(Combat, AttacksHitOncePerCooldown)
{
    // The cooldown is 1.2 / 1.5 = 0.8 seconds. Five cooldowns and 0.2 seconds to spare leave room
    // for five hits of 1, so 100 hp become 95.
    GameEntity &unit = Spawn(true, {0, 0}, {.Damage = 1, .AttackSpeedMulti = 1.5f}), &enemy = Dummy(false, {1, 0});
    // The great mass keeps the enemy from being pushed out of reach between hits.
    enemy.ReplaceMass(1000);
    unit.ReplaceBaseAttackCooldown(1.2f);
    Run(0.8f * 5 + 0.2f);
    EXPECT_EQ(enemy.hp(), 95);
}

TEST_F(Combat, ARushBoostsOneAttack)
{
    GameEntity &unit = Dummy(true, {0, 0}), &enemy = Dummy(false, {1, 0});
    // Sets by hand what targeting and wind-up would otherwise prepare, so that exactly one attack
    // happens per call.
    const auto attack = [&] {
        unit.ReplaceTarget(enemy);
        unit.isTargetInAttackRange(true);
        unit.isExecuteAttack(true);
        Run(0);
    };
    // A rush of 0.5 turns the first 10 damage into 15, leaving 85. It is used up by that attack,
    // so the second deals the plain 10.
    unit.AddRush(0.5);
    attack();
    EXPECT_EQ(enemy.hp(), 85);
    attack();
    EXPECT_EQ(enemy.hp(), 75);
}

TEST_F(Combat, TheChampionAlsoHurtsUnitsBesideTheTarget)
{
    GameEntity &champion = Dummy(true, {0, 0}), &victim = Dummy(false, {1, 0}), &beside = Dummy(false, {1.8f, 0}),
               &away = Dummy(false, {5, 0});
    const auto config = host::LoadConfig<UnitConfig>("ChampionUnitConfig");
    champion.ReplaceUnitConfig(config.get());
    champion.ReplaceTarget(victim);
    champion.isTargetInAttackRange(true);
    champion.isExecuteAttack(true);
    Run(0.1f);
    // The target loses at least the full 10, while the unit 0.8 behind it loses half of that, 5.
    EXPECT_LE(victim.hp(), 90);
    EXPECT_EQ(beside.hp(), 95);
    EXPECT_EQ(away.hp(), 100);
}

TEST_F(Combat, ShotsLeaveAlongTheFlatterArc)
{
    // On level ground the sine of twice the angle is g * distance / speed², here 9.81 * 5 / 100 =
    // 0.4905, which gives 14.687 degrees. The steeper solution, 75.313, would hit too but must not
    // be chosen. A shot to the left is the mirror image.
    EXPECT_NEAR(GetBallisticRotation({0, 0}, {5, 0}, 10), 14.687f, 0.001f);
    EXPECT_NEAR(GetBallisticRotation({0, 0}, {-5, 0}, 10), 180 - 14.687f, 0.001f);
    EXPECT_NEAR(GetBallisticRotation({0, 0}, {100, 0}, 1), 45, 0.001f) << "out of range: the widest shot";
    EXPECT_NEAR(GetBallisticRotation({0, 0}, {1, 100}, 1), 90, 0.001f);
    EXPECT_NEAR(GetStraightRotation({1, 1}, {1, 3}), 90, 0.001f);
}

TEST_F(Combat, ShotsAreSeenToFlyFromTheWeaponToTheChest)
{
    const auto rifleman = host::LoadConfig<UnitConfig>("powder-1");
    GameEntity &shooter = SpawnUnit(contexts, {0, 0}, *rifleman, {}, true), &aim = Dummy(false, {2.5f, -1});
    shooter.isAttackDisabled(true);
    auto& puppet = *shooter.gameObjectLink()->get<host::Puppet>();
    puppet.aim = -30;
    shooter.rigidbody()->ShowAt({0.5f, 0}); // beside its body, as in a crowd
    // The shot is held by a reference that turns false once the entity is gone, because the loop
    // below outlives the flight.
    const GameEntityRef shot = ShootBallisticProjectile(shooter, aim, GetBallisticProjectileData(*rifleman));
    const host::Object& figure = *shot->gameObjectLink()->FindChild("Figure");
    // The expected line runs from the muzzle to 0.7 above the place where the target stands.
    const host::Vec2 muzzle = figure.worldPosition(), way = PlaceOf(aim) + host::Vec2{0, 0.7f} - muzzle;
    EXPECT_NEAR(host::Distance(muzzle, puppet.muzzle()), 0, 1e-4f);
    EXPECT_GT(muzzle.x, 1);
    // The figure must stay on this straight line in each frame until the shot ends, within 0.02.
    // Its position is read only while the shot still exists.
    for (; shot && !shot->isDestroyed(); Run(0)) {
        const host::Vec2 flown = figure.worldPosition() - muzzle;
        EXPECT_NEAR(flown.y, flown.x * way.y / way.x, 0.02f);
    }
    EXPECT_LT(aim.hp(), 100);
}

TEST_F(Combat, CuckoosNeverFlyOnTheirBacks)
{
    const auto clock = host::LoadConfig<UnitConfig>("chess-1-1");
    // Shooting both ways matters because turning a figure by 180 degrees to face left would put it
    // upside down.
    for (const float goal : {3.f, -3.f}) {
        GameEntity &shooter = SpawnUnit(contexts, {0, 0}, *clock, {}, goal > 0), &victim = Dummy(goal < 0, {goal, 0});
        GameEntity& shot = ShootBallisticProjectile(shooter, victim, GetBallisticProjectileData(*clock));
        const host::Object& cuckoo = *shot.gameObjectLink()->FindChild("Figure");
        Run(0);
        // Subtracting the position from the transformed point (0, 1) leaves the direction in which
        // the top of the figure points.
        const host::Vec2 back = cuckoo.toWorld()({0, 1}) - cuckoo.worldPosition();
        EXPECT_GT(back.y, 0.5f) << goal;
    }
}

TEST_F(Combat, ShotsHitTheFirstEnemyOrEndBehindTheTarget)
{
    const auto slinger = host::LoadConfig<UnitConfig>("clay-1");
    GameEntity& shooter = SpawnUnit(contexts, {0, 0}, *slinger, {.Damage = 7}, true);
    shooter.isAttackDisabled(true);
    GameEntity &aim = Dummy(false, {4, 0}), &between = Dummy(false, {2, 0}), &friendly = Dummy(true, {1, 0});
    BallisticProjectileData shot = GetBallisticProjectileData(*slinger);
    shot.ProjectileDamage = 7;
    ShootBallisticProjectile(shooter, aim, shot);
    Run(1);
    // The two enemies together lose exactly one shot of 7, so the shot ends at its first hit
    // instead of passing through. The friendly unit stands first in the path and is left out.
    EXPECT_EQ(aim.hp() + between.hp(), 193);
    EXPECT_EQ(friendly.hp(), 100);

    for (GameEntity* gone : {&aim, &between}) gone->rigidbody()->SetPosition({-5, 1.5f});
    GameEntity& mark = Dummy(false, {3, 1});
    ShootBallisticProjectile(shooter, mark, shot);
    // The target leaves after the shot is fired. The shot keeps its course, hits nobody and must
    // still be removed, which the empty projectile group confirms.
    mark.rigidbody()->SetPosition({-5, -1.5f});
    Run(2);
    EXPECT_EQ(mark.hp(), 100);
    EXPECT_EQ(game.GetGroup(GameMatcher::Projectile()).size(), 0);
}

TEST_F(Combat, SparksFlyFromWhatIsHit)
{
    // Takes the last particle system found in the scene, so it needs at least one and is read
    // right after the hit in question.
    const auto spark = [] { return host::scene().root().findAll<host::Particles>().back()->object().worldPosition(); };
    const auto slinger = host::LoadConfig<UnitConfig>("clay-1");
    GameEntity &shooter = SpawnUnit(contexts, {0, 0}, *slinger, {}, true), &victim = Dummy(false, {0.5f, 1.9f});
    shooter.isAttackDisabled(true);
    ShootBallisticProjectile(shooter, victim, GetBallisticProjectileData(*slinger));
    // Stops in the frame of the first hit, so that no later spark is measured. The limit of 60
    // frames ends the loop if the shot misses.
    for (int frame = 0; frame < 60 && victim.hp() == 100; ++frame) Run(0);
    EXPECT_GT(spark().y, PlaceOf(victim).y + 0.3f) << "not from the ground before its feet";

    // Both units are taken out so that the next sparks can come only from the fight at the
    // stronghold.
    for (GameEntity* gone : {&shooter, &victim}) gone->isDead(true);
    GameEntity& stronghold = Base(false);
    Spawn(true, {6, 0}, {.Damage = 1});
    for (int frame = 0; frame < 300 && stronghold.hp() == stronghold.maxHp(); ++frame) Run(0);
    EXPECT_NEAR(stronghold.gameObjectLink()->worldPosition().x - spark().x, 2.1f, 0.1f) << "not from its open gate";
}

TEST_F(Combat, BombsExplodeWhereTheyWereAimed)
{
    const auto cannon = host::LoadConfig<UnitConfig>("powder-2");
    GameEntity& shooter = SpawnUnit(contexts, {0, 0}, *cannon, {.Damage = 10}, true);
    shooter.isAttackDisabled(true);
    GameEntity &victim = Dummy(false, {4, 0}), &beside = Dummy(false, {4, 0.9f}), &far = Dummy(false, {4, -2});
    BallisticProjectileData shot = GetBallisticProjectileData(*cannon);
    shot.ProjectileDamage = 10;
    ShootBallisticProjectile(shooter, victim, shot);
    Run(1);
    // The blast deals 3 of the 10 damage to those near it. The target takes the shot as well, 10 +
    // 3 = 13, and the unit 2 away is out of reach. The tolerance allows for rounding in the
    // fraction.
    EXPECT_NEAR(beside.hp(), 97, 1e-5);
    EXPECT_NEAR(victim.hp(), 87, 1e-5);
    EXPECT_EQ(far.hp(), 100);
}

// ---- Hits

TEST_F(Combat, HitsOfAFrameAddUp)
{
    GameEntity &unit = Dummy(true, {0, 0}), &enemy = Dummy(false, {3, 0});
    // A hit may have no source. The two hits are summed to 80 within one frame, and the one known
    // source is kept for the total.
    HitEntity(enemy, 30, nullptr);
    HitEntity(enemy, 50, &unit);
    Run(0);
    EXPECT_EQ(enemy.hp(), 20);
    EXPECT_EQ(enemy.processedHitDamage().Value, 80);
    EXPECT_EQ(enemy.processedHitDamage().HitSource, unit);

    const GameEntityRef ref = enemy;
    // Damage equal to the remaining 20 hp kills. The enemy must not be touched after this Run, so
    // only the reference is asked.
    HitEntity(enemy, 20, nullptr);
    Run(0);
    EXPECT_FALSE(ref) << "dead units are removed";
}

TEST_F(Combat, KillsAndDeathsAreCounted)
{
    GameEntity &lost = Dummy(true, {0, 0}), &possessed = Dummy(true, {0, 1});
    possessed.isPossessed(true);
    // Both player units die, yet only one death is counted: the possessed one is not a loss to the
    // player.
    for (GameEntity* unit : {&lost, &possessed, &Dummy(false, {3, 0}), &Dummy(false, {4, 0})})
        HitEntity(*unit, 500, nullptr);
    HitEntity(Base(false), 1e9, nullptr);
    Run(0);
    EXPECT_EQ(game.battleSessionEntity()->killCount(), 3);
    EXPECT_EQ(game.battleSessionEntity()->deathCount(), 1);
    EXPECT_FALSE(TryGetBase(game, false));
}

TEST_F(Combat, ExplosionsHitEveryEnemyThatTheyTouch)
{
    GameEntity &near = Dummy(false, {0, 0}), &far = Dummy(false, {0, 0}), &friendly = Dummy(true, {0, 0.5f});
    // The units are moved after spawning because the distance depends on their radii. The blast of
    // radius 2 at the origin overlaps the edge of one by 0.01 and misses the other by 0.01.
    near.rigidbody()->SetPosition({2 + near.unitRadius() - 0.01f, 0});
    far.rigidbody()->SetPosition({-2 - far.unitRadius() - 0.01f, 0});
    const auto struck = DoInstantExplosionDamage(game, {.Radius = 2, .Damage = 5, .IsPlayer = true}, nullptr);
    EXPECT_EQ(struck, std::vector{GameEntityRef(near)});
    EXPECT_EQ(friendly.hp(), 100);

    // Corners of the wall stand at 8.55, every 0.45.
    EXPECT_TRUE(IsBaseHit(Base(false), 0.3f, {8.35f, 0}));
    // Level with a corner the gap is 0.2, less than the radius of 0.3. Halfway between two corners
    // each is sqrt(0.2² + 0.225²) = 0.301 away, just too far.
    EXPECT_FALSE(IsBaseHit(Base(false), 0.3f, {8.35f, 0.225f}));
}

TEST_F(Combat, DamageAreaHitsOnceAnIntervalAndEnds)
{
    GameEntity& enemy = Dummy(false, {0, 0});
    GameEntity& area = CreateBattleSessionEntity(game);
    area.AddPosition({});
    area.AddAttackRadius(1);
    area.AddBaseDamage(5);
    area.isPlayer(true);
    // One hit of 5 every 0.5 seconds, three times: 95 after 0.6 seconds and 85 at the end. The
    // area then removes itself.
    area.AddTimer(0.5);
    area.AddLoopCount(3);
    area.isDotProxy(true);
    const GameEntityRef ref = area;
    Run(0.6f);
    EXPECT_EQ(enemy.hp(), 95);
    Run(3);
    EXPECT_EQ(enemy.hp(), 85);
    EXPECT_FALSE(ref);
}

// ---- Chance

TEST_F(Combat, CriticalStrikesMultiply)
{
    Raise({StatType::CriticalChance}, 0.25);
    Raise({StatType::CriticalDamage}, 1);
    GameEntity &unit = Dummy(true, {0, 0}), &enemy = Dummy(false, {3, 0}, 1000);
    // The raise of 1 doubles the base multiplier from the config, hence the factor 2. With 1000 hp
    // the enemy survives both strikes.
    const double left = 1000 - 100 * 2 * double(game.runeConfig()->RuneDataSheetConfig.CriticalDamageBaseMultiplier);
    host::random().Script({0.2f, 0.9f}); // the strike, then the enemy's block
    Strike(unit, enemy, 100);
    EXPECT_DOUBLE_EQ(enemy.hp(), left);
    host::random().Script({0.25f, 0.9f});
    Strike(unit, enemy, 100);
    EXPECT_DOUBLE_EQ(enemy.hp(), left - 100) << "a draw equal to the chance is not enough";
}

TEST_F(Combat, ABlockStopsAllHitsOfTheFrame)
{
    Raise({StatType::BlockChance}, 0.5);
    GameEntity& unit = Dummy(true, {0, 0});
    // One draw decides for both hits of the frame. 0.4 is below the chance of 0.5 and blocks all
    // 30 damage, while 0.6 lets all of it through. The blocked round comes first because hp
    // carries over.
    for (const float draw : {0.4f, 0.6f}) {
        HitEntity(unit, 10, nullptr);
        HitEntity(unit, 20, nullptr);
        host::random().Script({draw});
        Run(0);
        EXPECT_EQ(unit.hp(), draw < 0.5f ? 100 : 70);
    }
}

TEST_F(Combat, LifeStealHealsUpToTheMaximum)
{
    Raise({StatType::LifeSteal}, 0.5);
    GameEntity &unit = SpawnMainBattleUnit(contexts, {0, 0}, 0, true), &enemy = Dummy(false, {3, 0});
    unit.isAttackDisabled(true);
    unit.ReplaceMaxHp(100);
    unit.ReplaceBaseDamage(20);
    // The healing is half of the base damage, 20 * 0.5 = 10, not half of the 1 dealt. From 50 it
    // leads to 60, and from 95 it is cut off at the maximum of 100.
    for (const auto& [before, after] : {std::pair{50.0, 60.0}, {95.0, 100.0}}) {
        unit.ReplaceHp(before);
        Strike(unit, enemy, 1);
        EXPECT_EQ(unit.hp(), after);
    }
    unit.ReplaceHp(50);
    ShootBullet(unit, {0, 0}, {4, 0}, {}); // a bullet without damage is no hit
    Run(0);
    EXPECT_EQ(unit.hp(), 50);
}

// ---- Effects

TEST_F(Combat, OverlappingFreezesHoldUntilTheLastEnds)
{
    // Not a Dummy, whose movement and attack are disabled from the start: here the flags must come
    // from the freeze and be released by it.
    GameEntity& unit = Spawn(false, {3, 0});
    for (const double seconds : {0.5, 1.0}) {
        FreezeEffect freeze;
        freeze.value = seconds;
        CreateCombatEffect(game, freeze, {}, std::vector{GameEntityRef(unit)});
    }
    // At 0.7 seconds the shorter freeze is over and must not lift the flags of the longer one. At
    // 1.2 seconds both are over.
    Run(0.7f);
    EXPECT_TRUE(unit.isFrozen() && unit.isMovementDisabled() && unit.isAttackDisabled());
    Run(0.5f);
    EXPECT_FALSE(unit.isFrozen() || unit.isMovementDisabled() || unit.isAttackDisabled());
}

TEST_F(Combat, BurnsTickAndDontStack)
{
    GameEntity &cause = Dummy(true, {0, 0}), &enemy = Dummy(false, {3, 0});
    cause.ReplaceBaseDamage(40);
    BurnEffect burn;
    // Each tick takes a quarter of the cause's base damage, 40 * 0.25 = 10, and three ticks bring
    // 100 hp down to 70.
    burn.value = {0.25, 3, 0.5f, BurnType::Fire};
    CreateCombatEffect(game, burn, cause, std::vector{GameEntityRef(enemy)});
    Run(0);
    GameEntity& second = CreateCombatEffect(game, burn, cause, std::vector{GameEntityRef(enemy)});
    const GameEntityRef ref = second;
    // Lowering the damage now must not weaken the running burn, so its strength has to be fixed
    // when it starts. The second burn is dropped without adding ticks.
    cause.ReplaceBaseDamage(1);
    Run(0.1f);
    EXPECT_TRUE(enemy.isBurning());
    EXPECT_FALSE(ref);
    Run(2);
    EXPECT_EQ(enemy.hp(), 70);
    EXPECT_FALSE(enemy.isBurning());

    enemy.isFrozen(true);
    CreateCombatEffect(game, burn, cause, std::vector{GameEntityRef(enemy)});
    Run(2);
    EXPECT_EQ(enemy.hp(), 70) << "ice doesn't burn";
}

// ---- Skill triggers

TEST_F(Combat, EachTriggerFiresOnItsOwnEvent)
{
    GameEntity &unit = Dummy(true, {0, 0}), &enemy = Dummy(false, {3, 0}, 50);
    using enum Trigger;
    std::map<Trigger, GameEntity*> skills;
    for (const Trigger trigger : {AttackLands, Hit, Kill, Death, AnyAttackLands, AnyHit, AnyKill, AnyDeath}) {
        skills[trigger] = &CreateBattleSessionEntity(game);
        AddRespectiveFlagComponent(*skills[trigger], trigger, unit);
    }
    // Returns the triggers fired since the last call and clears them, so each check sees only its
    // own event. The map is sorted, so the lists below follow the order of the enum.
    const auto heard = [&] {
        std::vector<Trigger> list;
        for (const auto& [trigger, skill] : skills) {
            if (skill->isTrigger()) list.push_back(trigger);
            skill->isTrigger(false);
        }
        return list;
    };
    Strike(unit, enemy, 1);
    EXPECT_EQ(heard(), (std::vector{AttackLands, AnyAttackLands, AnyHit}));
    // Without a source no attack lands, so only the two triggers for being hit respond.
    HitEntity(unit, 1, nullptr);
    Run(0);
    EXPECT_EQ(heard(), (std::vector{Hit, AnyHit}));
    // The enemy has 49 hp left and dies. Death stays silent because it listens to the unit's own
    // death, while AnyDeath hears both.
    Strike(unit, enemy, 100);
    EXPECT_EQ(heard(), (std::vector{AttackLands, Kill, AnyAttackLands, AnyHit, AnyKill, AnyDeath}));
    HitEntity(unit, 1000, nullptr);
    Run(0);
    EXPECT_EQ(heard(), (std::vector{Hit, Death, AnyHit, AnyDeath}));
}

// ---- Numbers

TEST_F(Combat, DamageNumbersCanBeSwitchedOff)
{
    GameEntity& enemy = Dummy(false, {3, 0}, 1e6);
    EXPECT_EQ(host::preferences().GetInt("DamageNumbers"), 1);
    // Numbers are shown whole, so 0.7 reads as 1. The label is gone 0.7 seconds later.
    HitEntity(enemy, 0.7, nullptr);
    Run(0);
    EXPECT_EQ(labels(), std::vector<std::string>{"1"});
    Run(0.7f);
    EXPECT_TRUE(labels().empty());

    // The switch is also written to the preferences, as the check for 0 below shows.
    game.isShowDamageNumbers(false);
    HitEntity(enemy, 12345, nullptr);
    Run(0);
    EXPECT_TRUE(labels().empty());
    EXPECT_EQ(host::preferences().GetInt("DamageNumbers"), 0);
    enemy.isCriticalHit(true);
    HitEntity(enemy, 5, nullptr);
    Run(0);
    EXPECT_EQ(labels().size(), 1u) << "a critical hit still shows its word";
}

// ---- A whole fight

/// Both armies meet until one of the strongholds falls.
class Replay final : public RunningGame {
public:
    // Plays one battle to its end and sums it up in a string, so that two runs can be compared at
    // once. A change in length, remaining hp or coins shows up as a different text.
    std::string Fight(bool showsNumbers, bool isDrawn)
    {
        constexpr int kFramesPerPicture = 120;
        engine().SetScreenSize(270, 480);
        game().isShowDamageNumbers(showsNumbers);
        StartBattle();
        for (int i = 0; i < 12; ++i) SpawnMainBattleUnit(contexts(), {-8, 0}, i % 3, true);
        int frames = 0;
        // The limit of 12000 frames ends a battle that nobody wins, and the check after the loop
        // then fails.
        for (; TryGetBase(game(), true) && TryGetBase(game(), false) && frames < 200 * 60; ++frames) {
            // Each picture overwrites the last, as only the act of drawing matters, not the image.
            if (isDrawn && frames % kFramesPerPicture == 0) engine().SaveScreenshot(dataFolder() / "shot.png");
            Step();
        }
        EXPECT_LT(frames, 200 * 60) << "nobody wins";
        double hp = 0;
        for (const GameEntity& unit : game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Hp())))
            hp += unit.hp();
        const double coins = FindBattleCache(game(), CurrencyType::Coins)->currencyCache();
        return std::to_string(frames) + " frames, " + std::to_string(hp) + " hp, " + std::to_string(coins) + " coins";
    }

private:
    // The test framework requires a body. An empty one lets a test create this fixture directly,
    // several times over.
    void TestBody() override {}
};

TEST(Fight, OneSeedGivesOneBattle)
{
    // Each run gets a fresh game, destroyed at the end of its statement, so no two exist at once
    // and no state is carried over. If numbers or drawing took values from the battle's random
    // sequence, the later results would differ from this one.
    const std::string first = Replay().Fight(true, false);
    EXPECT_EQ(Replay().Fight(true, false), first);
    EXPECT_EQ(Replay().Fight(false, false), first) << "damage numbers change nothing";
    EXPECT_EQ(Replay().Fight(true, true), first) << "drawing changes nothing";
}

} // namespace
