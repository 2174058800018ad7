// Where fighters stand, and what their attacks reach.

#include "battle/combat/combat.h"
#include "battle/combat/damage_numbers.h"
#include "battle/combat/hit_points.h"
#include "battle/field/map.h"
#include "config/effects.h"
#include "config/unit_config.h"
#include "host/scene/scene.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "host/world/rig.h"
#include "support/running_game.h"

namespace {

class Reach : public RunningGame {
protected:
    // MoveOffset equals the starting height, so a unit keeps to its own line. A speed of 0 pins it
    // to its place, which most tests use to control the distances.
    GameEntity& Place(const std::string& unit, bool isPlayer, host::Vec2 place, float speed = 1)
    {
        UnitStrength strength;
        strength.Hp = 1000;
        strength.Damage = 1;
        strength.MoveSpeed = speed;
        strength.MoveOffset = place.y;
        return SpawnUnit(contexts(), place, *host::LoadConfig<UnitConfig>(unit), strength, isPlayer);
    }
    static float XOf(const GameEntity& unit) { return unit.rigidbody()->position().x; }
};

TEST_F(Reach, DuellistsStandApartAndHitEachOther)
{
    StartBattle();
    for (const char* unit : {"clay-0", "clay-2", "bronze-0", "sail-2", "spark-2", "zombie-shambler", "hero"}) {
        SCOPED_TRACE(unit);
        // The next wave is put off in each round, so that no other enemy joins the duel.
        game().GetEntityWithFeature("Waves")->ReplaceTimer(100);
        GameEntity &left = Place(unit, true, {-2, 0}), &right = Place(unit, false, {2, 0});
        Run(3);
        EXPECT_GT(XOf(right) - XOf(left), host::rig().Unit(unit).box().w + 0.5f);
        EXPECT_LT(left.hp(), left.maxHp());
        EXPECT_LT(right.hp(), right.maxHp());
        left.isDestroyed(true);
        right.isDestroyed(true);
        // The step removes this pair before the next one is placed on the same spots.
        Step();
    }
}

TEST_F(Reach, InZombieRushOnlyATargetedUnitLeavesTheLine)
{
    StartBattle(DungeonType::ZombieRush);
    const GameEntity &shotAt = Place("sail-0", true, {0.1f, 1}), &beside = Place("sail-0", true, {0.1f, -1.5f});
    // The spitter can't move and shares the line at y = 1 with only one of the two units, which
    // makes that one its target.
    Place("zombie-spitter", false, {3.5f, 1}, 0);
    Run(2);
    EXPECT_GT(XOf(shotAt), 1);
    EXPECT_LT(XOf(beside), 0.3f);
}

TEST_F(Reach, CrowdStaysOnTheRoad)
{
    StartBattle();
    Do("units player 0 20");
    Do("units enemy 0 20");
    Run(9);
    for (const GameEntity& unit : game().GetGroup(GameMatcher::Unit()))
        EXPECT_LT(std::abs(unit.rigidbody()->position().y), 2.6f);
}

TEST_F(Reach, OverlappingUnitsAreDrawnApartButDontMove)
{
    StartBattle();
    const GameEntity &fighter = Place("clay-0", true, {-4, 0}, 0), &shooter = Place("clay-1", true, {-4.1f, 0.1f}, 0);
    Run(1.5f);
    // This compares where the units are drawn, while the two checks below look at their bodies,
    // which must stay 0.1 apart.
    EXPECT_GT(fighter.gameObjectLink()->position().x - shooter.gameObjectLink()->position().x, 0.9f);
    EXPECT_FLOAT_EQ(XOf(shooter), -4.1f);
    EXPECT_FLOAT_EQ(XOf(fighter), -4);
}

TEST_F(Reach, SimultaneousDamageNumbersStandApartInThePicture)
{
    StartBattle();
    // Five numbers appear at once on open ground and five at the enemy's stronghold, close to the
    // edge, where they must spread without leaving the picture.
    for (const host::Vec2 place : {host::Vec2{0, 3}, GetEffectPosition(*TryGetBase(game(), false))})
        for (int i = 0; i < 5; ++i) CreateDamageNumber(game(), "12", place, false, false, false);
    std::vector<host::Vec2> places;
    for (const auto& object : host::scene().root().children())
        if (object->name() == "DamageNumberUiView") places.push_back(object->position());
    ASSERT_EQ(places.size(), 10u);
    for (size_t i = 0; i < places.size(); ++i) {
        EXPECT_LT(places[i].x, 9);
        // Each pair is compared once, including numbers from different places.
        for (size_t j = 0; j < i; ++j) EXPECT_GT(host::Distance(places[i], places[j]), 0.6f);
    }
}

TEST_F(Reach, ADamageNumberStandsOverItsUnit)
{
    StartBattle();
    GameEntity& front = Place("clay-0", true, {-4, -1}, 0);
    Place("clay-1", true, {-4, 0.2f}, 0);
    HitEntity(front, 12, nullptr);
    Step();
    EXPECT_LT(host::Distance(Find("DamageNumberUiView")->position(), GetEffectPosition(front)), 0.1f);
}

TEST_F(Reach, AHealthBarDoesntCoverTheUnitBehind)
{
    StartBattle();
    // Both stand at the same height, so their bars can be compared directly. Only the first has a
    // unit close behind it, and its bar has to move down.
    GameEntity &front = Place("clay-0", true, {-4, -1}, 0), &alone = Place("clay-0", true, {0, -1}, 0);
    Place("clay-1", true, {-4, 0.2f}, 0);
    const auto barOf = [](const GameEntity& unit) { return unit.gameObjectLink()->FindChild("HpBar")->position().y; };
    for (GameEntity* unit : {&front, &alone}) unit->ReplaceHp(500);
    Run(0.1f);
    EXPECT_LT(barOf(front), barOf(alone) - 0.15f);
    EXPECT_FLOAT_EQ(barOf(alone), alone.effectPosition().y);
}

TEST_F(Reach, ADeadUnitIsShownFallingThenRemoved)
{
    StartBattle();
    // The reference turns false once the entity is gone, which a plain C++ reference couldn't
    // tell.
    const GameEntityRef unit = Place("clay-0", false, {2, 0}, 0);
    auto& puppet = *unit->gameObjectLink()->get<host::Puppet>();
    puppet.Play("attack");
    Run(0.2f);
    // The weapon's place is noted before the blow because the living puppet goes away with its
    // unit.
    const host::Vec2 raised = puppet.Bounds("weapon").center();
    HitEntity(*unit.get(), 1000, nullptr);
    Step();
    EXPECT_FALSE(unit);
    const host::Object* fallen = Find("Fallen");
    ASSERT_TRUE(fallen);
    EXPECT_LT(host::Distance(fallen->get<host::Puppet>()->Bounds("weapon").center(), raised), 0.2f)
        << "it falls out of another pose";
    Run(1);
    EXPECT_FALSE(Find("Fallen"));
}

TEST_F(Reach, UnitsThatDieAtOnceDontFallInStep)
{
    StartBattle();
    // The two are alike and die in the same frame, so different heights of their heads can only
    // come from the fall itself.
    for (GameEntity* unit : {&Place("clay-0", false, {2, 0}, 0), &Place("clay-0", false, {5, 0}, 0)})
        HitEntity(*unit, 1000, nullptr);
    Run(0.3f);
    std::vector<float> heads;
    for (const host::Puppet* puppet : host::scene().root().findAll<host::Puppet>())
        if (puppet->object().name() == "Fallen") heads.push_back(puppet->Bounds("head").y);
    ASSERT_EQ(heads.size(), 2u);
    EXPECT_GT(std::abs(heads[0] - heads[1]), 0.02f);
}

TEST_F(Reach, AThrowerThatDiesInTheAirDropsWithoutWhatItHasThrown)
{
    StartBattle();
    GameEntity& unit = Place("clay-1", false, {2, 0}, 0);
    auto& puppet = *unit.gameObjectLink()->get<host::Puppet>();
    // The unit is raised by hand and is half a second into its attack when it dies, so the fallen
    // figure has to take over both its height and its empty hand.
    puppet.look.lift = 1;
    puppet.Play("attack");
    Run(0.5f);
    HitEntity(unit, 1000, nullptr);
    Step();
    ASSERT_TRUE(Find("Fallen"));
    const host::Puppet& fallen = *Find("Fallen")->get<host::Puppet>();
    EXPECT_GT(fallen.look.lift, 0.9f);
    Run(0.3f);
    EXPECT_EQ(fallen.look.lift, 0);
    EXPECT_TRUE(fallen.Corners(0, "ammo").empty());
    // The head is still found, which shows that the missing ammo is really hidden and not just the
    // result of an empty figure.
    EXPECT_FALSE(fallen.Corners(0, "head").empty());
}

TEST_F(Reach, AUnitThatDiesAsItThawsFallsWithoutItsIce)
{
    StartBattle();
    GameEntity& unit = Place("clay-0", false, {2, 0}, 0);
    unit.isFrozen(true);
    Step();
    // No step lies between the thaw and the blow, so the unit dies before its picture has had a
    // frame to lose the ice.
    unit.isFrozen(false);
    HitEntity(unit, 1000, nullptr);
    Step();
    ASSERT_TRUE(Find("Fallen"));
    EXPECT_FALSE(Find("Fallen")->get<host::Puppet>()->look.frozen);
}

TEST_F(Reach, ZombieThatRisesOffTheRoadStaysThere)
{
    StartBattle(DungeonType::ZombieRush);
    // This is far outside the road, where ordinary units stay below 2.6. The zombie must not be
    // pushed back onto it.
    const GameEntity& zombie = Place("zombie-shambler", false, {5, 7}, 0);
    Run(0.5f);
    EXPECT_NEAR(zombie.rigidbody()->position().y, 7, 0.01f);
}

TEST_F(Reach, BulletStrikesTheFirstOpponentOnItsLine)
{
    StartBattle();
    GameEntity& shooter = Place("clay-0", true, {-6, 0}, 0);
    const GameEntity& own = Place("clay-0", true, {-4, 0}, 0);
    const GameEntity &first = Place("clay-0", false, {0, 0}, 0), &second = Place("clay-0", false, {3, 0}, 0);
    Step();
    // The line runs through all three units. The bullet passes its own side, takes 7 from the
    // first opponent, which leaves 993, and is gone before it reaches the second.
    const GameEntityRef bullet = ShootBullet(shooter, {-5, 0}, {5, 0}, 7);
    Run(0.3f);
    EXPECT_EQ(own.hp(), 1000);
    EXPECT_EQ(first.hp(), 993);
    EXPECT_EQ(second.hp(), 1000);
    EXPECT_FALSE(bullet);
}

TEST_F(Reach, ShotThatMissesSetsOffItsExplosion)
{
    StartBattle();
    GameEntity& shooter = Place("clay-0", true, {-4, 0}, 0);
    GameEntity& target = Place("clay-0", false, {0, 0}, 0);
    ShootBallisticProjectile(shooter, target, GetBallisticProjectileData(*host::LoadConfig<UnitConfig>("clay-1")));
    // The explosion is attached to the projectile already in flight, and GetSingle relies on there
    // being just one.
    AddOnHitExplosion(shooter, {3, 0.5f, "blast"}, 10, *game().GetGroup(GameMatcher::Projectile()).GetSingle(game()));
    // The target is moved after the shot, so the projectile lands where it stood. The blast still
    // reaches it and costs 5 health, half of the 10 given above.
    target.rigidbody()->SetPosition({0, -2.5f});
    Run(0.7f);
    EXPECT_EQ(target.hp(), 995);
}

TEST_F(Reach, BurningBossShowsFlames)
{
    StartBattle(DungeonType::Bosses);
    Do("suffer enemy fire");
    Step();
    EXPECT_TRUE(Find("Boss/fire"));
}

} // namespace
