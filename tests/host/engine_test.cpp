/*
 * Checks in which order an engine runs the steps of a frame, what it does about exceptions, pauses
 * and quitting, and how a canvas and a camera turn units into pixels. A Witness on an object and
 * the TestGame write a word into one shared list for each call they get. A test steps the engine
 * and takes the list, which also empties it, so a comparison sees just what happened since the one
 * before.
 */
#include "host/engine.h"
#include "host/log.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/scene/task.h"
#include "host/scene/tween.h"

#include <gtest/gtest.h>

using namespace host;

namespace {

// Outlives the tests, so the fixture clears it before each of them.
std::vector<std::string> calls;
std::vector<std::string> Taken() { return std::exchange(calls, {}); }
using Calls = std::vector<std::string>;

struct Witness final : Behaviour, IPhysicsStep, IClipStep, IFrame, ILateFrame, IContent {
    void OnWake() override { calls.push_back("wake"); }
    void OnStart() override { calls.push_back("start"); }
    void OnPhysicsStep(float) override { calls.push_back("physics"); }
    void OnClipStep(float) override { calls.push_back("clips"); }
    void OnFrame(float) override { calls.push_back("frame"); }
    void OnLateFrame() override { calls.push_back("late"); }
    void OnDestroy() override { calls.push_back("destroy"); }
    // Called during layout when the object fits its width to its content, so it shows that a
    // layout took place.
    Vec2 PreferredSize(float) override
    {
        calls.push_back("layout");
        return {1, 1};
    }
};

struct TestGame final : Game {
    std::function<void()> inFrame = [] {};
    void Start() override { calls.push_back("game start"); }
    void Frame() override
    {
        // Noted before inFrame runs, so that a frame that throws is counted too.
        calls.push_back("game");
        inFrame();
    }
    void Pause(bool paused) override { calls.push_back(paused ? "pause" : "resume"); }
    void Quit() override { calls.push_back("quit"); }
};

class EngineTest : public testing::Test {
protected:
    EngineTest() { calls.clear(); }
    static Options options()
    {
        return {.headless = true,
                .assets = bakedAssets(),
                .data = std::filesystem::path(testing::TempDir()) / "engine",
                .seed = 1,
                .language = "en"};
    }
    // Declared before the engine and so destroyed after it, since Start hands it to the engine.
    TestGame game_;
    Engine engine_{options()};
};

constexpr float kFrame = 1 / 60.f;

TEST_F(EngineTest, FrameRunsItsStepsInOrder)
{
    engine_.Start(game_);
    Object& object = Object::Create("witness");
    // Without this the layout wouldn't ask the witness for its size.
    object.SetSizing({.fitWidth = true});
    object.Add<Witness>();
    engine_.StepFrame(kFrame);
    // The witness starts in this frame and gets no step for physics or clips yet.
    EXPECT_EQ(Taken(), (Calls{"game start", "wake", "start", "frame", "game", "late", "layout"}));

    // A delay of 0 still waits for the tweens of the next frame.
    DelayedCall(object, 0, [] { calls.push_back("tween"); });
    // The object is destroyed in the middle of the frame, but still gets its late call; destroy
    // comes after that. NeedLayout makes sure that a layout is due, so its absence is the result
    // of the destruction.
    game_.inFrame = [&] { object.Destroy(); };
    object.NeedLayout();
    engine_.StepFrame(kFrame);
    EXPECT_EQ(Taken(), (Calls{"physics", "clips", "tween", "frame", "game", "late", "destroy"}))
        << "a destroyed object isn't laid out";
}

TEST_F(EngineTest, FailuresAreLoggedAndPauseAndQuitReportedOnce)
{
    ExpectError("broken system");
    engine_.Start(game_);
    game_.inFrame = [] { throw std::runtime_error("broken system"); };
    engine_.StepFrame(kFrame);
    engine_.StepFrame(kFrame);
    // The second "game" shows that an exception ends neither the engine nor later frames.
    EXPECT_EQ(Taken(), (Calls{"game start", "game", "game"}));
    const std::vector<LogLine> lines = log().Take();
    ASSERT_FALSE(lines.empty());
    EXPECT_EQ(lines.back().text, "std::runtime_error: broken system");

    engine_.Pause(true);
    engine_.Pause(true);
    engine_.Pause(false);
    EXPECT_EQ(Taken(), (Calls{"pause", "resume"}));

    // No frame follows, so the witness is woken as soon as it is added, but doesn't start.
    Object::Create("witness").Add<Witness>();
    engine_.Quit();
    engine_.Quit();
    EXPECT_EQ(Taken(), (Calls{"wake", "quit", "destroy"})) << "the game ends before its objects";
}

TEST_F(EngineTest, CanvasFollowsTheScreen)
{
    Canvas& canvas = Object::Create("canvas").Add<Canvas>();
    Camera& camera = Object::Create("camera").Add<Camera>();
    camera.halfHeight = 10;
    struct Case {
        int width, height;
        float match;
        Vec2 units;
    };
    // The canvas is made for 1080 × 1920. On a wider shape, match blends the scales of width and
    // height as powers: 1536 × 2048 at 0.5 gives √(1.422 · 1.067) ≈ 1.232 pixels per unit, and
    // 1536 / 1.232 ≈ 1247 units. A match of 1.3 has the effect of 1, though it is returned
    // unchanged. On the taller 1080 × 2340 the width alone counts.
    const Case cases[] = {
        {1080, 1920, 0.5f, {1080, 1920}},         {540, 960, 0, {1080, 1920}},   {1080, 2340, 0.5f, {1080, 2340}},
        {1536, 2048, 0.5f, {1247.08f, 1662.77f}}, {1536, 2048, 0, {1080, 1440}}, {1536, 2048, 1.3f, {1440, 1920}},
    };
    for (const Case& c : cases) {
        engine_.SetScreenSize(c.width, c.height);
        canvas.SetMatch(c.match);
        EXPECT_EQ(canvas.match(), c.match);
        const Vec2 size = canvas.object().size();
        EXPECT_NEAR(size.x, c.units.x, 0.01f);
        EXPECT_NEAR(size.y, c.units.y, 0.01f);
        // y grows upwards on the canvas and downwards on the screen, so the upper right corner has
        // y = 0.
        const Vec2 corner = canvas.ToScreen(size);
        EXPECT_NEAR(corner.x, float(c.width), 0.01f);
        EXPECT_NEAR(corner.y, 0, 0.01f);
        const Vec2 back = canvas.ToCanvas(corner);
        EXPECT_NEAR(back.y, size.y, 0.01f);
    }
    engine_.SetScreenSize(1080, 1920);
    camera.object().SetPosition({2, 1});
    // 1920 pixels show 20 units, or 96 pixels each. Half the width is 540 / 96 = 5.625 units, and
    // the upper edge is at 1 + 10 = 11.
    EXPECT_EQ(camera.ToScreen({2, 11}), (Vec2{540, 0}));
    EXPECT_EQ(camera.ToScreen({2 + 5.625f, 1}), (Vec2{1080, 960}));
    EXPECT_EQ(camera.ToWorld({540, 1920}), (Vec2{2, -9}));
}

} // namespace
