// The numbers of each active skill, at the normal speed of battle and at twice that.

#include "battle/field/layers.h"
#include "config/active_skills_config.h"
#include "host/world/puppet.h"
#include "skill_battle.h"

namespace {

using M = GameMatcher;
// Casts active skills in short battles and compares damage, health, timers and positions with
// worked-out numbers. Each test runs at battle speed S of 1 and of 2: an expected time divided by
// S follows the battle speed, while a plain one lasts equally long at both. SetUp begins the
// battle and notes D, Arm finds or creates a skill and notes its value in V, and Use arms,
// activates and steps once. The next Arm or Use overwrites V, so an expectation that needs an
// earlier value has to be computed before it.
constexpr double kFrames = 0.06; // by which a timer may be off

class Cast : public SkillBattle, public testing::WithParamInterface<int> {
protected:
    void SetUp() override
    {
        Begin(S);
        D = GetStartingUnitDamage(contexts());
    }
    // An entity that already has this id is handed back with its state, so arming twice makes no
    // second skill. A new one gets level 4, on which the fixed numbers in the tests rest.
    GameEntity& Arm(ActiveSkill id)
    {
        GameEntity* armed = game().GetEntityWithActiveSkill(id);
        GameEntity& skill = armed ? *armed : CreateBattleSkill(contexts(), id, 4);
        V = GetCurrentSkillValue(game(), id);
        return skill;
    }
    // The one step lets the activation take effect, so results can be checked right after the
    // call. Waits that follow begin a step after the cast, which kFrames allows for.
    GameEntity& Use(ActiveSkill id)
    {
        GameEntity& skill = Arm(id);
        skill.isActivate(true);
        Step();
        return skill;
    }
    static int LayerOf(const GameEntity& unit) { return unit.gameObjectLink()->get<host::Collider>()->layer(); }

    const double S = GetParam();
    double V = 0; // the value of the skill that was armed last
    double D = 0; // the damage of the first unit
};

INSTANTIATE_TEST_SUITE_P(AtSpeed, Cast, testing::Values(1, 2), testing::PrintToStringParamName());

TEST_P(Cast, OnAnEmptyFieldOnlySkillsWithoutTargetsAreUsed)
{
    using enum ActiveSkill;
    // With nobody on the field these skills stay unused even though they were activated, while the
    // five below are spent at once.
    for (const ActiveSkill id :
         {Freeze, Morale, Explode, Recover, Push, Medusa, Heal, Necromancy, Clone, Possess, BlackHole, Champion, Buff})
        EXPECT_FALSE(Use(id).isUsed()) << host::EnumName(id);
    for (const ActiveSkill id : {Meteorite, PredatorMissile, Mines, Vengeance, Decoy})
        EXPECT_TRUE(Use(id).isUsed()) << host::EnumName(id);
    // The loop has already spent this Decoy. Activating it again must leave the three decoys and
    // not make six.
    Use(Decoy);
    EXPECT_EQ(All(M::Decoy()).size(), 3u) << "a skill acts once";
}

TEST_P(Cast, FreezeHoldsOnlyUnitsThatWereThere)
{
    // One foe stands on the open field, the other inside the gate with a speed of its own, so that
    // any sliding would show in its position.
    GameEntity &early = Foe(3), &inTheGate = Put(false, {9.5f, 0}, {.Hp = 1000, .MoveSpeed = 1});
    GameEntity& skill = Use(ActiveSkill::Freeze);
    GameEntity& late = Foe(6);
    const float place = At(inTheGate).x;
    EXPECT_TRUE(early.isFrozen() && early.isMovementDisabled() && early.isAttackDisabled());
    // The wait also ends if the late unit freezes, so ice that caught newcomers would stop the
    // clock too soon and fail the comparison with V / S.
    EXPECT_NEAR(SecondsUntil([&] { return late.isFrozen() || !early.isFrozen(); }), V / S, kFrames);
    EXPECT_NEAR(At(inTheGate).x, place, 0.1) << "it must not slide out in its ice";
    EXPECT_FALSE(late.isFrozen() || skill.isActive() || early.isMovementDisabled());
}

TEST_P(Cast, ANewBattleSpeedChangesRunningSkills)
{
    GameEntity& frozen = Foe(3);
    GameEntity& freeze = Use(ActiveSkill::Freeze);
    GameEntity& wounded = Friend(-3);
    wounded.ReplaceHp(1);
    GameEntity& heal = Use(ActiveSkill::Heal);
    GameEntity& speed = *game().battleSpeedEntity();
    // The speed doubles in the run that began at 1 and halves in the one that began at 2, so
    // running skills are tested both ways.
    speed.ReplaceMultiplier(speed.multiplier() * (S == 1 ? 2 : 0.5));
    SecondsUntil([&] { return !heal.isActive(); });
    // V is now the value of Heal, armed last. With 5.5 this makes 1 + 150 * 6.5 = 976, below the
    // full 1000, so the cap cannot hide a wrong sum.
    EXPECT_NEAR(wounded.hp(), 1 + 150 * (1 + V), 10);
    // Whichever ends first, the skill or the ice on the unit, the other has to follow within a
    // tenth of a second.
    SecondsUntil([&] { return !freeze.isActive() || !frozen.isFrozen(); });
    Run(0.1f);
    EXPECT_FALSE(freeze.isActive() || frozen.isFrozen());
}

TEST_P(Cast, ANewBattleSpeedChangesBurnsAndAttacks)
{
    constexpr double kBurns = 5; // seconds
    GameEntity &striker = Friend(0), &victim = Foe(1);
    Do("suffer enemy fire");
    SecondsUntil([&] { return striker.hasTimer(); });
    // The time left is noted at the old speed. Going from 1 to 2 must halve it, going from 2 to 1
    // must double it.
    const double left = striker.timer(), speed = S == 1 ? 2 : 1;
    game().battleSpeedEntity()->ReplaceMultiplier(game().battleSpeedEntity()->multiplier() * speed / S);
    Step();
    EXPECT_NEAR(striker.timer(), left * S / speed, kFrames) << "time to the next attack";
    EXPECT_TRUE(victim.isBurning());
    // The burn lasts five seconds at speed 1, so 2.5 are enough at speed 2. Part of it has already
    // passed, which makes this an upper limit.
    Run(float(kBurns / speed));
    EXPECT_FALSE(victim.isBurning());
}

TEST_P(Cast, MoraleStrengthensAllButTheCompanion)
{
    GameEntity& unit = Put(true, {-3, 0}, {.Hp = 100, .Damage = 10, .MoveSpeed = 2, .AttackSpeedMulti = 1.5f});
    GameEntity& companion = Friend(-6);
    companion.isCompanionUnit(true);
    Use(ActiveSkill::Morale);
    // Damage and health grow by the value of the skill, but both speeds by a fixed fifth: 1.5
    // becomes 1.8 and 2 becomes 2.4.
    EXPECT_DOUBLE_EQ(unit.baseDamage(), 10 * V);
    EXPECT_DOUBLE_EQ(unit.hp(), 100 * V);
    EXPECT_DOUBLE_EQ(unit.maxHp(), 100 * V);
    EXPECT_FLOAT_EQ(unit.attackSpeedMultiplier(), 1.8f);
    EXPECT_FLOAT_EQ(unit.moveSpeed(), 2.4f);
    EXPECT_EQ(companion.baseDamage(), 10);
}

TEST_P(Cast, UnitsShowWhichSkillActsOnThem)
{
    using enum ActiveSkill;
    const GameEntity &unit = Friend(-3), &foe = Foe(3);
    // The skills act on different sides, so the effect may hang on either unit. Each skill is
    // waited out before the next, or the effects of two could be mixed up.
    for (const ActiveSkill id : {Freeze, Heal, Morale, Possess, Vengeance, Medusa}) {
        const GameEntity& skill = Use(id);
        // Possess takes hold only after half a second, so an earlier look would miss its effect.
        Run(0.6f);
        const std::string effect = GetActiveSkillConfig(game(), id).Effect;
        EXPECT_TRUE(unit.gameObjectLink()->FindChild(effect) || foe.gameObjectLink()->FindChild(effect)) << effect;
        SecondsUntil([&] { return !skill.isActive(); });
    }
}

TEST_P(Cast, TheShineOfMoraleStaysBehindAUnitThatIsPushedAround)
{
    GameEntity& unit = Friend(-3);
    Use(ActiveSkill::Morale);
    const host::Object& figure = *unit.gameObjectLink();
    const host::Object* shine = figure.FindChild("Shine");
    ASSERT_TRUE(shine);
    for (int frame = 0; frame < 60; ++frame) {
        // Ten frames up and ten down, three times over. The order is checked after every step, so
        // a single frame with the shine in front fails.
        unit.rigidbody()->SetVelocity({0, frame % 20 < 10 ? 2.f : -2.f});
        Step();
        ASSERT_LT(shine->drawOrder(), figure.drawOrder()) << "in frame " << frame;
    }
}

TEST_P(Cast, TheFlagOfMoraleTurnsInTheSameFrameAsItsBearer)
{
    GameEntity& unit = Friend(0);
    Use(ActiveSkill::Morale);
    const auto& puppet = *unit.gameObjectLink()->get<host::Puppet>();
    const host::Object* flag = unit.gameObjectLink()->FindChild("Token");
    ASSERT_TRUE(flag && !puppet.looksLeft());
    // The foe appears behind the unit, which looks right until now, and so makes it turn.
    Foe(-2);
    for (int frame = 0; frame < 20; ++frame) {
        Step();
        // The flag is mirrored through the scale of its parent. Its sign is compared in every
        // frame, so a flag that turns one frame late is noticed.
        ASSERT_EQ(flag->parent()->scale().x < 0, puppet.looksLeft()) << "in frame " << frame;
    }
    // Without a turn the loop would have compared nothing but two unchanged directions.
    EXPECT_TRUE(puppet.looksLeft());
}

TEST_P(Cast, BuffWaitsForTheNextOrdinaryUnit)
{
    // This unit is on the field before the skill is used and must get nothing from it.
    GameEntity& before = Friend(-4);
    Step();
    GameEntity& skill = Use(ActiveSkill::Buff);
    // A decoy appears after the buff was called, but it must not take the buff either, so the
    // skill goes on waiting.
    Use(ActiveSkill::Decoy);
    Step();
    EXPECT_TRUE(skill.isActive() && !skill.isUsed());

    // Needed only for V, which the Decoy has overwritten. The waiting skill itself is found again
    // and stays as it is.
    Arm(ActiveSkill::Buff);
    GameEntity &first = Friend(-9), &second = Friend(-2);
    Run(1);
    EXPECT_TRUE(skill.isUsed() && !skill.isActive());
    EXPECT_DOUBLE_EQ(first.baseDamage(), 10 * V);
    EXPECT_DOUBLE_EQ(first.maxHp(), 1000 * V);
    EXPECT_FALSE(before.isBuffed() || second.isBuffed());
    EXPECT_EQ(first.gameObjectLink()->scale().x, 1) << "it grows only outside the stronghold";
    // At -9 the unit still counts as inside the stronghold and keeps its scale of 1. Moving the
    // body to -6 brings it out, and it grows to 1.3.
    first.rigidbody()->SetPosition({-6, 1.5f});
    Run(0.5f);
    EXPECT_FLOAT_EQ(first.gameObjectLink()->scale().x, 1.3f);
}

TEST_P(Cast, ExplodeHurtsAroundEachUnitByItsOwnDamage)
{
    Friend(-2, 1000, 10);
    Friend(2, 1000, 30);
    GameEntity &between = Foe(0), &beside = Foe(4), &far = Foe(7);
    Use(ActiveSkill::Explode);
    // The foe at 0 is 2 away from both friends and takes 10 + 30 times the value. The one at 4 is
    // 2 from the stronger but 6 from the weaker, and the one at 7 is at least 5 from both.
    EXPECT_NEAR(Lost(between), 40 * V, 1e-9);
    EXPECT_NEAR(Lost(beside), 30 * V, 1e-9);
    EXPECT_EQ(Lost(far), 0);
}

TEST_P(Cast, PushThrowsTheNearestFarthest)
{
    GameEntity &near = Foe(-5), &middle = Foe(0), &boss = Foe(5);
    boss.isBoss(true);
    Use(ActiveSkill::Push);
    // The thrust has no S in it. The foe at -5 starts 2.25 times as fast as the one at 0, while
    // the boss takes the damage but is not moved.
    EXPECT_FLOAT_EQ(near.rigidbody()->velocity().x, 84.375f);
    EXPECT_FLOAT_EQ(middle.rigidbody()->velocity().x, 37.5f);
    EXPECT_EQ(boss.rigidbody()->velocity().x, 0);
    for (const GameEntity* enemy : {&near, &middle, &boss}) EXPECT_NEAR(Lost(*enemy), V * D, 1e-9);
    Run(0.1f);
    EXPECT_LT(host::Distance(near.gameObjectLink()->worldPosition(), At(near)), 0.15f)
        << "the unit is drawn where it is";
}

TEST_P(Cast, RecoverTradesBoughtUnitsForFood)
{
    // The costs add up to 11 and bring back 10, since the unit for 5 returns 4 and the others
    // their whole cost.
    for (const int32_t cost : {3, 5, 2, 1}) Friend(float(-cost), 10, 1, cost);
    GameEntity& free = Friend(2);
    // Food that is produced during the step would otherwise be counted as returned.
    game().foodEntity()->isPausedTimer(true);
    const int32_t food = game().food();
    Use(ActiveSkill::Recover);
    EXPECT_EQ(game().food() - food, 3 + 4 + 2 + 1) << "each cost is rounded by itself";
    EXPECT_EQ(All(M::Unit()), std::vector{&free});
}

TEST_P(Cast, MeteoritesFallHalfASecondApart)
{
    Use(ActiveSkill::Meteorite);
    const std::vector<GameEntity*> rocks = All(M::Meteorite());
    ASSERT_EQ(rocks.size(), 20u);
    for (const GameEntity* rock : rocks)
        EXPECT_TRUE(std::abs(rock->position().x) <= 8 && std::abs(rock->position().y) <= 2);
    // The unit is put under the first rock after the cast, so its loss gives the moment of the
    // first impact.
    GameEntity& below = Put(false, rocks.front()->position());
    EXPECT_NEAR(SecondsUntil([&] { return Lost(below) > 0; }), 1.2 / S, kFrames);
    EXPECT_NEAR(Lost(below), V * D, 1e-9);
    // Twenty rocks have 19 gaps of half a second, so the last lands 9.5 seconds after the first at
    // speed 1. It then lies for another 1.2 before it is gone.
    EXPECT_NEAR(SecondsUntil([&] { return rocks.back()->isLanded(); }), 9.5 / S, kFrames);
    EXPECT_NEAR(SecondsUntil([&] { return All(M::Meteorite()).empty(); }), 1.2 / S, kFrames);
}

TEST_P(Cast, DecoysWalkOutAndNeverStrike)
{
    GameEntity& enemy = Foe(-6);
    Use(ActiveSkill::Decoy);
    const std::vector<GameEntity*> decoys = All(M::Decoy());
    ASSERT_EQ(decoys.size(), 3u);
    EXPECT_DOUBLE_EQ(decoys[0]->hp(), V * GetStartingUnitHp(contexts()));
    EXPECT_FLOAT_EQ(decoys[0]->moveSpeed(), 1.5f * float(S));
    // Four seconds give the decoys time to leave the stronghold and the enemy time to choose one.
    // An enemy that is still unhurt shows that they draw attacks without striking.
    Run(4);
    EXPECT_GT(At(*decoys[0]).x, -8.5f);
    EXPECT_TRUE(enemy.hasTarget() && enemy.target()->isDecoy());
    EXPECT_EQ(Lost(enemy), 0);
}

TEST_P(Cast, TheMissileStrikesTheMiddleAfterItsCountdown)
{
    GameEntity &inside = Foe(3), &outside = Foe(-4);
    Use(ActiveSkill::PredatorMissile);
    // The blast reaches the foe at 3 but not the one at -4, and the missile has to be gone by the
    // time the damage shows.
    EXPECT_NEAR(SecondsUntil([&] { return Lost(inside) > 0; }), 4.5 / S, kFrames);
    EXPECT_NEAR(Lost(inside), V * D, 1e-9);
    EXPECT_EQ(Lost(outside), 0);
    EXPECT_TRUE(All(M::PredatorMissile()).empty());
}

TEST_P(Cast, NecromancyRaisesAsManyAsItsValue)
{
    Arm(ActiveSkill::Necromancy);
    // Five friends and four foes fall, each at an x of its own. The skill is armed before they die
    // and used a step later.
    for (int i = 0; i < 9; ++i) Put(i % 2 == 0, {float(i - 4), 0}).isDead(true);
    Step();
    Use(ActiveSkill::Necromancy);
    Run(0.5f);
    const std::vector<GameEntity*> zombies = All(M::Risen());
    ASSERT_EQ(zombies.size(), size_t(V));
    const float pace = game().GetEntityWithUnitProxy(0)->unitConfig()->MoveSpeed;
    // Collects the places of the zombies. Were two raised from one grave, the set would be smaller
    // than the list.
    std::set<float> graves;
    for (const GameEntity* zombie : zombies) {
        graves.insert(At(*zombie).x);
        EXPECT_TRUE(zombie->isPlayer());
        // The factor is a float widened to double. A plain 0.45 differs from it by more than this
        // comparison allows.
        EXPECT_DOUBLE_EQ(zombie->hp(), GetStartingUnitHp(contexts()) * double(0.45f));
        EXPECT_DOUBLE_EQ(zombie->baseDamage(), D);
        EXPECT_NEAR(zombie->moveSpeed(), 0.8 * S * pace, 1e-6);
    }
    EXPECT_EQ(graves.size(), zombies.size());
}

TEST_P(Cast, MedusaTurnsEvenFrozenUnitsIntoAWall)
{
    GameEntity& unit = Put(true, {-3, 0}, {.Hp = 20, .Damage = 5, .MoveSpeed = 1});
    GameEntity& heavy = Put(true, {-6, 0}, {.Mass = 5});
    unit.ReplaceHp(10);
    // Set by hand, with no Freeze behind it, so that the change to stone has to end the frozen
    // state by itself.
    unit.isFrozen(true);
    Step();
    Use(ActiveSkill::Medusa);
    EXPECT_DOUBLE_EQ(unit.hp(), 10 * V);
    EXPECT_DOUBLE_EQ(unit.maxHp(), 20 * V);
    EXPECT_EQ(unit.baseDamage(), 0);
    // The mass becomes 2, but the heavier unit keeps its 5, so turning to stone must not make a
    // unit lighter.
    EXPECT_EQ(unit.mass(), 2);
    EXPECT_EQ(heavy.mass(), 5);
    EXPECT_EQ(LayerOf(unit), layers::PlayerSpecial);
    Run(1);
    EXPECT_NEAR(At(unit).x, -3, 0.05);
    EXPECT_TRUE(unit.isAttackDisabled() && !unit.isFrozen());
}

TEST_P(Cast, HealWorksEverySecondAndPartlyInTheLast)
{
    GameEntity &wounded = Friend(-3), &nearlyWhole = Friend(-6);
    wounded.ReplaceHp(1);
    nearlyWhole.ReplaceHp(995);
    GameEntity& skill = Use(ActiveSkill::Heal);
    // The sums below hold for this value only, so the test stops here if the config gives another.
    ASSERT_EQ(V, 5.5);
    EXPECT_NEAR(wounded.hp(), 151, 1e-3);
    EXPECT_EQ(nearlyWhole.hp(), 1000);

    // This unit misses the first heal. It gets five whole ones and a half, 1 + 150 * 5.5 = 826,
    // while the first unit gets six and a half and reaches 976.
    GameEntity& late = Friend(0);
    late.ReplaceHp(1);
    EXPECT_NEAR(SecondsUntil([&] { return !skill.isActive(); }), V / S, kFrames);
    EXPECT_NEAR(wounded.hp(), 1 + 150 * (1 + V), 1e-2);
    EXPECT_NEAR(late.hp(), 1 + 150 * V, 1e-2);
    EXPECT_TRUE(All(ecs::AnyOf(M::Healing(), M::HealTick())).empty());
}

TEST_P(Cast, CloneSplitsOnlyUnitsOnTheField)
{
    GameEntity& unit = Friend(-3, 100, 10, 5);
    // Stands inside the stronghold and must stay single, which is why just one clone is expected.
    Friend(-9.5f);
    Use(ActiveSkill::Clone);
    EXPECT_NEAR(SecondsUntil([&] { return !All(M::Clone()).empty(); }), 0.4, kFrames);
    Run(0.5f);
    ASSERT_EQ(All(M::Clone()).size(), 1u);
    // Original and clone end up alike. A cost of 5 is halved and rounded down to 2 for each of
    // them.
    for (const GameEntity* twin : {&unit, All(M::Clone()).front()}) {
        EXPECT_DOUBLE_EQ(twin->hp(), 100 * V);
        EXPECT_DOUBLE_EQ(twin->baseDamage(), 10 * V);
        EXPECT_EQ(twin->foodCost(), 2);
        EXPECT_FLOAT_EQ(twin->gameObjectLink()->scale().x, 0.75f);
    }
}

TEST_P(Cast, CloneWaitsUntilAZombieHasRisen)
{
    Arm(ActiveSkill::Necromancy);
    Friend(-3).isDead(true);
    Step();
    Use(ActiveSkill::Necromancy);
    Run(0.5f);
    const GameEntity& zombie = *All(M::Risen()).at(0);
    // The only friend is the zombie, so the clone awaited next must be its own. The skill is
    // accepted at once, yet the split may not come before the zombie takes part in the battle.
    EXPECT_TRUE(Use(ActiveSkill::Clone).isUsed());
    SecondsUntil([&] { return !All(M::Clone()).empty(); });
    EXPECT_FALSE(zombie.isIgnore());
}

TEST_P(Cast, CloneStopsWhereTheRoadIsFull)
{
    // Fills the road with 20 columns from -7 to 2.5 and 15 rows from -1 to 1.8, which makes 300
    // units, the limit at which Clone refuses to work.
    for (int i = 0; i < 300; ++i) Put(true, {float(i % 20) / 2 - 7, float(i / 20) / 5 - 1}, {.Hp = 100});
    EXPECT_FALSE(Use(ActiveSkill::Clone).isUsed());
    ecs::Group<GameEntity>& ours = game().GetGroup(ecs::AllOf(M::Unit(), M::Player()));
    // A copy, because the group itself shrinks when its units are destroyed.
    const std::vector<GameEntity*> army = ours.entities();
    for (int i = 0; i < 100; ++i) army[size_t(i)]->isDestroyed(true);
    Step();
    Use(ActiveSkill::Clone);
    // With 200 units left, the skill may make 100 clones. Plenty of food and auto battle tempt the
    // game to buy units during the split, but the places have to stay reserved.
    game().ReplaceFood(1000);
    game().autoBattleEntity()->isActive(true);
    EXPECT_FALSE(RunUntil(3, [&] { return ours.size() > 300; }))
        << "auto battle has bought units in the clones' places";
    EXPECT_EQ(All(ecs::AnyOf(M::Clone(), M::MultiSpawn())).size(), 100u) << "some were pushed off the field";
    const auto isWhole = [](const GameEntity* unit) { return unit->hp() == 100; };
    // Of the 200 units 100 are split and carry changed health, so the other 100 must still have
    // exactly what they began with.
    EXPECT_EQ(std::ranges::count_if(ours.entities(), isWhole), 100) << "a unit that isn't split must not be weakened";
}

TEST_P(Cast, TheCloneOfAFrozenUnitThawsWithIt)
{
    GameEntity& unit = Friend(-3);
    Do("suffer player ice");
    Use(ActiveSkill::Clone);
    // Longer than the 0.4 seconds a split takes, so the clone is there and has to be frozen too.
    Run(0.6f);
    EXPECT_EQ(All(M::Frozen()).size(), 2u);
    SecondsUntil([&] { return !unit.isFrozen(); });
    EXPECT_TRUE(All(M::Frozen()).empty());
}

TEST_P(Cast, PossessBorrowsFourAndGivesThemBack)
{
    for (int i = 0; i < 6; ++i) Foe(float(2 * i - 4));
    GameEntity& skill = Use(ActiveSkill::Possess);
    // The half second before the change of sides is the same at both speeds. The time V / S below
    // counts from its end.
    EXPECT_NEAR(SecondsUntil([&] { return !All(M::Possessed()).empty(); }), 0.5, kFrames);
    // Kept in a list of its own, since the matcher no longer finds these units once they are given
    // back.
    const std::vector<GameEntity*> puppets = All(M::Possessed());
    ASSERT_EQ(puppets.size(), 4u);
    for (const GameEntity* unit : puppets)
        EXPECT_TRUE(unit->isPlayer() && !unit->isEnemy() && LayerOf(*unit) == layers::PlayerMelee);
    EXPECT_NEAR(SecondsUntil([&] { return !skill.isActive(); }), V / S, kFrames);
    for (const GameEntity* unit : puppets)
        EXPECT_TRUE(!unit->isPlayer() && unit->isEnemy() && LayerOf(*unit) == layers::EnemyMelee);
}

TEST_P(Cast, APossessedStatueSlidesOutOfTheEnemysGate)
{
    GameEntity& unit = Foe(5);
    GameEntity& possess = Use(ActiveSkill::Possess);
    Run(0.6f);
    Use(ActiveSkill::Medusa);
    SecondsUntil([&] { return !possess.isActive(); });
    // Two skills overlap here. The unit must return to the enemy but remain stone, so it belongs
    // on the enemy's special layer and not on the melee one.
    EXPECT_TRUE(unit.isEnemy() && unit.isMovementDisabled() && LayerOf(unit) == layers::EnemySpecial);
    // A statue cannot walk, so it has to be moved out of the gate by other means or it would stay
    // there.
    unit.rigidbody()->SetPosition({9.9f, 0});
    Run(2);
    EXPECT_LT(At(unit).x, 9.4f);
}

TEST_P(Cast, VengeanceReturnsAtMostTheVictimsHealth)
{
    GameEntity& skill = Use(ActiveSkill::Vengeance);
    EXPECT_NEAR(skill.timer(), V / S, 1e-6);
    EXPECT_TRUE(TryGetBase(game(), true)->isVengeance());
    // Both victims deal no damage, so whatever the foes lose is their own blow returned. The blow
    // of 25 against 10 health returns 10, and the blow of 4 returns 4.
    Friend(-5, 10, 0);
    Friend(2, 1000, 0);
    GameEntity &killer = Foe(-3, 1000, 25), &tickler = Foe(4, 1000, 4);
    SecondsUntil([&] { return Lost(killer) > 0 && Lost(tickler) > 0; });
    EXPECT_EQ(Lost(killer), 10);
    EXPECT_EQ(Lost(tickler), 4);
    SecondsUntil([&] { return !skill.isActive(); });
    EXPECT_TRUE(All(M::Vengeance()).empty());
}

TEST_P(Cast, MinesWaitForAnEnemyNearby)
{
    Use(ActiveSkill::Mines);
    const std::vector<GameEntity*> mines = All(M::Mine());
    ASSERT_EQ(mines.size(), 5u);
    // The mines lie about 3 apart, at -6, -3, 0, 3 and 6, each up to 0.4 off.
    for (size_t i = 0; i < mines.size(); ++i) EXPECT_NEAR(mines[i]->position().x, 3.0 * double(i) - 6, 0.4);
    EXPECT_NEAR(SecondsUntil([&] { return All(M::Landed()).size() == 5; }), 1.85 / S, 0.15 + kFrames);

    // At 1.85 from its mine the foe must not set it off, while the next one, 0.9 to the side of
    // another mine, does so after a fuse that ignores S.
    GameEntity& beside = Put(false, mines[1]->position() + host::Vec2{0, 1.85f});
    Run(1);
    EXPECT_EQ(Lost(beside), 0);
    GameEntity& near = Put(false, {mines[3]->position().x + 0.9f, 0});
    EXPECT_NEAR(SecondsUntil([&] { return Lost(near) > 0; }), 0.4, kFrames);
    Run(1);
    // Checked a second later, so that a second mine going off would show as a greater loss.
    EXPECT_NEAR(Lost(near), V * D, 1e-9);
    EXPECT_EQ(All(M::Mine()).size(), 4u);
}

TEST_P(Cast, TheBlackHoleGathersAndBursts)
{
    GameEntity &left = Foe(-5), &right = Foe(5), &boss = Foe(7.5f);
    boss.isBoss(true);
    // Read anew from the collider at each call, because the skill shrinks it and later restores
    // it.
    const auto radius = [&] { return left.gameObjectLink()->get<host::CircleCollider>()->radius(); };
    Use(ActiveSkill::BlackHole);
    Run(2);
    EXPECT_LT(host::Distance(At(left), At(right)), 1.5f);
    EXPECT_LT(radius(), left.unitRadius() * 0.7f);
    // The burst comes three seconds after the cast at either speed: the two that have passed and
    // this one.
    EXPECT_NEAR(SecondsUntil([&] { return Lost(left) > 0; }), 1, kFrames);
    EXPECT_NEAR(Lost(right), V * D, 1e-9);
    EXPECT_EQ(At(boss).x, 7.5f);
    Run(1);
    EXPECT_FALSE(left.isMovementDisabled() || left.hasColliderRadius());
    EXPECT_EQ(radius(), left.unitRadius());
}

TEST_P(Cast, UnitsMergingIntoAChampionAreNotCloned)
{
    Friend(-3);
    Friend(-5);
    Use(ActiveSkill::Champion);
    Run(0.2f);
    // The two friends are already merging. Cloning them as well would leave more than the champion
    // and its clone.
    Use(ActiveSkill::Clone);
    Run(2);
    EXPECT_EQ(All(ecs::AllOf(M::Unit(), M::Player())).size(), 2u) << "the champion and its clone";
}

TEST_P(Cast, UnitBeingClonedBringsItsCloneToTheChampion)
{
    Friend(-3, 100);
    Friend(-5, 100);
    Use(ActiveSkill::Clone);
    // Computed before Champion overwrites V. Two units and their two clones still to come have 100
    // * V each.
    const double army = 4 * 100 * V;
    // Shorter than the 0.4 seconds of the split, so the champion is called while the clones do not
    // exist yet.
    Run(0.1f);
    Use(ActiveSkill::Champion);
    const GameEntity& champion = *All(M::Champion()).at(0);
    EXPECT_DOUBLE_EQ(champion.hp(), (army + champion.unitConfig()->Hp) * double(1.1f));
    Run(2);
    EXPECT_EQ(All(ecs::AllOf(M::Unit(), M::Player())).size(), 1u);
}

TEST_P(Cast, TheChampionHasTheSumOfAllUnits)
{
    for (int i = 0; i < 20; ++i) Put(true, {float(i % 10 - 4), float(i / 10)}, {.Hp = 10, .Damage = 2, .FoodCost = 3});
    GameEntity& skill = Use(ActiveSkill::Champion);
    GameEntity& champion = *All(M::Champion()).at(0);
    // Twenty units bring 200 health, 40 damage and a cost of 60. The champion adds its own health
    // and damage first, then the sum is multiplied, health by 1.1 and damage by V.
    EXPECT_DOUBLE_EQ(champion.hp(), (200 + champion.unitConfig()->Hp) * double(1.1f));
    EXPECT_DOUBLE_EQ(champion.baseDamage(), (40 + champion.unitConfig()->Damage) * V);
    EXPECT_EQ(champion.foodCost(), 60);
    EXPECT_FLOAT_EQ(champion.attackSpeedMultiplier(), float(S));
    EXPECT_NEAR(skill.timer(), 2.05, 1e-4);
    // The champion stands ignored until the merging is over, which takes as long at speed 2 as at
    // speed 1.
    EXPECT_NEAR(SecondsUntil([&] { return !champion.isIgnore(); }), 1.75, kFrames);
    EXPECT_FALSE(champion.isMovementDisabled() || champion.isAttackDisabled());
    EXPECT_EQ(All(M::Unit()), std::vector{&champion});
}

} // namespace
