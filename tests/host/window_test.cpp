#include "host/data/preferences.h"
#include "host/draw/renderer.h"
#include "host/engine.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/widgets/graphic.h"

#include <gtest/gtest.h>

#include <SDL.h>

#include <csignal>

using namespace host;

namespace {

int clicks = 0;

struct Button final : Graphic, IPointerClick {
    void OnPointerClick(const Pointer&) override { ++clicks; }
    void Draw(Painter&) override {}
};

void Push(
    uint32_t type, const std::function<void(SDL_Event&)>& fill = [](SDL_Event&) {})
{
    SDL_Event event{};
    event.type = type;
    fill(event);
    SDL_PushEvent(&event);
}

/// A player who taps the middle of the screen, drags the window wide, minimizes it for a while and closes it.
struct Visit final : Game {
    Button* button = nullptr;
    int frames = 0;
    int pauses = 0;
    bool hasQuit = false;

    void Start() override
    {
        button = &Object::Create("canvas").AddChild(std::make_unique<Object>("button")).Add<Button>();
    }
    void Frame() override
    {
        ++frames;
        if (frames == 2) {
            const auto inTheMiddle = [](SDL_Event& event) {
                const Vec2i size = engine().screenSize();
                event.button.x = size.x / 2;
                event.button.y = size.y / 2;
                event.button.button = SDL_BUTTON_LEFT;
            };
            Push(SDL_MOUSEBUTTONDOWN, inTheMiddle);
            Push(SDL_MOUSEBUTTONUP, inTheMiddle);
        }
        if (frames == 4) SDL_SetWindowSize(renderer()->window(), 900, 600);
        if (frames == 40) {
            Push(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_MINIMIZED; });
            Push(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_RESTORED; });
        }
        if (frames == 42) Push(SDL_QUIT);
    }
    void Pause(bool paused) override { pauses += paused; }
    void Quit() override { hasQuit = true; }
};

/// Until its shape is corrected, a wide window shows the game between bars.
struct WideVisit final : Game {
    int frames = 0;
    Vec2i size;

    void Start() override
    {
        Object& canvas = Object::Create("canvas");
        canvas.Add<Canvas>();
        canvas.AddChild(std::make_unique<Object>("button")).Add<Button>().object().SetSize({100, 100});
    }
    void Frame() override
    {
        if (++frames == 1) SDL_SetWindowSize(renderer()->window(), 900, 600);
        if (frames == 3) {
            size = engine().screenSize();
            for (const uint32_t type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP})
                Push(type, [](SDL_Event& event) {
                    event.button.x = 450;
                    event.button.y = 300;
                    event.button.button = SDL_BUTTON_LEFT;
                });
        }
        if (frames == 5) Push(SDL_QUIT);
    }
    void Pause(bool) override {}
    void Quit() override {}
};

TEST(WindowTest, PlayerVisits)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const std::filesystem::path data = std::filesystem::path(testing::TempDir()) / "window";
    std::filesystem::remove_all(data);
    Options options{.assets = bakedAssets(), .data = data, .seed = 1, .width = 540, .height = 960, .language = "en"};
    {
        Engine engine(options);
        Visit visit;
        clicks = 0;
        engine.Start(visit);
        visit.button->object().parent()->Add<Canvas>();
        visit.button->object().SetSize({400, 400});
        engine.Run();
        EXPECT_EQ(visit.frames, 42);
        EXPECT_EQ(clicks, 1);
        EXPECT_EQ(visit.pauses, 1);
        EXPECT_TRUE(visit.hasQuit);
    }
    const auto sizeOf = [](const Options& options) { return Engine(options).screenSize(); };
    options.width = options.height = 0;
    EXPECT_EQ(sizeOf(options), (Vec2i{450, 600})) << "a portrait again, as high as the player left it";
    options.width = 300;
    options.height = 500;
    EXPECT_EQ(sizeOf(options), (Vec2i{300, 500})) << "who asks for a size gets it";
}

TEST(WindowTest, TooWideItDrawsBetweenBarsAndTouchesFollow)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const std::filesystem::path data = std::filesystem::path(testing::TempDir()) / "wide_window";
    std::filesystem::remove_all(data);
    Engine engine({.assets = bakedAssets(), .data = data, .seed = 1, .width = 15, .height = 20, .language = "en"});
    EXPECT_GE(engine.screenSize().y, 480) << "never too small to be used";
    WideVisit visit;
    clicks = 0;
    engine.Start(visit);
    engine.Run();
    EXPECT_EQ(visit.size.x, 450);
    EXPECT_EQ(visit.size.y, 600);
    EXPECT_EQ(clicks, 1);
}

TEST(WindowTest, ATerminalThatClosesLetsTheGameSave)
{
    struct HungUp final : Game {
        int frames = 0;
        bool hasQuit = false;
        void Start() override {}
        void Frame() override
        {
            if (++frames == 2) std::raise(SIGHUP);
            if (frames == 100) engine().RequestQuit();
        }
        void Pause(bool) override {}
        void Quit() override { hasQuit = true; }
    } game;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const TempFolder data;
    Engine engine({.assets = bakedAssets(), .data = data.path, .seed = 1, .language = "en"});
    engine.Start(game);
    engine.Run();
    EXPECT_LT(game.frames, 100);
    EXPECT_TRUE(game.hasQuit);
}

} // namespace
