#include "host/window.h"

#include "host/clock.h"
#include "host/data/preferences.h"
#include "host/draw/painter.h"
#include "host/engine.h"
#include "host/outside/outside.h"
#include "host/scene/input.h"

#include <SDL.h>

#include <csignal>
#include <thread>

namespace host {
namespace {

using namespace std::literals;

constexpr float kSlimmest = 9 / 21.f, kWidest = 3 / 4.f; // shapes of phones and tablets
constexpr Vec2i kLeastSize{240, 480};
constexpr auto kSettled = 250ms; // after which the player has let go of the window's frame
constexpr float kEarly = 0.8f;   // the part of a frame's time after which the next may begin: the card does the rest
constexpr auto kSleep = 5s;      // a shorter sleep changes nothing in the game
constexpr const char *kWidth = "WindowWidth", *kHeight = "WindowHeight";
constexpr float kLongestFrame = 1 / 3.f; // after a longer pause, the game continues where it was
constexpr float kTitleBar = 0.06f;       // of the desktop's height, at most: nobody knows it until the window shows

/// The size that was asked for, else the window's last one, else nearly as high as the desktop allows; never larger
/// than that. It lies in the middle of what the desktop's panels leave: where SDL puts it, a panel below hides its last
/// lines.
SDL_Rect FirstPlace(const Options& options)
{
    const bool isGiven = options.width > 0;
    const float width = float(isGiven ? options.width : preferences().GetInt(kWidth, 1080));
    const float height = float(isGiven ? options.height : preferences().GetInt(kHeight, 1920));
    SDL_Rect desktop{0, 0, int(width), int(height)};
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) SDL_GetDisplayUsableBounds(0, &desktop);
    desktop.h -= int(float(desktop.h) * kTitleBar);
    const float room = isGiven || preferences().Has(kWidth) ? 1 : 0.95f;
    const float fit = std::min({1.f, room * float(desktop.w) / width, room * float(desktop.h) / height});
    const int w = std::max(int(width * fit), kLeastSize.x), h = std::max(int(height * fit), kLeastSize.y);
    return {desktop.x + (desktop.w - w) / 2, desktop.y + std::max(0, desktop.h - h) / 2, w, h};
}

/// Without a display SDL would fall back on a driver that shows nothing: nobody could see the game, or end it. X11 is
/// preferred to Wayland, where a window doesn't know that it is minimised: battles would continue unseen.
void RequireDisplay()
{
    const bool isOurs = SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,kmsdrm"); // not where SDL_VIDEODRIVER is set
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0 && isOurs)
        throw std::runtime_error("there is no display to open a window on; --headless plays a script without one");
}

void SetIcon(SDL_Window* window)
{
    constexpr int kSide = 128;
    const Sprite icon = Sprite::Find("ui/parts/window-icon");
    RenderTexture picture(kSide, kSide);
    picture.Paint([&](Painter& painter) {
        painter.transform = {1, 0, 0, -1, 0, kSide};
        painter.Draw(icon, {0, 0, kSide, kSide});
    });
    std::vector<uint32_t> pixels = picture.pixels();
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), kSide, kSide, 32, kSide * 4, SDL_PIXELFORMAT_ARGB8888);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

/// A window that fills the screen or half of it has the size that the desktop wants. SDL before 2.28 believes that it
/// gets the size that it asks for, and draws beside the middle.
bool IsAsHighAsDesktop(SDL_Window* window, int height)
{
    SDL_Rect desktop{};
    int above = 0, below = 0;
    SDL_GetDisplayUsableBounds(std::max(0, SDL_GetWindowDisplayIndex(window)), &desktop);
    SDL_GetWindowBordersSize(window, &above, nullptr, &below, nullptr);
    return above + height + below >= desktop.h;
}

/// Also on the window's frame. While that is dragged, the desktop forgets the size that the window asks for.
bool IsMouseHeld() { return SDL_GetGlobalMouseState(nullptr, nullptr) != 0; }

/// A Greek keyboard pastes with Ctrl+V, too: where the letter isn't Latin, the key's place counts.
const char* NameOf(const SDL_Keysym& key)
{
    const bool isForeign = key.sym > 0xFF && !(key.sym & SDLK_SCANCODE_MASK);
    return isForeign ? SDL_GetScancodeName(key.scancode) : SDL_GetKeyName(key.sym);
}

/// How long the machine has slept since it was switched on: only the steady clock stands still meanwhile.
std::chrono::seconds slept()
{
    const auto secondsOf = [](clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return std::chrono::seconds(time.tv_sec);
    };
    return secondsOf(CLOCK_BOOTTIME) - secondsOf(CLOCK_MONOTONIC);
}

} // namespace

Window::Window(Engine& engine, const char* title) : engine_(engine), title_(title)
{
    RequireDisplay();
    const SDL_Rect place = FirstPlace(engine.options());
    renderer_ = Renderer::Window(title, place.w, place.h);
    SDL_SetWindowPosition(renderer_->window(), place.x, place.y);
    renderer_->LimitShape(kSlimmest, kWidest);
    SDL_SetWindowMinimumSize(renderer_->window(), kLeastSize.x, kLeastSize.y);
    SetIcon(renderer_->window());
    lastFrame_ = std::chrono::steady_clock::now();
    slept_ = slept();
    KeepPace();
    SDL_StopTextInput();
    std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }); // a terminal that closes asks to quit, too
}

/// A picture stays for a whole number of the display's refreshes: else motion stutters.
void Window::KeepPace()
{
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(std::max(0, SDL_GetWindowDisplayIndex(renderer_->window())), &mode);
    const float refreshes = mode.refresh_rate > 0 ? float(mode.refresh_rate) : float(engine_.frameRate());
    const int each = std::max(1, int(refreshes / float(engine_.frameRate()) + 0.2f)); // 119 Hz are meant to be 120
    SDL_GL_SetSwapInterval(each);
    shortestFrame_ = (renderer_->card() ? kEarly : 1) * float(each) / refreshes;
}

void Window::HandleEvents()
{
    SDL_Event event;
    if (engine_.isPaused() && SDL_WaitEventTimeout(&event, 100)) Handle(event);
    SDL_FlushEvent(SDL_POLLSENTINEL); // left by a frame that ended early, it would hide what has come since
    // At most one tap ends in a frame. The last press still comes now, since it is meant for what the player sees. Its
    // end waits for the next frame, and clicks only what is still there. Taps in between don't count: when their turn
    // came, they would hit what has opened since.
    for (bool hasTapped = false; SDL_PollEvent(&event);) {
        const bool isPress = event.type == SDL_MOUSEBUTTONDOWN;
        if (hasTapped && isPress && SDL_HasEvent(SDL_MOUSEBUTTONDOWN)) continue;
        Handle(event);
        hasTapped |= event.type == SDL_MOUSEBUTTONUP;
        if (hasTapped && isPress && SDL_HasEvent(SDL_MOUSEBUTTONUP)) break;
    }
    NoticeSleep();
    ShowNotifications();
    if (resized_ && std::chrono::steady_clock::now() - *resized_ > kSettled && !IsMouseHeld()) KeepPortrait();
    if (input().isTyping() != bool(SDL_IsTextInputActive())) {
        if (input().isTyping())
            SDL_StartTextInput();
        else
            SDL_StopTextInput();
    }
}

void Window::HandleEventsOfScript()
{
    SDL_Event event;
    while (SDL_PollEvent(&event))
        if (event.type == SDL_QUIT) throw std::runtime_error("The window was closed");
}

/// A closed laptop is like a locked phone: events may have ended, and a new day begun.
void Window::NoticeSleep()
{
    const std::chrono::seconds before = std::exchange(slept_, slept());
    if (slept_ - before < kSleep || engine_.isPaused()) return;
    engine_.Pause(true);
    engine_.Pause(false);
}

void Window::ShowNotifications()
{
    SDL_Window* const window = renderer_->window();
    if (!engine_.isPaused()) {
        if (std::exchange(showsNotification_, false)) SDL_SetWindowTitle(window, title_.c_str());
    } else if (const std::optional<Notification> due = outside().notifications.TakeDue(clock().utcNow())) {
        showsNotification_ = true;
        SDL_SetWindowTitle(window, (title_ + ": " + due->title).c_str());
        SDL_FlashWindow(window, SDL_FLASH_UNTIL_FOCUSED);
    }
}

void Window::Handle(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_QUIT:
        engine_.RequestQuit();
        break;
    case SDL_APP_LOWMEMORY:
        engine_.FreeMemory();
        break;
    case SDL_APP_WILLENTERBACKGROUND:
        if (!engine_.runsInBackground()) engine_.Pause(true);
        break;
    case SDL_APP_DIDENTERFOREGROUND:
        engine_.Pause(false);
        break;
    case SDL_DISPLAYEVENT: // a new display may have the number of one that was unplugged
        KeepPace();
        break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST && std::exchange(pressed_, 0) != 0) input().PointerLost();
        if (event.window.event == SDL_WINDOWEVENT_MINIMIZED && !engine_.runsInBackground()) engine_.Pause(true);
        if (event.window.event == SDL_WINDOWEVENT_RESTORED) engine_.Pause(false);
        if (event.window.event == SDL_WINDOWEVENT_DISPLAY_CHANGED) KeepPace();
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) resized_ = std::chrono::steady_clock::now();
        engine_.ApplyScreenSleep();
        break;
    // SDL turns the first finger into a mouse and keeps the others to itself.
    case SDL_MOUSEBUTTONDOWN:
        if (pressed_ == 0) {
            pressed_ = event.button.button;
            input().PointerDown(ToPixels(event.button.x, event.button.y), pressed_ == SDL_BUTTON_LEFT);
        }
        break;
    case SDL_MOUSEMOTION:
        input().PointerMove(ToPixels(event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == pressed_) {
            pressed_ = 0;
            input().PointerUp(ToPixels(event.button.x, event.button.y));
        }
        break;
    case SDL_MOUSEWHEEL:
        input().Wheel(ToPixels(event.wheel.mouseX, event.wheel.mouseY), {event.wheel.preciseX, event.wheel.preciseY});
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        control_ = (event.key.keysym.mod & KMOD_CTRL) != 0;
        if (event.type == SDL_KEYDOWN) input().KeyDown({NameOf(event.key.keysym), control_});
        break;
    case SDL_TEXTINPUT:
        if (!control_) input().Text(event.text.text); // SDL leaves out only Latin shortcuts
        break;
    default:
        break;
    }
}

/// A window counts in points, which are several pixels on some displays.
Vec2 Window::ToPixels(int x, int y) const
{
    int width = 1, height = 1;
    SDL_GetWindowSize(renderer_->window(), &width, &height);
    const Vec2i pixels = renderer_->size();
    const Rect picture = renderer_->picture();
    return {float(x) * float(pixels.x) / float(width) - picture.x,
            float(y) * float(pixels.y) / float(height) - picture.y};
}

void Window::KeepPortrait()
{
    resized_.reset();
    if (SDL_GetWindowFlags(renderer_->window()) & SDL_WINDOW_MAXIMIZED) return;
    int width = 1, height = 1;
    SDL_GetWindowSize(renderer_->window(), &width, &height);
    if (std::exchange(settled_, {width, height}) == Vec2i{width, height}) return; // the desktop allows no other size
    const float shape = std::clamp(float(width) / float(height), kSlimmest, kWidest);
    const int fittingHeight = std::max(height, kLeastSize.y);
    const int fittingWidth = std::max(int(std::lround(float(fittingHeight) * shape)), kLeastSize.x);
    const bool fits = std::abs(fittingWidth - width) <= 1 && fittingHeight == height;
    if (!fits && !IsAsHighAsDesktop(renderer_->window(), height))
        SDL_SetWindowSize(renderer_->window(), fittingWidth, fittingHeight);
    preferences().Set(kWidth, fittingWidth);
    preferences().Set(kHeight, fittingHeight);
}

float Window::WaitForFrame()
{
    const std::chrono::duration<float> shortest(shortestFrame_);
    std::this_thread::sleep_until(lastFrame_ + std::chrono::duration_cast<std::chrono::nanoseconds>(shortest));
    const Time now = std::chrono::steady_clock::now();
    const float seconds = std::chrono::duration<float>(now - std::exchange(lastFrame_, now)).count();
    return std::min(seconds, kLongestFrame);
}

} // namespace host
