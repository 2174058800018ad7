/*
 * Builds small worlds of balls and walls, advances them in fixed steps and checks where the bodies
 * end up, whom they touched and what rays hit. The fixture holds one Physics and one Scene; its
 * helpers create objects in a fixed order and return the component that a test goes on to change.
 * Time passes only through Run or Advance, and 60 steps make one second. Destroyed objects are
 * cleared by EndDestroyed, which a test calls itself between steps.
 */
#include "host/world/physics.h"

#include "host/errors.h"
#include "host/scene/scene.h"

#include <gtest/gtest.h>

namespace host {
namespace {

struct PhysicsTest : testing::Test {
    // Declared before the scene and therefore destroyed after it, so the physics outlives the
    // scene during teardown.
    Physics physics;
    Scene scene;

    // Gravity is switched off, so a ball moves only by what the test does to it. The object is
    // placed before it gets its body.
    Body& MakeBall(Vec2 position, float radius = 0.5f, int layer = 0)
    {
        Object& object = Object::Create("Ball");
        object.SetPosition(position);
        Body& body = object.Add<Body>();
        body.SetGravityScale(0);
        CircleCollider& circle = object.Add<CircleCollider>();
        circle.SetRadius(radius);
        circle.SetLayer(layer);
        return body;
    }
    // The body is fixed, so balls can't push the wall away. Position and scale are set before the
    // outline is handed over; an empty list of paths is accepted.
    PolygonCollider& MakeWall(std::vector<PolygonCollider::Path> paths, Vec2 position = {}, Vec2 scale = {1, 1})
    {
        Object& object = Object::Create("Wall");
        object.SetPosition(position);
        object.SetScale(scale);
        object.Add<Body>().SetFixed(true);
        PolygonCollider& wall = object.Add<PolygonCollider>();
        wall.SetPaths(std::move(paths));
        return wall;
    }
    void Run(
        int steps, const std::function<void()>& beforeStep = [] {})
    {
        // Advancing by exactly one step length makes one step per round, and `beforeStep` runs
        // ahead of it. The time passed to the callback isn't needed.
        for (int i = 0; i < steps; ++i) physics.Advance(Physics::kStep, [&](float) { beforeStep(); });
    }
};

/// Records what it touched, then calls `then`.
struct Feeler : Behaviour, IContact {
    std::vector<std::string> touched;
    std::function<void(Collider& own, Collider& other)> then;
    void OnContact(Collider& own, Collider& other) override
    {
        // The name is copied before `then` runs, because `then` may destroy the other object.
        touched.push_back(other.object().name());
        if (then) then(own, other);
    }
};

TEST_F(PhysicsTest, DrivenBodiesWalkAtTheirSpeedWhateverTheirMass)
{
    Body &light = MakeBall({0, 0}), &heavy = MakeBall({0, 3});
    heavy.SetMass(50);
    for (Body* body : {&light, &heavy}) body->SetDamping(8);
    Run(120, [&] {
        // The force is mass * 12, an acceleration of 12 for both bodies. Damping of 8 balances it
        // at 12 / 8 = 1.5, whatever the mass. Two seconds are long enough to get there.
        for (Body* body : {&light, &heavy}) body->AddForce({body->mass() * 8 * 1.5f, 0});
    });
    EXPECT_NEAR(light.velocity().x, 1.5f, 1e-3f);
    EXPECT_NEAR(heavy.velocity().x, 1.5f, 1e-3f);
    EXPECT_NEAR(Distance(light.object().worldPosition(), light.position()), 0, 1e-5f);
}

TEST_F(PhysicsTest, BodiesFollowImpulsesAndGravity)
{
    Body &thrown = MakeBall({0, 0}), &falling = MakeBall({5, 0});
    thrown.SetMass(2);
    // An impulse of 6 on a mass of 2 gives a speed of 3, so the ball is at x = 3 after one second.
    // The other ball gains 9.81 of downward speed in that time.
    thrown.AddImpulse({6, 0});
    falling.SetGravityScale(1);
    Run(60);
    EXPECT_NEAR(thrown.position().x, 3, 1e-3f);
    EXPECT_NEAR(falling.velocity().y, -9.81f, 1e-3f);
}

TEST_F(PhysicsTest, ObjectsAndBodiesFollowEachOther)
{
    Body& body = MakeBall({1, 1});
    EXPECT_EQ(body.position(), Vec2(1, 1));
    body.object().SetPosition({4, 2}); // by a tween, for instance
    // The body reports the new place at once, before any step has run.
    EXPECT_EQ(body.position(), Vec2(4, 2));
    Run(1);
    EXPECT_EQ(body.position(), Vec2(4, 2));

    body.SetVelocity({6, 0});
    // One whole step moves the body by 6 / 60 = 0.1 to 4.1. The half step left over is kept, and
    // the object is shown half a step further, at 4.15.
    physics.Advance(Physics::kStep * 1.5f, [](float) {});
    EXPECT_NEAR(body.position().x, 4.1f, 1e-4f);
    EXPECT_NEAR(body.object().worldPosition().x, 4.15f, 1e-4f) << "objects keep moving between two steps";
    // Together with the half step kept from before, this makes a second whole step.
    physics.Advance(Physics::kStep * 0.5f, [](float) {});
    EXPECT_NEAR(body.position().x, 4.2f, 1e-4f);

    // The speed is still set, so ten more steps would carry the body to 5.2 if it were simulated.
    body.SetSimulated(false);
    Run(10);
    EXPECT_NEAR(body.position().x, 4.2f, 1e-4f);
}

TEST_F(PhysicsTest, BodiesCollideOnlyIfTheirLayersTouch)
{
    physics.SetLayers({"Player", "Enemy", "Ghost"});
    // The second argument is a bit mask of layers, here only the bit of "Enemy".
    physics.LetTouch(physics.GetLayer("Player"), 1 << physics.GetLayer("Enemy"));
    Body &player = MakeBall({-2, 0}, 0.5f, 0), &enemy = MakeBall({2, 0}, 0.5f, 1), &ghost = MakeBall({0, 0}, 0.5f, 2);
    player.SetVelocity({2, 0});
    enemy.SetVelocity({-2, 0});
    Run(120);
    EXPECT_LT(player.position().x, 0);
    EXPECT_GT(enemy.position().x, 0);
    // The two stop when their centres are two radii apart, 0.5 + 0.5. The ghost stands between
    // them and overlaps both, yet isn't pushed.
    EXPECT_NEAR(Distance(player.position(), enemy.position()), 1, 0.05f);
    EXPECT_EQ(ghost.position(), Vec2());
    EXPECT_THROW(physics.GetLayer("Nobody"), ArgumentError);
    // Three layers were named, so 2 is the highest valid number.
    EXPECT_THROW(ghost.object().get<CircleCollider>()->SetLayer(3), ArgumentError);

    // A unit that changes sides collides with its former friends.
    player.object().get<CircleCollider>()->SetLayer(1);
    // The collision used up the speed, so it is set again. From about -0.5 the player can cover 4
    // units in two seconds, and must get past the enemy whose layer it now shares.
    player.SetVelocity({2, 0});
    Run(120);
    EXPECT_GT(player.position().x, 1);
}

TEST_F(PhysicsTest, ContactsReachBothSidesOnceAfterTheStep)
{
    Body &ball = MakeBall({0, 0}), &trigger = MakeBall({2, 0});
    trigger.object().SetName("Trigger");
    trigger.object().get<CircleCollider>()->SetTrigger(true);
    auto &ballFeels = ball.object().Add<Feeler>(), &triggerFeels = trigger.object().Add<Feeler>();
    ball.SetVelocity({3, 0});
    Run(120);
    // The balls overlap while x goes from 1 to 3, which takes about 40 steps, but only the
    // beginning counts as a contact.
    EXPECT_EQ(ballFeels.touched, std::vector<std::string>{"Trigger"});
    EXPECT_EQ(triggerFeels.touched, std::vector<std::string>{"Ball"});
    EXPECT_NEAR(ball.position().x, 6, 1e-3f) << "a trigger doesn't stop the ball";
}

TEST_F(PhysicsTest, ObjectsMayBeDestroyedDuringAContact)
{
    Body& arrow = MakeBall({0, 0}, 0.1f);
    int hits = 0;
    arrow.object().Add<Feeler>().then = [&](Collider& own, Collider& other) { // it sticks where it hits
        ++hits;
        // `own` is still asked for its object after it was removed, so a removed collider has to
        // stay readable until the contact call is over.
        own.object().Remove(own);
        own.object().Remove(arrow);
        // As a child of the target, the arrow goes down with it in the next line.
        own.object().SetParent(&other.object());
        other.object().Destroy();
    };
    std::vector<Feeler*> targets;
    // The arrow moves 20 / 60 = 0.33 per step. It can go from 0.33 to 0.67 in one step and so
    // reach all three targets at once, whose surfaces it meets between 0.4 and 0.5. Contacts still
    // waiting must then be dropped.
    for (float y : {-0.3f, 0.f, 0.3f}) targets.push_back(&MakeBall({1, y}).object().Add<Feeler>());
    targets[0]->then = [](Collider& own, Collider&) { own.object().SetActive(false); };
    arrow.SetVelocity({20, 0});
    // Runs step by step, so that destroyed objects are cleared between steps and the next step has
    // to cope with their absence.
    for (int i = 0; i < 30; ++i) {
        Run(1);
        scene.EndDestroyed();
    }
    EXPECT_EQ(hits, 1); // the arrow is destroyed with its target
}

TEST_F(PhysicsTest, RaysHitTheNearestOfTheirLayers)
{
    physics.SetLayers({"Friend", "Foe"});
    Body &caster = MakeBall({0, 0}, 0.5f, 1), &near = MakeBall({3, 0}, 0.5f, 0), &far = MakeBall({6, 0}, 0.5f, 1);
    // The mask lets through layer 1 only. The near ball is on layer 0 and the caster is left out
    // by name, so the ray meets the far ball at 6 - 0.5 = 5.5.
    const auto hit = physics.CastRay({0, 0}, {10, 0}, 1 << 1, &caster);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider->body(), &far);
    EXPECT_NEAR(hit->point.x, 5.5f, 1e-4f);
    // Mask 3 covers both layers. From -2 the caster itself is hit first, unless it is left out.
    EXPECT_EQ(physics.CastRay({-2, 0}, {10, 0}, 3)->collider->body(), &caster);
    EXPECT_EQ(physics.CastRay({-2, 0}, {10, 0}, 3, &caster)->collider->body(), &near);
    // The near ball begins at 2.5, beyond the end of this ray.
    EXPECT_FALSE(physics.CastRay({0, 0}, {2, 0}, 1));
    EXPECT_FALSE(physics.CastRay({0, 0}, {0, 0}, 3)) << "a ray without length has no direction";
}

TEST_F(PhysicsTest, WallsOfAnyShapeStopBodies)
{
    // A stronghold's front with a corner every half unit, mirrored for the enemy, and a star.
    PolygonCollider::Path front{{-1, -1.8f}, {1.9f, -1.8f}};
    // These corners lie on a straight side and don't change the shape, but the outline must be
    // accepted with them.
    for (float y = -1.35f; y < 1.8f; y += 0.45f) front.push_back({1.9f, y});
    front.insert(front.end(), {{1.9f, 1.8f}, {-1, 1.8f}});
    // The negative scale also reverses the direction in which the outline runs. The front side at
    // 1.9 ends up at 10 - 1.9 = 8.1.
    MakeWall({front}, {10, 0}, {-1, 1});
    const PolygonCollider::Path star{{0, 1},  {-0.3f, 0.3f}, {-1, 0}, {-0.3f, -0.3f},
                                     {0, -1}, {0.3f, -0.3f}, {1, 0},  {0.3f, 0.3f}};
    PolygonCollider& twisted = MakeWall({star}, {0, 5});
    Body &attacker = MakeBall({0, 0}, 0.34f), &stroller = MakeBall({-3, 5}, 0.34f);
    // The speed is set before every step, because contact with the wall takes it away. Without
    // walls, five seconds would bring the attacker to 15 and the stroller to 2.
    Run(300, [&] {
        attacker.SetVelocity({3, 0});
        stroller.SetVelocity({1, 0});
    });
    EXPECT_NEAR(attacker.position().x, 8.1f - 0.34f, 0.05f);
    EXPECT_LT(stroller.position().x, -1);
    // The outline is handed back with the corners it was given, even though the star isn't convex.
    EXPECT_EQ(twisted.paths()[0].size(), 8);

    twisted.object().SetPosition({0, 50});
    Run(300, [&] { stroller.SetVelocity({1, 0}); });
    EXPECT_GT(stroller.position().x, 1) << "walls move with their object";
    // A scale of 0 shrinks the outline to a point. The step after it only has to get through.
    twisted.object().SetScale(0); // as before it pops up
    Run(1);
}

TEST_F(PhysicsTest, ImpossibleOutlinesAreRefused)
{
    PolygonCollider& wall = MakeWall({});
    const float no = std::nanf("");
    // In order: too few corners, a corner given twice, corners on one line, sides that cross and a
    // coordinate that isn't a number.
    for (const PolygonCollider::Path& path : std::vector<PolygonCollider::Path>{
             {{0, 0}, {1, 0}},
             {{0, 0}, {1, 0}, {1, 0}, {0, 1}},
             {{0, 0}, {1, 0}, {2, 0}},
             {{0, 0}, {1, 1}, {1, 0}, {0, 1}},
             {{0, 0}, {1, no}, {1, 1}},
         })
        EXPECT_THROW(wall.SetPaths({path}), ArgumentError);
    Body& ball = MakeBall({0, 0});
    EXPECT_THROW(ball.SetVelocity({no, 0}), ArgumentError);
    // Forces and impulses are divided by the mass, so it can't be 0.
    EXPECT_THROW(ball.SetMass(0), ArgumentError);
}

TEST_F(PhysicsTest, BodiesKeepApartByTheirNewRadius)
{
    Body &a = MakeBall({0, 0}), &b = MakeBall({1, 0});
    // The centres may now come as close as 0.2 + 0.5 = 0.7. With the old radius they would stay 1
    // apart.
    a.object().get<CircleCollider>()->SetRadius(0.2f);
    Run(60, [&] { b.SetVelocity({-1, 0}); });
    EXPECT_LT(Distance(a.position(), b.position()), 0.75f);
    // The balls now overlap by about 0.3. Their speeds are cleared before each step, so only the
    // pushing apart can separate them.
    a.object().get<CircleCollider>()->SetRadius(0.5f);
    Run(60, [&] {
        for (Body* body : {&a, &b}) body->SetVelocity({});
    });
    EXPECT_NEAR(Distance(a.position(), b.position()), 1, 0.05f);
}

TEST_F(PhysicsTest, TheSameCrowdMovesTheSameWay)
{
    const auto play = [this] {
        std::vector<Body*> crowd;
        // Ten columns and six rows, one unit apart; with a diameter of 0.9 the balls start with
        // gaps of 0.1.
        for (int i = 0; i < 60; ++i) crowd.push_back(&MakeBall({float(i % 10) - 5, float(i / 10) - 3}, 0.45f));
        Run(200, [&] {
            // Neighbours are driven in opposite directions and everyone towards y = 0, which
            // forces many collisions, where a change in their order would show.
            for (size_t i = 0; i < crowd.size(); ++i) crowd[i]->AddForce({i % 2 ? 5.f : -5.f, -crowd[i]->position().y});
        });
        std::vector<float> places;
        for (Body* body : crowd) {
            places.push_back(body->position().x);
            places.push_back(body->position().y);
            body->object().Destroy();
        }
        // Clears the crowd, so that the second run starts without the first one's bodies in the
        // same physics.
        scene.EndDestroyed();
        return places;
    };
    const std::vector<float> first = play();
    // Compared exactly, without tolerance: the same start has to give the same floats.
    EXPECT_EQ(play(), first);
}

} // namespace
} // namespace host
