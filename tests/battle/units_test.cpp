/*
 * Plays small battles to check how units are unlocked, how strong they are, and how they walk,
 * aim, strike and rise. The fixture opens the game in its constructor; each test starts a battle
 * and spawns units with only the values that matter to it. Flags such as a target in range are
 * often set by hand, in place of the game's own decision. Run() then lets the game act on them,
 * and the results are read from the entities and their bodies. Run(0) serves as a single frame.
 */
#include "battle/units/units.h"

#include "ages/ages.h"
#include "battle/units/zombies.h"
#include "config/age_config.h"
#include "host/world/puppet.h"
#include "support/battlefield.h"

namespace {

class Units : public Battlefield {
protected:
    Units() { Open(); }
    std::vector<int32_t>& unlocked() { return GetCurrentAgeSavegame(game).UpgradeSavegame.UnlockedUnits; }
};

TEST_F(Units, AreBoughtOnceForTheirAge)
{
    const GameEntity &first = *game.GetEntityWithUnitProxy(0), &heavy = *game.GetEntityWithUnitProxy(2);
    EXPECT_FALSE(first.isLocked());
    EXPECT_EQ(unlocked(), std::vector{0});
    ASSERT_TRUE(heavy.isLocked());
    EXPECT_EQ(heavy.price(), 525);

    StartBattle();
    EXPECT_TRUE(game.GetEntityWithUnitSpawnProxy(0));
    EXPECT_FALSE(game.GetEntityWithUnitSpawnProxy(2)) << "a locked unit can't be spawned";

    // The claim unlocks the unit without a payment, and it takes a frame to be handled.
    game.GetEntityWithUnitProxy(2)->isClaim(true);
    Run(0);
    EXPECT_FALSE(heavy.isLocked());
    EXPECT_EQ(unlocked(), (std::vector{0, 2}));

    // Setting the same age again makes the units anew from the savegame. They are therefore looked
    // up again and not read through the old references. Unit 2 stays unlocked, unit 1 locked, and
    // there are three, not six.
    game.ReplaceCurrentAge(0);
    Run(0);
    EXPECT_FALSE(game.GetEntityWithUnitProxy(2)->isLocked());
    EXPECT_TRUE(game.GetEntityWithUnitProxy(1)->isLocked());
    EXPECT_EQ(game.GetGroup(GameMatcher::UnitProxy()).size(), 3);
}

TEST_F(Units, EnemyUnitsComeFromTheBattlesAge)
{
    // The player stays in age 0 while the enemy fights with units of age 2, so a mix-up of the two
    // ages shows.
    game.ReplaceCurrentBattle(2);
    StartBattle();
    const GameEntity &enemy = SpawnMainBattleUnit(contexts, {9, 0}, 0, false),
                     &friendly = SpawnMainBattleUnit(contexts, {-9, 0}, 0, true);
    const UnitConfig &sailor = *GetAgeConfig(game, 0, 2).Units[0], &crock = *GetAgeConfig(game, 0, 0).Units[0];
    EXPECT_EQ(enemy.unitConfig(), &sailor);
    EXPECT_DOUBLE_EQ(enemy.hp(), 9 * double(sailor.Hp));
    EXPECT_DOUBLE_EQ(enemy.baseDamage(), 9 * double(sailor.Damage));
    EXPECT_EQ(enemy.foodCost(), 7);
    // The factor is a float: 1.1f is slightly more than 1.1, and the double 1.1 would fail this
    // exact comparison.
    EXPECT_DOUBLE_EQ(friendly.hp(), double(1.1f) * crock.Hp);
    for (const GameEntity* unit : {&enemy, &friendly}) {
        EXPECT_EQ(unit->mass(), 1);
        EXPECT_LE(std::abs(unit->moveOffset()), 1.5f);
        EXPECT_EQ(unit->targetingRadius(), 8);
        EXPECT_GT(unit->effectPosition().y, 1);
    }
}

TEST_F(Units, ClonesCopyHealthAndEffects)
{
    StartBattle();
    GameEntity& unit = Spawn(true, {0, 0}, {.Hp = 10, .Damage = 3, .FoodCost = 4});
    // Below the full 10, so that a clone which copied only one of the two values is found out.
    unit.ReplaceHp(4);
    unit.isFrozen(true);
    const GameEntity& clone = SpawnClone(contexts, unit, {1, 1}, 1, 0, true);
    EXPECT_EQ(clone.hp(), 4);
    EXPECT_EQ(clone.maxHp(), 10);
    EXPECT_EQ(clone.baseDamage(), 3);
    EXPECT_EQ(clone.foodCost(), 4);
    EXPECT_TRUE(clone.isFrozen() && clone.isClone() && clone.isPlayer());
}

TEST_F(Units, StartingUnitHpIsKnownOnlyInBattle)
{
    // Announced before the call that logs it. Outside of a battle the answer is 0, with one error
    // and not several.
    ExpectError("Only available in battle session");
    EXPECT_EQ(GetStartingUnitHp(contexts), 0);
    EXPECT_EQ(Logged("Only available in battle session").size(), 1u);
    StartBattle();
    const UnitConfig& config = *game.GetEntityWithUnitSpawnProxy(0)->unitConfig();
    EXPECT_DOUBLE_EQ(GetStartingUnitHp(contexts), double(1.1f) * config.Hp);
    // This gives the plain health from the config, without the factor of 1.1 above.
    EXPECT_DOUBLE_EQ(TryGetStartingUnitData(contexts, false)->Hp, config.Hp);
}

TEST_F(Units, ReachTheirSpeedWhateverTheirMass)
{
    StartBattle();
    // Each unit starts on its own line, with y equal to its offset, so none has to steer sideways
    // and the speed along x is the whole speed.
    const GameEntity &light = Spawn(true, {-5, 1}, {.MoveSpeed = 1.5f, .MoveOffset = 1}),
                     &heavy = Spawn(true, {-5, -1}, {.MoveSpeed = 0.7f, .MoveOffset = -1, .Mass = 50}),
                     &enemy = Spawn(false, {5, 0}, {.MoveSpeed = 1});
    Run(2);
    EXPECT_NEAR(light.rigidbody()->velocity().x, 1.5f, 0.01f);
    EXPECT_NEAR(heavy.rigidbody()->velocity().x, 0.7f, 0.01f);
    EXPECT_NEAR(enemy.rigidbody()->velocity().x, -1, 0.01f);
}

TEST_F(Units, FindTheirLineOnceTheyLeftTheStronghold)
{
    StartBattle();
    const GameEntity& unit = Spawn(true, {-10, 0}, {.MoveOffset = -1});
    // It walks straight out of the stronghold at first, though its line is at -1, and turns to the
    // line only later.
    Run(0.8f);
    EXPECT_NEAR(PlaceOf(unit).y, 0, 0.01f);
    Run(8);
    EXPECT_LT(PlaceOf(unit).y, -0.7f);
}

TEST_F(Units, StandStillWhileTheyCanAttack)
{
    StartBattle();
    GameEntity &unit = Spawn(true, {0, 0}), &enemy = Spawn(false, {2, 0});
    enemy.isMovementDisabled(true);
    unit.AddTarget(enemy);
    unit.isTargetInAttackRange(true);
    Run(0.5f);
    EXPECT_EQ(PlaceOf(unit).x, 0);
    // The target is still in range, but a unit that can't attack has no reason to stand and walks
    // on.
    unit.isAttackDisabled(true);
    Run(0.5f);
    EXPECT_GT(PlaceOf(unit).x, 0.2f);
}

TEST_F(Units, WalkStraightOnWhileAFriendBlocksTheWay)
{
    StartBattle();
    GameEntity &unit = Spawn(true, {0, 0}), &target = Spawn(false, {4, 2});
    // The friend stands at (2, 1), exactly halfway between the unit at (0, 0) and its target at
    // (4, 2). Moved to (2, -1), it leaves the way free and the unit turns upwards.
    GameEntity& inTheWay = Spawn(true, {2, 1});
    for (GameEntity* still : {&target, &inTheWay}) still->isMovementDisabled(true);
    unit.AddTarget(target);
    Run(0.3f);
    EXPECT_EQ(PlaceOf(unit).y, 0) << "straight on, behind a friend";
    inTheWay.rigidbody()->SetPosition({2, -1});
    Run(0.3f);
    EXPECT_GT(PlaceOf(unit).y, 0.05f);
}

TEST_F(Units, EnemyUnitsBehindTheFrontWalkAtFullSpeed)
{
    StartBattle();
    const GameEntity& enemy = Spawn(false, {8.5f, 0}, {.MoveSpeed = 0.8f});
    Run(0);
    EXPECT_EQ(enemy.rigidbody()->velocity().x, -0.8f);
    // The player's unit at 9.7 moves the front to 9, so the enemy at 8.5 is now past it. Set to
    // rest, it must gain speed gradually: under 0.4 after one frame, where behind the front it had
    // the full 0.8 at once.
    Spawn(true, {9.7f, 1}).isMovementDisabled(true);
    Run(0);
    enemy.rigidbody()->SetVelocity({});
    Run(0);
    EXPECT_GT(enemy.rigidbody()->velocity().x, -0.4f) << "the front is at 9 now";
}

TEST_F(Units, StrikeWhenTheirAttackClipHits)
{
    StartBattle();
    GameEntity &unit = Spawn(true, {0, 0}, {.AttackSpeedMulti = 2}), &frozen = Spawn(true, {0, 1});
    // Double attack speed halves the time of the attack.
    const float seconds = unit.baseAttackCooldown() / 2;
    int strikes = 0;
    for (GameEntity* each : {&unit, &frozen}) each->isWindingUpAttack(true);
    frozen.isFrozen(true);
    for (float time = 0; time < seconds; time += 1 / 60.f) {
        Run(0);
        // Counts the frames after the strike, not those before it. If the attack took one second,
        // about 33 of 60 frames would remain, so the club hits at 45 percent.
        strikes += !unit.isWindingUpAttack();
    }
    EXPECT_FALSE(unit.isWindingUpAttack());
    EXPECT_NEAR(float(strikes) / 60, seconds * 0.55f, 0.05f) << "a club hits a little before the middle";
    EXPECT_TRUE(frozen.isWindingUpAttack());
}

TEST_F(Units, AimHigherTheFartherTheyShoot)
{
    StartBattle();
    const auto archer = host::LoadConfig<UnitConfig>("bronze-1");
    float last = -30;
    for (const float distance : {3.f, 5.f, 7.f}) {
        GameEntity &unit = SpawnUnit(contexts, {0, 0}, *archer, {}, true), &target = Spawn(false, {distance, 0});
        target.isMovementDisabled(true);
        unit.AddTarget(target);
        unit.isTargetInAttackRange(true);
        Run(1);
        const float aim = unit.gameObjectLink()->get<host::Puppet>()->aim;
        EXPECT_GT(aim, last) << distance;
        last = aim;
        // The pair is removed, and a frame is given for that, so it can't get in the way of the
        // next distance.
        for (GameEntity* done : {&unit, &target}) done->isDestroyed(true);
        Run(0);
    }
    EXPECT_GT(last, 0);
}

TEST_F(Units, FrozenUnitsKeepTheirWalkClip)
{
    StartBattle();
    GameEntity& unit = Spawn(true, {-5, 0}, {.MoveSpeed = 2});
    Run(1);
    unit.isFrozen(true);
    UpdateHold(unit);
    Run(1);
    const host::Puppet& puppet = *unit.gameObjectLink()->get<host::Puppet>();
    // Compared by address: a second after the freeze the puppet must still hold the very walk clip
    // of its unit.
    EXPECT_EQ(&puppet.clip(), &puppet.unit().GetClip("walk"));
}

TEST_F(Units, ZombiesRiseBeforeTheyFight)
{
    StartBattle();
    GameEntity& request = ZombieUnitUtils::CreateSpawnRequest(contexts, {1, 1}, {2, 20, 1, 1}, 1, 0);
    request.isPlayer(true);
    // The zombie is there by now but still rising, so it is ignored and can't move. After 2.1
    // seconds more both flags are gone and it has left its place at x = 1.
    Run(0.35f);
    const GameEntity* zombie = game.GetGroup(GameMatcher::Risen()).GetSingle(game);
    ASSERT_TRUE(zombie);
    EXPECT_TRUE(zombie->isIgnore() && zombie->isMovementDisabled() && zombie->isPlayer());
    EXPECT_EQ(zombie->hp(), 20);
    Run(2.1f);
    EXPECT_FALSE(zombie->isIgnore() || zombie->isMovementDisabled());
    EXPECT_GT(PlaceOf(*zombie).x, 1);
}

} // namespace
