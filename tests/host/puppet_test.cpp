/*
 * Checks how clips pose the parts of a unit and how a puppet plays them. The rig tests use a small
 * JSON text whose poses can be worked out by hand; the puppet tests load the baked assets and step
 * a scene. A listener on the puppet's object notes clip events, so a test plays a clip, steps the
 * scene by lengths of its own choice and then reads the notes or the pose.
 */
#include "host/world/puppet.h"

#include "host/data/files.h"
#include "host/errors.h"
#include "host/random.h"
#include "host/scene/scene.h"

#include <gtest/gtest.h>

namespace host {
namespace {

/// Two clips that are easy to calculate, and a unit that has them.
constexpr const char* kRig = R"({
  "clips": {
    "nod": {"len": 2, "loop": true, "tracks": {
      "root": {"y": [[0, 0], [1, 10, "lin"]]},
      "head": {"r": [[0, 0], [1, 90], [2, 0, "in"]], "sx": [[0.5, 2, "lin"], [1.5, 1, "hold"]]}}},
    "hit": {"len": 1, "loop": false, "hit": 0.25, "tracks": {
      "head": {"r": [[0, 5], [1, 10, "out"]], "sx": [[0, 3]]}}}
  },
  "units": {"clay-9": {"height": 200, "shadow": [10, 50], "attackPoint": [80, -100],
                       "clips": {"idle": "nod", "attack": "hit"}}},
  "projectiles": {},
  "effects": {"dust": [{"s": "dust", "n": 2, "life": 1, "dir": [-90, -90], "v": [1, 2], "g": 3, "size": [1, 2]}]}
})";

// An ease belongs to the key it leads to, and a key without one follows the smooth curve t²(3 −
// 2t). Pose values have the opposite sign of the file for y and turn: 10 becomes -10.
TEST(RigTest, ClipsMovePartsByTheirEases)
{
    const Rig rig(kRig);
    const PuppetClip& nod = rig.GetClip("nod");
    const size_t head = rig.Part("head");
    const auto at = [&](float time) {
        Pose pose;
        nod.Apply(nod.TimeAt(time), pose);
        return pose;
    };
    struct Case {
        float time, turn, scaleX, y;
    };
    // Before its first key at 0.5 the scale already has that key's 2, and "hold" keeps it up to
    // the next key: 2 at 1.49, 1 at 1.5.
    for (const Case& expected : {
             Case{0, 0, 2, 0},
             {0.25f, -90 * 0.15625f, 2, -2.5f}, // t²(3 − 2t)
             {1, -90, 2, -10},
             {1.5f, -90 * 0.75f, 1, -10}, // 1 − t²
             {1.49f, -90 * 0.7599f, 2, -10},
             {2.25f, -90 * 0.15625f, 2, -2.5f}, // the clip loops
         }) {
        const Pose pose = at(expected.time);
        EXPECT_NEAR(pose[head].turn, expected.turn, 1e-3f) << expected.time;
        EXPECT_FLOAT_EQ(pose[head].scaleX, expected.scaleX) << expected.time;
        EXPECT_NEAR(pose[kRootPart].y, expected.y, 1e-4f) << expected.time;
    }

    // Add lays a clip over a finished pose: turns are summed, -90 - 10 = -100, and scales
    // multiplied, 2 * 3 = 6. A part that neither clip names keeps scale 1.
    Pose both = at(1);
    rig.GetClip("hit").Add(1, both);
    EXPECT_FLOAT_EQ(both[head].turn, -100);
    EXPECT_FLOAT_EQ(both[head].scaleX, 6);
    EXPECT_FLOAT_EQ(both[rig.Part("tail")].scaleX, 1);
}

TEST(RigTest, ErrorsNameFileAndClip)
{
    // Changes the first match and returns the load error, or an empty string if there is none. A
    // pattern that isn't found makes replace throw, so a mistyped case fails.
    const auto message = [](std::string json, std::string_view from, std::string_view to) -> std::string {
        json.replace(json.find(from), from.size(), to);
        try {
            Rig rig(json);
        } catch (const DataError& error) {
            return error.what();
        }
        return "";
    };
    EXPECT_EQ(message(kRig, "\"in\"", "\"up\""), "art/world/rig.json: clips.nod: unknown ease \"up\"");
    // The key at 2 moves to 1, where its predecessor already is: equal times are refused, too.
    EXPECT_EQ(message(kRig, "[2, 0", "[1, 0"), "art/world/rig.json: clips.nod: keys out of order");
    EXPECT_EQ(message(kRig, "\"attack\": \"hit\"", "\"attack\": \"kick\""),
              "art/world/rig.json: units.clay-9: art/world/rig.json: no clip \"kick\"");
    EXPECT_THROW(Rig(kRig).Unit("clay-10"), DataError);
}

struct PuppetTest : testing::Test {
    Chance chance{7};
    Scene scene;

    PuppetTest() { SetAssetFolder(bakedAssets()); }

    // The text is noted before the callback runs, so an event is on record even if the callback
    // cancels or removes the puppet.
    struct Fighter : Behaviour, IClipEvents {
        std::vector<std::string> events;
        std::function<void()> onHit, onEnd;
        void OnClipHit(const PuppetClip& clip) override
        {
            events.push_back(clip.name + " hits");
            if (onHit) onHit();
        }
        void OnClipEnd(const PuppetClip& clip) override
        {
            events.push_back(clip.name + " ends");
            if (onEnd) onEnd();
        }
        long hits() const { return std::count(events.begin(), events.end(), "swing hits"); }
    };
    Puppet& MakePuppet(std::string_view unit = "clay-0")
    {
        Object& object = Object::Create("Unit");
        Puppet& puppet = object.Add<Puppet>();
        puppet.SetUnit(unit, Side::Player);
        object.Add<Fighter>();
        scene.Frame(0);
        return puppet;
    }
    static Fighter& FighterOf(Puppet& puppet) { return *puppet.object().get<Fighter>(); }
    // Steps until at least this much time has passed, so it may overshoot by up to one frame:
    // Run(0.5, 0.7) is one step of 0.7.
    void Run(float seconds, float frame)
    {
        for (float time = 0; time < seconds; time += frame) scene.ClipStep(frame);
    }
};

// The lengths range from many frames per attack to one frame of 5 seconds that swallows an attack
// of 0.05 whole. Each attack must still give two events, a hit and an end.
TEST_F(PuppetTest, EveryAttackHitsOnceAtAnySpeedAndFrameLength)
{
    for (const float frame : {0.001f, 1 / 60.f, 0.1f, 0.7f, 5.f})
        for (const float duration : {0.05f, 0.5f, 0.66f, 3.f}) {
            Puppet& puppet = MakePuppet();
            Fighter& fighter = FighterOf(puppet);
            for (int attack = 1; attack <= 4; ++attack) {
                puppet.Play("attack", duration);
                Run(duration + 2 * frame, frame);
                ASSERT_EQ(fighter.hits(), attack) << frame << " " << duration;
                ASSERT_EQ(fighter.events.size(), size_t(attack) * 2);
            }
            puppet.object().Destroy();
            scene.EndDestroyed();
        }
}

TEST_F(PuppetTest, TheHitIsLaterInASlowerAttack)
{
    Puppet& puppet = MakePuppet();
    const PuppetClip& swing = puppet.unit().GetClip("attack");
    // Played over twice its length, the clip has its hit at twice the written time. The first run
    // aims 0.02 short of it, two steps, so that an overshoot of one step doesn't matter.
    puppet.Play("attack", 2 * swing.length);
    Run(2 * *swing.hit - 0.02f, 0.01f);
    EXPECT_EQ(FighterOf(puppet).hits(), 0);
    Run(0.04f, 0.01f);
    EXPECT_EQ(FighterOf(puppet).hits(), 1);
}

TEST_F(PuppetTest, ARepeatingClipHitsOncePerPass)
{
    Puppet& puppet = MakePuppet();
    Fighter& fighter = FighterOf(puppet);
    puppet.SetRepeating(true);
    puppet.Play("attack", 0.5f);
    // 2.45 seconds are four whole passes of 0.5 and 0.45 of a fifth, whose hit has already come.
    scene.ClipStep(2.45f); // one long frame
    EXPECT_EQ(fighter.hits(), 5);
    puppet.Play("attack", 0.5f); // starts again
    scene.ClipStep(0.2f);
    EXPECT_EQ(fighter.hits(), 5);
    // The pass under way is still played to its end, which gives the sixth hit; then the puppet
    // falls back to idle.
    puppet.SetRepeating(false);
    scene.ClipStep(5);
    EXPECT_EQ(fighter.hits(), 6);
    EXPECT_EQ(puppet.clip().name, "idle");
}

// Both callbacks run in the middle of the puppet's own step. After Cancel no end event may follow.
// After Remove the puppet must not be used again, while the fighter, another component of the same
// object, can still be asked.
TEST_F(PuppetTest, ClipEventsMayCancelOrRemoveThePuppet)
{
    Puppet& puppet = MakePuppet();
    Fighter& fighter = FighterOf(puppet);
    fighter.onHit = [&] { puppet.Cancel(); };
    puppet.Play("attack");
    scene.ClipStep(10);
    EXPECT_EQ(fighter.events, std::vector<std::string>{"swing hits"});

    fighter.onHit = [&] { puppet.object().Remove(puppet); };
    puppet.Play("attack");
    scene.ClipStep(10);
    scene.EndDestroyed();
    EXPECT_EQ(fighter.hits(), 2);
}

TEST_F(PuppetTest, StandsStillAtSpeedZeroAndStaysDead)
{
    Puppet& puppet = MakePuppet();
    puppet.Play("attack");
    puppet.SetSpeed(0);
    Run(5, 0.1f);
    EXPECT_EQ(FighterOf(puppet).hits(), 0);
    puppet.SetSpeed(1);
    // Finish cuts off the attack that stood still, so neither its hit nor its end is noted. The
    // death clip stays current after its end.
    puppet.Finish("death");
    Run(5, 0.1f);
    EXPECT_EQ(puppet.clip().name, "death");
    EXPECT_EQ(FighterOf(puppet).events, std::vector<std::string>{"death ends"});
    EXPECT_FLOAT_EQ(puppet.pose()[kRootPart].alpha, 0);
}

TEST_F(PuppetTest, LimbsMoveSmoothlyThroughQuickClipChanges)
{
    Puppet& puppet = MakePuppet();
    const size_t arm = rig().Part("arm_front");
    puppet.Play("attack");
    Run(0.2f, 0.01f);
    float turn = puppet.pose()[arm].turn;
    ASSERT_GT(std::abs(turn), 60); // raised
    const std::function<void()> changes[] = {[&] { puppet.Cancel(); }, [&] { puppet.Rest("walk"); },
                                             [&] { puppet.Rest("idle"); }};
    // Each change comes a millisecond after the last, when that blend has hardly begun. A new
    // blend therefore has to start from the pose on show, or the arm would jump.
    for (const auto& change : changes) {
        change();
        scene.ClipStep(0.001f);
        EXPECT_NEAR(puppet.pose()[arm].turn, turn, 3);
        turn = puppet.pose()[arm].turn;
    }
}

TEST_F(PuppetTest, PuppetsWalkOutOfStep)
{
    Puppet &a = MakePuppet(), &b = MakePuppet();
    for (Puppet* puppet : {&a, &b}) puppet->Rest("walk");
    Run(0.2f, 0.1f);
    const size_t leg = rig().Part("leg_front");
    EXPECT_NE(a.pose()[leg].turn, b.pose()[leg].turn);
}

// A puppet in front stays there until it is clearly farther away: 0.02 changes nothing, 0.2 does.
// Without such a margin, two neighbours at nearly the same height would swap from frame to frame.
TEST_F(PuppetTest, NeighboursThatTrembleDontFlicker)
{
    Puppet &still = MakePuppet(), &trembling = MakePuppet();
    const auto isInFront = [&](float y) {
        trembling.object().SetPosition({0, y});
        scene.LateFrame();
        return trembling.object().drawOrder() > still.object().drawOrder();
    };
    EXPECT_TRUE(isInFront(-0.2f)) << "the one that is farther away is covered";
    for (const float y : {0.02f, -0.02f, 0.02f}) EXPECT_TRUE(isInFront(y)) << y;
    EXPECT_FALSE(isInFront(0.2f)) << "it has passed the other one";
}

// The object stays in place here, so a planted foot has to slide back beneath it at walking pace.
// It does so for half a pass: at pace 2 and a pass of 1 second the sole sweeps 1 unit, and 0.8 to
// 1.2 is accepted.
TEST_F(PuppetTest, FeetStayWhereTheyStand)
{
    for (const char* id :
         {"clay-0", "clay-2", "spark-0", "chess-1-1", "boss", "boss-stone", "boss-storm", "boss-brood"}) {
        Puppet& puppet = MakePuppet(id);
        const float pass = puppet.unit().GetClip("walk").length;
        puppet.Rest("walk");
        Run(0.2f, 0.1f);
        float back = HUGE_VALF, front = -HUGE_VALF;
        for (float time = 0; time < pass; time += 0.01f) {
            scene.ClipStep(0.01f);
            const std::vector<Vec2> leg = puppet.Corners(0, "leg_front");
            const float sole = (leg.front().x + leg.back().x) / 2;
            back = std::min(back, sole);
            front = std::max(front, sole);
        }
        const float step = puppet.unit().pace() * pass / 2;
        EXPECT_NEAR(front - back, step, 0.2f * step) << id;
    }
}

// The point lies 0.84 beside the object at x = 3: 3.84 facing right, 3 - 0.84 = 2.16 facing left.
TEST_F(PuppetTest, AttackPointIsMirroredWhenItFacesLeft)
{
    Puppet& puppet = MakePuppet("clay-1");
    puppet.object().SetPosition({3, 1});
    EXPECT_NEAR(puppet.attackPoint().x, 3.84f, 1e-5f);
    EXPECT_NEAR(puppet.attackPoint().y, 2.06f, 1e-5f);
    puppet.facesLeft = true;
    EXPECT_NEAR(puppet.attackPoint().x, 2.16f, 1e-5f);
}

// The weapon's corner turns with the aim, so a constant distance to it shows that the muzzle turns
// along.
TEST_F(PuppetTest, ShotsLeaveTheBarrelHoweverItIsRaised)
{
    Puppet& puppet = MakePuppet("powder-1");
    const auto toBarrel = [&] { return Distance(puppet.muzzle(), puppet.Corners(0, "weapon").front()); };
    const float level = toBarrel();
    EXPECT_NEAR(Distance(puppet.muzzle(), puppet.attackPoint()), 0, 1e-5f);
    for (const bool facesLeft : {false, true})
        for (const float aim : {-25.f, 25.f}) {
            puppet.facesLeft = facesLeft;
            puppet.aim = aim;
            EXPECT_NEAR(toBarrel(), level, 0.01f) << facesLeft << " " << aim;
        }
}

} // namespace
} // namespace host
