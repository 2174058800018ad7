/*
 * Checks the battlefield's pictures and movement: effects, puppets, strongholds, scenery and a
 * whole playground battle. The simpler tests step a bare scene by hand, while the others run a
 * headless engine with a fixed seed. What is drawn is judged either by the vertices a painter
 * receives or by the pixels of an offscreen texture. Several tests walk through the lists in the
 * rig file, so a new age, unit or effect is covered without a change here.
 */
#include "host/clock.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/draw/painter.h"
#include "host/draw/renderer.h"
#include "host/engine.h"
#include "host/random.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "host/world/battlefield.h"
#include "host/world/figure.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "host/world/quads.h"
#include "host/world/scenery.h"
#include "host/world/stronghold.h"
#include "playground/world_playground.h"

#include <gtest/gtest.h>

namespace host {
namespace {

struct WorldTest : testing::Test {
    WorldTest() { SetAssetFolder(bakedAssets()); }
    Chance chance{7};
    Scene scene;

    // Steps by 0.1 s until the time is reached, so it may overshoot: 0.68 s takes seven steps, 0.7
    // s in all. Objects destroyed in a step are ended at its close, which lets a test see them go.
    void Run(float seconds)
    {
        for (float time = 0; time < seconds; time += 0.1f) {
            scene.Frame(0.1f);
            scene.ClipStep(0.1f);
            scene.EndDestroyed();
        }
    }
};

TEST_F(WorldTest, AnEffectsObjectEndsAfterItsLifetime)
{
    // The reference turns false when the object ends, so it can still be asked after the effect is
    // over.
    const ObjectRef blast = PlayEffect("blast", {1, 2}).object();
    const float lifetime = blast->get<Particles>()->lifetime();
    EXPECT_FLOAT_EQ(lifetime, 0.88f);
    Run(lifetime - 0.2f);
    EXPECT_TRUE(blast);
    Run(0.3f);
    EXPECT_FALSE(blast);
}

Json PartOfRig(const char* name)
{
    const std::string file = AssetPath("art/world/rig.json");
    // The part is copied out, as the parsed document ends with this call.
    return ParseJson(ReadFile(file).value(), file).at(name);
}

TEST_F(WorldTest, EveryEffectHasItsPictures)
{
    const Json effects = PartOfRig("effects");
    // With an empty list the loop below would pass without checking a single picture.
    ASSERT_FALSE(effects.empty());
    for (const auto& [name, recipe] : effects.items())
        for (const Emitter& emitter : rig().Effect(name))
            EXPECT_TRUE(FindSprite(emitter.sprite, Side::Enemy)) << name << ": " << emitter.sprite;
}

/// Remembers how far to the right something was drawn.
struct ReachWatch final : Painter {
    float farthest = 0;
    void Triangles(const GraphicsMemory*, std::span<const Vertex> vertices, std::span<const uint16_t>) override
    {
        // The transform is applied first, so the reach is measured where the vertex is drawn. The
        // count starts at 0, and whatever lies left of the origin is ignored.
        for (const Vertex& vertex : vertices) farthest = std::max(farthest, transform(vertex.position).x);
    }
    void PushClip(const Rect&) override {}
    void PopClip() override {}
    Rect clip() const override { return {}; }
};

TEST_F(WorldTest, SoundWavesFillTheCircleOfTheirBlow)
{
    const std::unique_ptr<Renderer> screen = Renderer::Offscreen(64, 64); // without one, there are no pictures
    for (const float radius : {2.3f, 3.1f}) {
        Particles& roar = PlayEffect("roar", {});
        roar.Cover(radius);
        roar.OnClipStep(0.44f); // just before the waves end
        ReachWatch painter;
        roar.Draw(painter);
        EXPECT_NEAR(painter.farthest, radius, 0.1f);
    }
}

TEST_F(WorldTest, StoppedParticlesStillFinishTheirFlight)
{
    auto& flies = Object::Create("Flies").Add<Particles>();
    flies.SetRecipe("healing");
    flies.interval = 0.5f;
    flies.Play();
    Run(5);
    EXPECT_FALSE(flies.isOver());
    // Only new particles are stopped. Those in the air keep the effect from being over until one
    // lifetime has passed.
    flies.Stop();
    Run(0.2f);
    EXPECT_FALSE(flies.isOver());
    Run(flies.lifetime());
    EXPECT_TRUE(flies.isOver());
}

TEST_F(WorldTest, BoundsFitAPuppetFacingEitherWay)
{
    Object& object = Object::Create("Unit");
    object.SetPosition({5, 1});
    auto& puppet = object.Add<Puppet>();
    puppet.SetUnit("clay-0", Side::Player);
    puppet.Rest("still");
    puppet.OnClipStep(1);
    const Rect right = puppet.Bounds();
    EXPECT_GT(right.h, puppet.unit().height); // the unit's height leaves out the hat
    EXPECT_LT(right.h, puppet.unit().height + 0.4f);
    EXPECT_NEAR(right.y, 1, 0.1f);
    puppet.facesLeft = true;
    // Three frames are too short for the bounds to change sides. They follow only after the puppet
    // has faced the other way for a while, so a brief turn doesn't make them jump.
    for (int frame = 0; frame < 3; ++frame) puppet.OnClipStep(1 / 60.f);
    EXPECT_EQ(puppet.Bounds().x, right.x) << "it may turn back at once";
    puppet.OnClipStep(1);
    const Rect left = puppet.Bounds();
    // Mirrored about the object's x of 5: bounds from 4.7 to 5.4 would become 4.6 to 5.3.
    EXPECT_NEAR(left.x - 5, 5 - right.right(), 1e-4f);
    puppet.facesLeft = false;
    puppet.OnClipStep(1 / 60.f);
    EXPECT_EQ(puppet.Bounds().x, left.x) << "also when it has only just turned";
    object.SetScale(2);
    EXPECT_NEAR(puppet.Bounds().h, 2 * right.h, 1e-4f);
}

std::vector<uint32_t> PictureOf(Puppet& puppet)
{
    constexpr int kSide = 100;
    RenderTexture texture(kSide, kSide);
    texture.Paint([&](Painter& painter) {
        // 35 pixels to a unit, with y pointing up. The origin lies at the middle, 10 pixels above
        // the lower edge, which leaves room for about 2.5 units of height.
        painter.transform = {35, 0, 0, -35, kSide / 2, kSide - 10};
        puppet.Draw(painter);
    });
    return texture.pixels();
}

TEST_F(WorldTest, EachSideWearsItsOwnColours)
{
    const std::unique_ptr<Renderer> screen = Renderer::Offscreen(64, 64);
    auto& puppet = Object::Create("Unit").Add<Puppet>();
    const auto bluer = [&](Side side) {
        puppet.SetUnit("clay-0", side);
        puppet.Rest("still");
        int sum = 0;
        // Blue is the lowest byte and red the third, so 0xFF2040C0 adds 192 - 32 = 160. Empty
        // pixels add nothing if both bytes are equal.
        for (const uint32_t pixel : PictureOf(puppet)) sum += int(pixel & 255) - int(pixel >> 16 & 255);
        return sum;
    };
    EXPECT_GT(bluer(Side::Player), bluer(Side::Enemy) + 10'000);
}

TEST_F(WorldTest, TheHitFlashLeavesTheOutlineDark)
{
    const std::unique_ptr<Renderer> screen = Renderer::Offscreen(64, 64);
    auto& puppet = Object::Create("Unit").Add<Puppet>();
    puppet.SetUnit("clay-0", Side::Player);
    puppet.Rest("still");
    puppet.look.shadow = false;
    const auto picture = [&](float flash) {
        puppet.look.flash = flash;
        return PictureOf(puppet);
    };
    const std::vector<uint32_t> calm = picture(0), struck = picture(1);
    const auto green = [](uint32_t pixel) { return int(pixel >> 8 & 255); };
    int lit = 0, dark = 0, stillDark = 0;
    for (size_t i = 0; i < calm.size(); ++i) {
        EXPECT_EQ(calm[i] >> 24, struck[i] >> 24) << "the background doesn't shine through";
        // Half-transparent edges are left out, as their colour says little about the figure.
        if (calm[i] >> 24 < 255) continue;
        lit += green(struck[i]) > green(calm[i]) + 50;
        dark += green(calm[i]) < 40;
        // The outline may brighten a little, from under 40 to under 90, but no dark pixel may go
        // beyond that. The minimum counts below make sure that the picture held enough of both
        // kinds.
        stillDark += green(calm[i]) < 40 && green(struck[i]) < 90;
    }
    EXPECT_GT(lit, 500);
    EXPECT_GT(dark, 200);
    EXPECT_EQ(stillDark, dark);
}

TEST_F(WorldTest, EveryFighterHasAWeaponToPaint)
{
    const std::unique_ptr<Renderer> screen = Renderer::Offscreen(64, 64);
    auto& puppet = Object::Create("Unit").Add<Puppet>();
    const Json ages = PartOfRig("ages"), units = PartOfRig("units");
    for (const auto& [unit, look] : units.items()) {
        // The part before the dash is the age, "clay" in "clay-0". A name without a dash is looked
        // up whole.
        if (!ages.contains(unit.substr(0, unit.find('-')))) continue; // bosses, zombies, companions
        puppet.SetUnit(unit, Side::Player);
        puppet.Rest("still");
        puppet.look.weapon = kWhite;
        const std::vector<uint32_t> bare = PictureOf(puppet);
        // Only the weapon's colour differs between the two pictures, so equal pixels mean that no
        // weapon was painted.
        puppet.look.weapon = Color::Hex(0xFF2020);
        EXPECT_TRUE(bare != PictureOf(puppet)) << unit;
    }
}

TEST_F(WorldTest, EveryStrongholdHasPicturesOfItsRuin)
{
    auto& stronghold = Object::Create("Stronghold").Add<Stronghold>();
    const Json ages = PartOfRig("ages");
    for (const auto& [age, look] : ages.items()) {
        for (const Side side : {Side::Player, Side::Enemy}) {
            for (const auto state : {Stronghold::State::Damaged, Stronghold::State::Destroyed}) {
                stronghold.SetState(state);
                stronghold.SetPicture("world/bases/" + age, side);
                // A layer without a picture is fine as long as it is switched off.
                for (const Figure* layer : stronghold.object().findAll<Figure>())
                    EXPECT_TRUE(layer->sprite || !layer->object().isActive()) << age << int(side) << int(state);
            }
        }
    }
}

TEST_F(WorldTest, FlagsOfEqualStrongholdsFlyEachInTheirOwnBeat)
{
    const Clock clock;
    const std::unique_ptr<Renderer> screen = Renderer::Offscreen(64, 64);
    Templates templates(AssetPath("templates"));
    ReachWatch blue, red;
    for (const auto& [side, painter] : {std::pair{Side::Player, &blue}, {Side::Enemy, &red}})
        AddScenery("world/bases/clay-intact", Object::Create("Stronghold"), side)->find<Scenery>()->Draw(*painter);
    EXPECT_GT(blue.farthest, 0);
    EXPECT_GT(std::abs(blue.farthest - red.farthest), 0.01f);
}

TEST_F(WorldTest, AStrongholdSinksUntilNothingIsSeenOfIt)
{
    Templates templates(AssetPath("templates"));
    auto& stronghold = Object::Create("Stronghold").Add<Stronghold>();
    const Json ages = PartOfRig("ages");
    for (const auto& [age, look] : ages.items()) {
        stronghold.SetPicture("world/bases/" + age, Side::Player);
        stronghold.SetFall(0.999f); // with the next frame its picture goes
        for (const Figure* layer : stronghold.object().findAll<Figure>()) {
            // Only layers that sink have a ground line. For these the upper edge of the visible
            // drawing, turned from pixels into units by the 100, must lie below it just before the
            // fall ends.
            if (!layer->ground) continue; // the ruin stays
            const SpriteInfo& drawing = *layer->sprite.info();
            const float top = SeenPart(drawing, drawing.copies.front().part).top() / 100;
            EXPECT_LT(layer->object().position().y + top, *layer->ground) << age;
        }
        for (const Scenery* piece : stronghold.object().findAll<Scenery>())
            EXPECT_FALSE(piece->object().isActive()) << age << ": a flag flies on under the ground";
    }
}

TEST_F(WorldTest, AFlagThatSinksIntoTheGroundDoesntFlicker)
{
    Templates templates(AssetPath("templates"));
    auto& stronghold = Object::Create("Stronghold").Add<Stronghold>();
    stronghold.SetPicture("world/bases/sail", Side::Player);
    const std::vector<Scenery*> pieces = stronghold.object().findAll<Scenery>();
    ASSERT_FALSE(pieces.empty());
    size_t left = pieces.size();
    // In 500 small steps, the number of visible pieces may only go down. A piece that comes back
    // for a single step would exceed the count before it.
    for (float fallen = 0; fallen < 1; fallen += 0.002f) {
        stronghold.SetFall(fallen);
        const size_t seen =
            size_t(std::ranges::count_if(pieces, [](auto* piece) { return piece->object().isActive(); }));
        EXPECT_LE(seen, left) << fallen;
        left = seen;
    }
}

struct PlaygroundTest : testing::Test {
    // Plays the same battle each time, with a fixed seed and fixed steps, and returns where the
    // bodies ended up. They are collected while the engine still lives, because the scene goes
    // with it.
    static std::vector<Vec2> Play(int frames, const std::function<void(Engine&, int)>& between = {})
    {
        Options options;
        options.headless = true;
        options.assets = bakedAssets();
        options.data = testing::TempDir() + "playground";
        options.seed = 3;
        Engine engine(options);
        WorldPlayground game;
        engine.Start(game);
        for (int i = 0; i < frames; ++i) {
            engine.StepFrame(1 / 60.f);
            if (between) between(engine, i);
        }
        std::vector<Vec2> places;
        for (const Body* body : scene().root().findAll<Body>()) places.push_back(body->position());
        return places;
    }
};

TEST_F(PlaygroundTest, DrawingDoesntChangeTheOutcome)
{
    const std::vector<Vec2> unseen = Play(240);
    EXPECT_GT(unseen.size(), 200);
    // Takes pictures in frames 0, 60, 120 and 180. The places are compared exactly, so drawing
    // must neither use up random numbers of the battle nor move anything in it.
    const std::vector<Vec2> seen = Play(240, [](Engine& engine, int frame) {
        if (frame % 60 == 0) engine.SaveScreenshot(testing::TempDir() + "playground.png");
    });
    EXPECT_EQ(seen, unseen);
}

struct SceneryTest : testing::Test {
    SceneryTest()
    {
        engine.SetScreenSize(kWidth, kHeight);
        camera.SetPosition(Battlefield::kViewCenter);
        camera.Add<Camera>().halfHeight = 17.8f;
    }
    static std::vector<uint32_t> picture()
    {
        RenderTexture texture(kWidth, kHeight);
        texture.Paint([](Painter& painter) { scene().Draw(painter); });
        return texture.pixels();
    }

    static constexpr int kWidth = 270, kHeight = 480;
    // Declared before the camera, since members are made in this order and the camera is created
    // in a scene.
    Engine engine{{.headless = true,
                   .assets = bakedAssets(),
                   .data = testing::TempDir() + "scenery",
                   .seed = 1,
                   .language = "en"}};
    const std::unique_ptr<Renderer> screen = Renderer::Offscreen(kWidth, kHeight);
    Object& camera = Object::Create("Camera");
};

TEST_F(SceneryTest, SomethingMovesOnEveryBattlefield)
{
    auto& field = Object::Create("Field").Add<Battlefield>();
    const Json ages = PartOfRig("ages");
    std::vector<std::string> maps{"grave"};
    for (const auto& [age, look] : ages.items()) {
        // An age without variants has one map under its own name, the others have one for each
        // variant, such as "-0" and "-1".
        if (!look.contains("variants")) maps.push_back(age);
        for (size_t i = 0; i < look.value("variants", Json::array()).size(); ++i)
            maps.push_back(age + "-" + std::to_string(i));
    }
    for (const std::string& map : maps) {
        field.SetMap("world/maps/" + map);
        engine.StepFrame(0.1f);
        const std::vector<uint32_t> before = picture();
        // Drawn twice without a step between, the picture must stay the same. Otherwise the
        // difference after the next step would prove nothing about movement.
        EXPECT_TRUE(picture() == before) << map;
        engine.StepFrame(0.3f);
        EXPECT_FALSE(picture() == before) << map;
    }
}

TEST_F(SceneryTest, BirdsThatFlyInARowStayInIt)
{
    constexpr float kRounds = 4, kRoundSeconds = 25.6f;
    for (const float size : {1.f, 0.5f}) {
        Object& bird = Object::Create("Bird");
        bird.SetPosition({0, size < 1 ? -9.f : 9.f});
        bird.SetScale(size);
        FromJson(R"({"Sprite": "world/scenery/bird", "Drift": 0.9})", bird.Add<Scenery>());
    }
    for (float time = 0; time < kRounds * kRoundSeconds; time += 0.1f) engine.StepFrame(0.1f);
    const std::vector<uint32_t> seen = picture();
    // Finds the average column of the pixels that differ from the corner, which serves as
    // background. One bird flies in each half of the picture. A half without a bird gives 0 / 0,
    // which is not a number and fails the comparison.
    const auto columnOf = [&](size_t from, size_t to) {
        double sum = 0, count = 0;
        for (size_t i = from; i < to; ++i) {
            if (seen[i] == seen.front()) continue;
            sum += double(i % kWidth);
            ++count;
        }
        return sum / count;
    };
    EXPECT_NEAR(columnOf(0, seen.size() / 2), columnOf(seen.size() / 2, seen.size()), 2);
}

/// Ducks stay on their river, which is nearer than the clouds.
TEST_F(SceneryTest, NearSceneryMovesWithTheNearLayer)
{
    Object& field = Object::Create("Field");
    field.Add<Battlefield>().SetMap("world/maps/rust");
    engine.StepFrame(0.1f);
    const Object& far = *field.children().front();
    const Object& near = *far.FindChild("Near");
    // Drawn once before the places are read, so that both layers stand where the camera's first
    // position puts them.
    picture();
    const float farBefore = far.worldPosition().x, nearBefore = near.worldPosition().x;
    camera.SetPosition(Battlefield::kViewCenter + Vec2{4, 0});
    // No frame is stepped after the camera moves, so drawing has to be enough to shift the layers.
    picture();
    EXPECT_GT(near.worldPosition().x, nearBefore);
    // Both follow the camera to the right, but the far layer goes further with it and so seems to
    // pass more slowly.
    EXPECT_LT(near.worldPosition().x - nearBefore, far.worldPosition().x - farBefore);
}

TEST_F(PlaygroundTest, TwoArmiesTakeFewDrawCalls)
{
    Play(120, [](Engine& engine, int frame) {
        if (frame % 60 != 59) return;
        // A headless engine may have no renderer yet, and the screenshot brings one about. The
        // scene is then drawn once more, so that the calls counted are those of a single picture.
        if (!renderer()) engine.SaveScreenshot(testing::TempDir() + "playground.png");
        renderer()->Frame([](Painter& painter) { scene().Draw(painter); });
        EXPECT_LE(renderer()->drawCalls(), 15);
        EXPECT_GT(renderer()->drawCalls(), 0);
    });
}

} // namespace
} // namespace host
