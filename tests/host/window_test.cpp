/*
 * Runs the real engine on SDL's offscreen driver and checks how window, mouse, keyboard, signal
 * and clock events reach a game. Several system and SDL functions are defined here, so the host's
 * calls get answers from the globals below. Scripted games push SDL events or change those globals
 * in chosen frames, and the tests then compare counters the games kept. The globals outlive a
 * test, so one that changes the desktop, the refusals, the held buttons or the refresh rate puts
 * them back.
 */
#include "host/data/preferences.h"
#include "host/draw/renderer.h"
#include "host/engine.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/widgets/input_field.h"
#include "host/widgets/text.h"

#include <gtest/gtest.h>

#include <SDL.h>

#include <csignal>
#include <dlfcn.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace host;

namespace {

int64_t sleptSeconds = 0; // how long the machine has slept
int refreshRate = 0;      // of the display
// The last swap interval the host asked for, read back by the test of the display rates.
int refreshesPerPicture = 0;
SDL_Rect desktop{0, 0, 1024, 768}; // without its panels
uint32_t heldButtons = 0;          // of the mouse, also on the window's frame
int refusals = -1;                 // how often a tiling desktop refused a new window size; -1: it allows them

} // namespace

// The host calls these functions of the system and of SDL, and gets the test's answers.
extern "C" {
// Asks the kernel directly, as a call by name would end up here again. Only the boot-time clock is
// shifted, because on Linux it counts the time in suspend and the monotonic clock doesn't.
int clock_gettime(clockid_t clock, timespec* time) noexcept
{
    const int result = int(syscall(SYS_clock_gettime, clock, time));
    if (clock == CLOCK_BOOTTIME) time->tv_sec += sleptSeconds;
    return result;
}
int SDL_GetCurrentDisplayMode(int, SDL_DisplayMode* mode)
{
    *mode = {.format = 0, .w = 1080, .h = 1920, .refresh_rate = refreshRate, .driverdata = nullptr};
    return 0;
}
int SDL_GetDisplayUsableBounds(int, SDL_Rect* bounds)
{
    *bounds = desktop;
    return 0;
}
uint32_t SDL_GetGlobalMouseState(int*, int*) { return heldButtons; }
// Hides SDL's function of the same name, so the real one is looked up behind it, once. While
// refusals are counted, the window keeps its size and only the event arrives, which may tempt the
// host to ask again.
void SDL_SetWindowSize(SDL_Window* window, int width, int height)
{
    static const auto ask = reinterpret_cast<decltype(&SDL_SetWindowSize)>(dlsym(RTLD_NEXT, "SDL_SetWindowSize"));
    if (refusals < 0) return ask(window, width, height);
    ++refusals;
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_SIZE_CHANGED; // so does SDL, from 2.28 on
    SDL_PushEvent(&event);
}
int SDL_GL_SetSwapInterval(int interval)
{
    refreshesPerPicture = interval;
    return 0;
}
}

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

/// The mouse is in the middle of the screen, or so many pixels to the right of it.
void PushMouse(uint32_t type, uint8_t button = SDL_BUTTON_LEFT, int right = 0)
{
    // Takes the screen's pixels for the window's, which holds only while the picture has no bars
    // beside it. WideVisit therefore writes its own coordinates.
    Push(type, [&](SDL_Event& event) {
        const Vec2i size = engine().screenSize();
        event.button.x = size.x / 2 + right;
        event.button.y = size.y / 2;
        event.button.button = button;
    });
}

void PushTap(int right = 0)
{
    PushMouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, right);
    PushMouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, right);
}

void PushWindow(uint8_t change)
{
    Push(SDL_WINDOWEVENT, [&](SDL_Event& event) { event.window.event = change; });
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
        if (frames == 2) PushTap();
        if (frames == 4) SDL_SetWindowSize(renderer()->window(), 900, 600);
        // Both changes arrive in the same frame, and still have to count as one pause. The quit
        // two frames later makes 42 the last frame.
        if (frames == 40) {
            PushWindow(SDL_WINDOWEVENT_MINIMIZED);
            PushWindow(SDL_WINDOWEVENT_RESTORED);
        }
        if (frames == 42) Push(SDL_QUIT);
    }
    void Pause(bool paused) override { pauses += paused; }
    void Quit() override { hasQuit = true; }
};

/// A wide window that is as high as the desktop keeps its size, and shows the game between bars.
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
        if (frames == 40) {
            size = engine().screenSize();
            for (const uint32_t type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP})
                Push(type, [&](SDL_Event& event) {
                    // The middle of a window of 900 × 600. The screen is 450 wide with a bar of
                    // 225 on each side, so the tap must arrive at 450 - 225 = 225, the middle of
                    // the screen and of the button.
                    event.button.x = 450;
                    event.button.y = 300;
                    event.button.button = SDL_BUTTON_LEFT;
                });
        }
        if (frames == 42) Push(SDL_QUIT);
    }
    void Pause(bool) override {}
    void Quit() override {}
};

/// Calls `play` with the number of each frame, from 1 on, and closes the game after ten.
struct ShortVisit final : Game {
    explicit ShortVisit(std::function<void(int)> play) : play_(std::move(play)) {}

    int frames = 0;
    std::vector<bool> pauses;
    bool hasQuit = false;

    void Start() override {}
    void Frame() override
    {
        // Runs before the quit request, so the tenth frame is still played in full.
        play_(++frames);
        if (frames == 10) engine().RequestQuit();
    }
    void Pause(bool paused) override { pauses.push_back(paused); }
    void Quit() override { hasQuit = true; }

private:
    std::function<void(int)> play_;
};

/// In the middle of the screen, over all others.
void AddButton()
{
    Object& canvas = Object::Create("canvas");
    canvas.Add<Canvas>();
    canvas.AddChild(std::make_unique<Object>("button")).Add<Button>().object().SetSize({400, 400});
}

struct WindowTest : testing::Test {
    // SDL reads these variables when it starts its video and audio, so they must be set before the
    // first engine is made.
    WindowTest()
    {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
    }
    ShortVisit& Play(std::function<void(int)> play)
    {
        // Ends the engine of an earlier call before the new one starts, and before the game it ran
        // is replaced below. The returned reference is good until the next call.
        running.emplace(Options{.assets = bakedAssets(), .data = data.path, .seed = 1, .language = "en"});
        visit.emplace(std::move(play));
        running->Start(*visit);
        running->Run();
        return *visit;
    }
    /// The button is in the middle of the screen. Returns the number of clicks so far, for each frame.
    std::vector<int> PlayOnAButton(const std::function<void(int)>& play)
    {
        std::vector<int> clicksInFrame;
        clicks = 0;
        Play([&](int frame) {
            if (frame == 1) AddButton();
            play(frame);
            // Noted at the end of the frame's own code, before the events it pushed are handled. A
            // tap pushed in frame 2 thus shows from frame 3 on, which is index 2 of the result.
            clicksInFrame.push_back(clicks);
        });
        return clicksInFrame;
    }

    const TempFolder data;
    std::optional<Engine> running;
    std::optional<ShortVisit> visit;
};

TEST_F(WindowTest, TapResizeMinimizeAndQuitReachTheGame)
{
    Options options{
        .assets = bakedAssets(), .data = data.path, .seed = 1, .width = 540, .height = 960, .language = "en"};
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
    // Zero stands for no wish, so the height comes from what the first engine saved: 600, and
    // three quarters of it, 450, as the width. The first engine has to end before, hence its own
    // scope.
    options.width = options.height = 0;
    EXPECT_EQ(sizeOf(options), (Vec2i{450, 600})) << "a portrait again, as high as the player left it";
    options.width = 300;
    options.height = 500;
    EXPECT_EQ(sizeOf(options), (Vec2i{300, 500})) << "a size in the options comes first";
}

TEST_F(WindowTest, FitsBetweenTheDesktopsPanels)
{
    constexpr int kTitleBar = 37; // it lies above the window, and pushes it down
    desktop = {0, 32, 1366, 696};
    // The free area reaches from 32 to 728, which leaves 696 - 37 = 659 for the window under its
    // title bar. Both 680 and 960 must shrink to that, yet not below 600, and 0 leaves the choice
    // to the engine.
    for (const int height : {0, 680, 960}) {
        const int width = height * 9 / 16;
        Engine engine({.assets = bakedAssets(),
                       .data = data.path,
                       .seed = 1,
                       .width = width,
                       .height = height,
                       .language = "en"});
        int y = 0, shown = 0;
        SDL_GetWindowPosition(renderer()->window(), nullptr, &y);
        SDL_GetWindowSize(renderer()->window(), nullptr, &shown);
        EXPECT_GE(y, desktop.y) << height;
        EXPECT_LE(y + kTitleBar + shown, desktop.y + desktop.h) << height;
        EXPECT_GE(shown, 600) << height;
    }
    desktop = {0, 0, 1024, 768};
}

TEST_F(WindowTest, DrawsBetweenBarsWhenTooWideAndTapsStillHit)
{
    Engine engine({.assets = bakedAssets(), .data = data.path, .seed = 1, .width = 15, .height = 20, .language = "en"});
    EXPECT_GE(engine.screenSize().y, 480) << "never too small to be used";
    // Set only after the engine has chosen its first size, so that the later 900 × 600 window is
    // exactly as high as the desktop.
    desktop = {0, 0, 1800, 600};
    WideVisit visit;
    clicks = 0;
    engine.Start(visit);
    engine.Run();
    desktop = {0, 0, 1024, 768};
    EXPECT_EQ(visit.size.x, 450);
    EXPECT_EQ(visit.size.y, 600);
    EXPECT_EQ(preferences().GetInt("WindowHeight", 0), 600) << "the next start is as high again";
    EXPECT_EQ(clicks, 1);
}

TEST_F(WindowTest, ARefusedSizeIsRequestedOnlyOnce)
{
    Play([](int frame) {
        if (frame == 2) {
            // This call still goes through and gives the window a wrong shape. From the next line
            // on, each attempt to mend it is refused and counted.
            SDL_SetWindowSize(renderer()->window(), 900, 600);
            refusals = 0;
        }
        // Seven slow frames give the host about 0.9 s in which it could ask a second time.
        if (frame > 3) std::this_thread::sleep_for(std::chrono::milliseconds(130));
    });
    // Reads the count and allows new sizes again for the tests that follow.
    EXPECT_EQ(std::exchange(refusals, -1), 1);
}

TEST_F(WindowTest, TheShapeIsMendedOnlyAfterTheFrameIsLetGo)
{
    const auto width = [] {
        int pixels = 0;
        SDL_GetWindowSize(renderer()->window(), &pixels, nullptr);
        return pixels;
    };
    Play([&](int frame) {
        if (frame == 2) {
            SDL_SetWindowSize(renderer()->window(), 900, 600);
            heldButtons = SDL_BUTTON_LMASK;
        }
        if (frame > 3) std::this_thread::sleep_for(std::chrono::milliseconds(130));
        // Five slow frames with the button held must leave the width at 900. Once it is let go,
        // two more frames suffice to mend it to three quarters of the height, 450.
        if (frame == 8) {
            EXPECT_EQ(width(), 900);
            heldButtons = 0;
        }
        if (frame == 10) {
            EXPECT_EQ(width(), 450);
        }
    });
}

TEST_F(WindowTest, ClosingTheTerminalQuitsTheGameProperly)
{
    const ShortVisit& played = Play([](int frame) {
        // By default this signal ends the process at once. Here the game must stop before its
        // tenth frame, where it would quit by itself, and still get its call to Quit.
        if (frame == 2) std::raise(SIGHUP);
    });
    EXPECT_LT(played.frames, 10);
    EXPECT_TRUE(played.hasQuit);
}

TEST_F(WindowTest, ABrokenPipeDoesntEndTheGame)
{
    const ShortVisit& played = Play([](int frame) {
        // The default action would end the whole test program, so getting as far as Quit proves
        // that the signal does no harm.
        if (frame == 2) std::raise(SIGPIPE);
    });
    EXPECT_TRUE(played.hasQuit);
}

TEST_F(WindowTest, SleepOfTheMachineCountsAsAPause)
{
    const ShortVisit& played = Play([](int frame) {
        // The seconds are added and never taken back, so the clock can't run backwards for a later
        // test. Two seconds leave no trace, eight hours give one pause and one return.
        if (frame == 3) sleptSeconds += 2; // too short to matter
        if (frame == 6) sleptSeconds += 8 * 3600;
    });
    EXPECT_EQ(played.pauses, (std::vector{true, false}));
}

TEST_F(WindowTest, RightMouseButtonDoesntReleaseTheLeftOne)
{
    const std::vector<int> clicksInFrame = PlayOnAButton([](int frame) {
        if (frame == 3) PushMouse(SDL_MOUSEBUTTONDOWN);
        if (frame == 4) PushMouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT);
        if (frame == 5) PushMouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT);
        if (frame == 7) PushMouse(SDL_MOUSEBUTTONUP);
    });
    EXPECT_EQ(clicksInFrame, (std::vector{0, 0, 0, 0, 0, 0, 0, 1, 1, 1}));
}

/// So a popup needs no check whether the tap before has closed it.
TEST_F(WindowTest, TapsOfOneSlowFrameClickOnePerFrame)
{
    const std::vector<int> clicksInFrame = PlayOnAButton([](int frame) {
        // Taps for each frame. The two of frame 2 are answered one by one, in frames 3 and 4. The
        // single ones of frames 6 and 7 follow without a wait, in frames 7 and 8.
        constexpr int kTaps[]{0, 2, 0, 0, 0, 1, 1, 0, 0, 0};
        for (int tap = 0; tap < kTaps[frame - 1]; ++tap) PushTap();
    });
    EXPECT_EQ(clicksInFrame, (std::vector{0, 0, 1, 2, 2, 2, 3, 4, 4, 4}));
}

/// Taps of two thumbs, both on the button.
TEST_F(WindowTest, LaterTapsInASlowFrameDontHitWhatTheFirstHasOpened)
{
    for (const int taps : {2, 3, 7}) {
        const std::vector<int> clicksInFrame = PlayOnAButton([taps](int frame) {
            // The first tap clicks before frame 3, which then lays a second button over the first.
            // Both add to the same counter, so the count stays at 1 only if the remaining taps are
            // dropped and hit neither.
            if (frame == 2)
                for (int tap = 0; tap < taps; ++tap) PushTap(tap % 2 * 60);
            if (frame == 3) AddButton();
        });
        EXPECT_EQ(clicksInFrame, (std::vector{0, 0, 1, 1, 1, 1, 1, 1, 1, 1})) << taps;
    }
}

/// On a slow device, a player may tap faster than the game draws.
TEST_F(WindowTest, TheLastTapIsAnsweredWithoutDelay)
{
    for (const int first : {1, 2}) {
        // The button reaches 200 pixels to each side, so taps at 300 miss it. Answered one per
        // frame, these 16 or 20 would hold up the last tap far beyond the tenth frame. It has to
        // click by frame 7, so older ones must give way.
        const std::vector<int> clicksInFrame = PlayOnAButton([first](int frame) {
            if (frame < first || frame > 5) return;
            for (int tap = 0; tap < 4; ++tap) PushTap(300); // beside the button
            if (frame == 5) PushTap();
        });
        EXPECT_EQ(clicksInFrame, (std::vector{0, 0, 0, 0, 0, 0, 1, 1, 1, 1})) << first;
    }
}

TEST_F(WindowTest, LosingTheFocusCancelsThePress)
{
    const std::vector<int> clicksInFrame = PlayOnAButton([](int frame) {
        if (frame == 3) PushMouse(SDL_MOUSEBUTTONDOWN);
        // The release in frame 5 finds no press any more. The full tap in frames 7 and 8 shows
        // that the button still works afterwards.
        if (frame == 4) PushWindow(SDL_WINDOWEVENT_FOCUS_LOST);
        if (frame == 5) PushMouse(SDL_MOUSEBUTTONUP);
        if (frame == 7) PushMouse(SDL_MOUSEBUTTONDOWN);
        if (frame == 8) PushMouse(SDL_MOUSEBUTTONUP);
    });
    EXPECT_EQ(clicksInFrame, (std::vector{0, 0, 0, 0, 0, 0, 0, 0, 1, 1}));
}

TEST_F(WindowTest, CtrlVPastesOnANonLatinKeyboard)
{
    InputField* field = nullptr;
    std::string text;
    Play([&](int frame) {
        if (frame == 1) {
            Object& object = Object::Create("field");
            object.AddChild(std::make_unique<Object>("Text")).Add<Text>();
            field = &object.Add<InputField>();
            SDL_SetClipboardText("ann@home.org");
        }
        if (frame == 2) field->Activate();
        if (frame == 3) {
            // The scancode names the place of the V key, while the keycode is not that of a Latin
            // v, so the shortcut can't rely on the keycode alone. The typed letter that follows
            // must not end up in the text beside the pasted one.
            Push(SDL_KEYDOWN, [](SDL_Event& event) { event.key.keysym = {SDL_SCANCODE_V, 0x3C9, KMOD_LCTRL, 0}; });
            Push(SDL_TEXTINPUT, [](SDL_Event& event) { event.text.text[0] = 'v'; });
        }
        text = field->text();
    });
    EXPECT_EQ(text, "ann@home.org");
}

TEST_F(WindowTest, FramesLastWholeRefreshesOfTheDisplay)
{
    struct Case {
        int refreshRate, frameRate, refreshesPerPicture;
    };
    // The quotient goes to the nearest whole number, but 90 / 60 = 1.5 stays at 1. 119 / 60 = 1.98
    // gives 2, and a display that reports 0 gets 1.
    constexpr Case kDisplays[] = {{60, 60, 1},  {75, 60, 1},  {90, 60, 1}, {119, 60, 2},
                                  {144, 60, 2}, {240, 60, 4}, {60, 30, 2}, {0, 60, 1}};
    Play([&](int frame) {
        if (frame > int(std::size(kDisplays))) {
            // The frame rate stays at the last case's 60, so the event alone must make the host
            // read the new rate: 240 / 60 = 4.
            refreshRate = 240;
            return Push(SDL_DISPLAYEVENT);
        }
        const Case& display = kDisplays[frame - 1];
        refreshRate = display.refreshRate;
        engine().SetFrameRate(display.frameRate);
        EXPECT_EQ(refreshesPerPicture, display.refreshesPerPicture) << display.refreshRate << " Hz";
    });
    EXPECT_EQ(refreshesPerPicture, 4) << "the rate of the new display after the old one was unplugged";
    refreshRate = 0;
}

} // namespace
