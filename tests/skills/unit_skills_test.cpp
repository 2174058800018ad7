/*
 * Teaches skills to units that stand at fixed places in a battle without waves, and checks what
 * each skill does to hit points, damage, speed and position. Some tests trigger a skill directly
 * through Fire, while others wait for the blow, death or loss of health that sets it off. Friends
 * deal 10 damage and foes none unless told otherwise, so a loss of 15 is a blow raised by half.
 * Units that may vanish during a test are held by GameEntityRef, which turns false when the entity
 * is gone.
 */
#include "config/unit_skills_config.h"
#include "host/random.h"
#include "skill_battle.h"
#include "skills/unit/targets.h"
#include "skills/unit/unit_skills.h"

namespace {

class UnitSkills : public SkillBattle {
protected:
    using M = GameMatcher;
    void SetUp() override { Begin(); }

    // What the value means depends on the skill: for multi_attack it is the chance of success, for
    // others the strength of the effect.
    GameEntity& Teach(GameEntity& unit, std::string_view id, double value)
    {
        return GiveUnitSkill(unit, game().unitSkillsConfig()->GetUnitSkillConfig(id), value);
    }
    // Each trigger needs a frame of its own, because the flag is used up in the step that follows;
    // setting it twice without a step would count once.
    void Fire(GameEntity& skill, int times = 1)
    {
        for (int i = 0; i < times; ++i) {
            skill.isTrigger(true);
            Step();
        }
    }
    /// The hit points that the next hit takes.
    double NextHitOn(const GameEntity& unit)
    {
        // Blows that land in the same frame come back as one sum.
        const double before = unit.hp();
        SecondsUntil([&] { return unit.hp() < before; });
        return before - unit.hp();
    }
};

TEST_F(UnitSkills, SelectorsFindTheirTargets)
{
    GameEntity &owner = Friend(0), &ally = Friend(-3), &near = Foe(2), &equallyNear = Foe(-2), &next = Foe(4),
               &far = Foe(7);
    // As close as the nearest foe, but dead, so no selector may return it.
    Foe(2).isDead(true);
    owner.AddTarget(near);
    using enum TargetSelector::Kind;
    // Of the two foes at distance 2 the one spawned first is the closest. Ranges include their
    // edge: 4 still reaches the foe at 4. PickAroundTarget measures from the current target at 2,
    // so it takes that foe and the one at 4, but not the one at -2.
    const std::pair<TargetSelector, std::vector<GameEntityRef>> cases[] = {
        {{Self}, {owner}},
        {{PickClosestTarget}, {near}},
        {{PickFurthestTarget}, {far}},
        {{PickCurrentTarget}, {near}},
        {{PickInRangeTarget, 4}, {near, equallyNear, next}},
        {{PickInRangeTarget, 3, true}, {ally}},
        {{PickInRangeTarget, 1}, {}},
        {{PickAroundTarget, 2}, {near, next}}};
    for (const auto& [selector, expected] : cases)
        EXPECT_EQ(FindTargets(selector, owner), expected) << int(selector.Pick);
    // Seen from the foe at 7, the ally at -3 is 10 away and the owner only 7.
    EXPECT_EQ(FindTargets({PickFurthestTarget}, far), std::vector<GameEntityRef>{ally});
}

TEST_F(UnitSkills, OnlySuccessfulTriggersCountAndTheLimitEndsTheSkill)
{
    GameEntity& unit = Friend(-5, 100, 10);
    // No foe is on the field, so the trigger is used up without being counted.
    GameEntity& aimless = Teach(unit, "weaken", 1);
    Fire(aimless);
    EXPECT_EQ(aimless.count(), 0);
    EXPECT_FALSE(aimless.isTrigger());

    GameEntity& lucky = Teach(unit, "multi_attack", 0.25);
    // A roll equal to the chance succeeds: 0.26 fails against 0.25, and 0.25 passes.
    host::random().Script({0.26f, 0.25f});
    Fire(lucky);
    EXPECT_EQ(lucky.count(), 0);
    Fire(lucky, 3);
    EXPECT_EQ(lucky.count(), 1) << "not again while it lasts";

    // The fifth success ends the skill and destroys its entity, so a plain reference would dangle
    // here. Five stacks of a tenth of the original give 100 + 5 * 10 = 150; compounding would give
    // about 161.
    const GameEntityRef trophy = Teach(unit, "trophy", 1);
    Fire(*trophy.get(), 5);
    EXPECT_FALSE(trophy);
    EXPECT_DOUBLE_EQ(unit.maxHp(), 150) << "each stack adds what the first one did";
    EXPECT_DOUBLE_EQ(unit.baseDamage(), 15);

    unit.isDead(true);
    Step();
    EXPECT_TRUE(All(ecs::AnyOf(M::BattleUnitSkill(), M::BuffUnitSkill(), M::UnitSkill())).empty());
}

TEST_F(UnitSkills, MultiAttackSpeedsUpThreeAttacks)
{
    GameEntity &unit = Friend(0), &enemy = Foe(2);
    const double cooldown = unit.baseAttackCooldown();
    GameEntity& skill = Teach(unit, "multi_attack", 1);
    NextHitOn(enemy);
    // No roll can pass a chance of -1, so the running series ends without a new one. The first
    // blow counts towards the 30, which leaves two more to land within one normal cooldown.
    skill.ReplaceSuccessChance(-1);
    EXPECT_LT(SecondsUntil([&] { return Lost(enemy) >= 30; }), cooldown);
    EXPECT_FALSE(unit.hasMultiAttack());
    EXPECT_EQ(unit.attackSpeedMultiplier(), 1);
}

TEST_F(UnitSkills, RushLeapsAndStrikesHarderOnce)
{
    GameEntity &unit = Friend(0), &enemy = Foe(4.5f);
    const int layer = unit.gameObjectLink()->get<host::Collider>()->layer();
    Teach(unit, "rush", 0.5);
    // 10 * 1.5 = 15. The unit's own speed is 0, so only the leap can bring it within reach of the
    // foe.
    EXPECT_EQ(NextHitOn(enemy), 15);
    EXPECT_NEAR(At(unit).x, 4.5f - unit.attackRadius() - enemy.unitRadius(), 0.2);
    Run(0.1f);
    EXPECT_EQ(unit.gameObjectLink()->get<host::Collider>()->layer(), layer);
    EXPECT_FALSE(unit.hasRush());
}

TEST_F(UnitSkills, TheExtraShotDoesntStopItsOwnersAttacks)
{
    GameEntity &unit = Friend(0), &enemy = Foe(5);
    Teach(unit, "extra_shot", 0.5);
    EXPECT_EQ(NextHitOn(enemy), 15);
    EXPECT_FALSE(unit.isAttackDisabled());

    SecondsUntil([&] { return unit.isWindingUpAttack(); });
    // Cancels the wind-up while its timer is already gone; the unit must still be able to attack
    // afterwards.
    unit.RemoveTimer(); // as when the battle's speed changes
    unit.isCancelAttack(true);
    Run(0.1f);
    EXPECT_FALSE(unit.isAttackDisabled());
}

TEST_F(UnitSkills, ExecuteKillsAtAQuarterOfHealthOrLess)
{
    GameEntity& unit = Friend(0);
    const GameEntityRef enemy = Foe(2, 100);
    // The first blow leaves 35 of 100, which is above a quarter, and the foe lives. The second
    // leaves 25, exactly a quarter, and kills it.
    enemy->ReplaceHp(45);
    Teach(unit, "execute", 1);
    NextHitOn(*enemy.get());
    Run(0.1f);
    EXPECT_EQ(enemy->hp(), 35);
    NextHitOn(*enemy.get());
    Step();
    EXPECT_FALSE(enemy);
}

TEST_F(UnitSkills, PushIsHalfAsStrongNearTheStronghold)
{
    // The unit stands to the left of its foe, so the push goes towards positive x: at full speed
    // from 0, at half from 6. Both die before the next pair is placed.
    for (const auto& [x, speed] : {std::pair{0.f, 4.f}, {6.f, 2.f}}) {
        GameEntity &unit = Friend(x - 2), &enemy = Foe(x);
        Teach(unit, "push", 1);
        NextHitOn(enemy);
        EXPECT_NEAR(enemy.rigidbody()->velocity().x, speed, 0.1);
        unit.isDead(true);
        enemy.isDead(true);
    }
}

TEST_F(UnitSkills, RecoilHurtsTheAttackerButCausesNoRecoil)
{
    GameEntity &unit = Friend(0, 1000, 0), &enemy = Foe(2, 1000, 20);
    Teach(unit, "recoil", 0.3);
    Teach(enemy, "recoil", 0.5);
    // With its attacks off, the unit can hurt the foe only by recoil: 0.3 * 20 = 6. If that set
    // off the foe's own recoil, the unit would have lost 20 + 0.5 * 6 = 23.
    unit.isAttackDisabled(true);
    EXPECT_NEAR(NextHitOn(enemy), 6, 1e-9);
    Run(0.2f);
    EXPECT_EQ(Lost(unit), 20);
}

TEST_F(UnitSkills, BerserkComesOnceAtThirtyPercent)
{
    GameEntity& unit = Friend(0, 100, 10);
    Teach(unit, "berserk", 0.5);
    // The health goes from 100 to 31, 30 and 20. Exactly 30 is low enough, and the third hit
    // doesn't raise the damage again.
    for (const auto& [hit, damage] : {std::pair{69, 10}, {1, 15}, {10, 15}}) {
        HitEntity(unit, hit, nullptr);
        Step();
        EXPECT_EQ(unit.baseDamage(), damage);
    }
}

TEST_F(UnitSkills, WeakenStacksThreeTimesCritComboWithoutLimit)
{
    GameEntity &unit = Friend(0), &enemy = Foe(5, 100, 50);
    Step();
    // Each stack takes a fifth of the original value, and the fourth has no effect: 100 - 3 * 20 =
    // 40 and 50 - 3 * 10 = 20. All four stacks of crit_combo count, 4 * 0.05 = 0.2.
    Fire(Teach(unit, "weaken", 1), 4);
    EXPECT_NEAR(enemy.maxHp(), 40, 1e-9);
    EXPECT_NEAR(enemy.baseDamage(), 20, 1e-9);
    Fire(Teach(unit, "crit_combo", 0.05), 4);
    EXPECT_NEAR(unit.unitCritChance(), 0.2, 1e-9);
}

TEST_F(UnitSkills, MendAndBattleCryReachTheFriendsAround)
{
    GameEntity &unit = Friend(0), &far = Friend(-6);
    GameEntity& near = Put(true, {-2, 1}, {.Hp = 100, .MoveSpeed = 0.1f});
    for (GameEntity* wounded : {&unit, &near, &far}) wounded->ReplaceHp(10);
    GameEntity& speed = *game().battleSpeedEntity();
    speed.ReplaceMultiplier(speed.multiplier() * 2);
    Step();
    Teach(unit, "mend", 0.2);
    Teach(unit, "battle_cry", 0.5);
    Teach(unit, "battle_cry", 0.5);
    Run(0.1f);
    // Mend gives a fifth of the receiver's own maximum, 0.2 * 100 = 20, and passes over its owner
    // and the friend at -6.
    EXPECT_EQ((std::array{unit.hp(), near.hp(), far.hp()}), (std::array{10.0, 30.0, 10.0}));
    // 0.1 doubled by the battle's speed and raised by half is 0.3. After the next doubling the cry
    // has ended, which leaves 0.1 * 4 = 0.4.
    EXPECT_FLOAT_EQ(near.moveSpeed(), 0.3f) << "battle cries don't add up";
    speed.ReplaceMultiplier(speed.multiplier() * 2);
    Run(1);
    EXPECT_EQ(near.hp(), 50);
    EXPECT_FLOAT_EQ(near.moveSpeed(), 0.4f);
}

TEST_F(UnitSkills, ACloneDoesntCopyTemporarySpeed)
{
    GameEntity& unit = Put(true, {0, 0}, {.Hp = 100, .MoveSpeed = 0.1f});
    Foe(2);
    Teach(Friend(-2), "battle_cry", 0.5);
    Run(0.5f);
    Fire(Teach(unit, "multi_attack", 1));
    // Both boosts have to be active at this moment, or the clone's plain speeds would prove
    // nothing.
    ASSERT_TRUE(unit.hasBattleCry() && unit.hasMultiAttack());
    const GameEntity& clone = SpawnClone(contexts(), unit, {1, 0}, 0, 0, true);
    EXPECT_FLOAT_EQ(clone.moveSpeed(), 0.1f);
    EXPECT_FLOAT_EQ(clone.attackSpeedMultiplier(), 1);
}

TEST_F(UnitSkills, AttacksCanBurnPoisonAndFreeze)
{
    GameEntity &unit = Friend(0), &enemy = Foe(2);
    for (const char* id : {"fire", "venom"}) Teach(unit, id, 1);
    NextHitOn(enemy);
    EXPECT_TRUE(enemy.isBurning() && enemy.hasPoisoned());
    Teach(unit, "frostbite", 1);
    EXPECT_LT(SecondsUntil([&] { return enemy.isFrozen(); }), 2);
}

TEST_F(UnitSkills, DeathLeavesABlastTwoMinionsAndAZombie)
{
    GameEntity &unit = Friend(0), &enemy = Foe(2);
    for (const char* id : {"last_blast", "spawnlings", "undead"}) Teach(unit, id, 1);
    // The blast deals 10 * 1.5 = 15. Minions and the risen unit take 30 and 40 percent of a
    // starting unit's health, not of the 1000 that their owner had.
    HitEntity(unit, 1000, nullptr);
    EXPECT_EQ(NextHitOn(enemy), 15);
    Run(0.4f);
    const double hp = GetStartingUnitHp(contexts());
    ASSERT_EQ(All(ecs::AllOf(M::Minion(), M::Player())).size(), 2u);
    EXPECT_NEAR(All(M::Minion()).front()->maxHp(), hp * 0.3, 1e-5);
    ASSERT_EQ(All(ecs::AllOf(M::Risen(), M::Player())).size(), 1u);
    EXPECT_NEAR(All(M::Risen()).front()->maxHp(), hp * 0.4, 1e-5);
}

} // namespace
