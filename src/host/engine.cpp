/*
 * Builds the services in a fixed order, feeds them time frame by frame, and ends the game before
 * they go. The options are completed first, then Parts makes its services from them. Run waits for
 * the window and hands the elapsed seconds to StepFrame; the caller of a scripted game can step it
 * directly. RequestQuit and GiveUp only set a flag, which Run checks before it calls Quit. Most
 * calls into the game go through Guarded, but an exception from its start ends the game.
 */
#include "host/engine.h"

#include "host/clock.h"
#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/draw/atlas.h"
#include "host/draw/renderer.h"
#include "host/guard.h"
#include "host/language/texts.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "host/random.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/scene/task.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/sound/audio.h"
#include "host/text/fonts.h"
#include "host/window.h"
#include "host/world/physics.h"

#include <SDL.h>

#include <random>

namespace host {
namespace {

constexpr const char* kTitle = "Vanguards";

/// An $XDG_DATA_HOME that is empty or relative counts as not set.
std::filesystem::path dataFolder()
{
    // The first variable with an absolute path wins: a HOME of /home/a gives
    // /home/a/.local/share/Vanguards.
    for (const auto& [variable, below] : {std::pair{"XDG_DATA_HOME", ""}, std::pair{"HOME", ".local/share"}})
        if (const char* folder = std::getenv(variable); folder && *folder == '/')
            return std::filesystem::path(folder) / below / kTitle;
    throw std::runtime_error("there is no home folder for the player's data; use --data to choose a folder");
}

// Fills the gaps before Parts reads the options. The data folder must exist by then, because the
// lock and the log get paths in it, and the asset folder must be set before AssetPath is asked for
// the index.
Options Completed(Options options)
{
    // Each call gives 32 bits, so one fills the upper half of the seed and the other the lower.
    if (options.seed == 0) options.seed = uint64_t(std::random_device{}()) << 32 | std::random_device{}();
    if (options.data.empty()) options.data = dataFolder();
    std::filesystem::create_directories(options.data);
    if (!options.assets.empty()) SetAssetFolder(options.assets);
    if (!std::filesystem::exists(AssetPath("art/index")))
        throw DataError("There are no baked assets in " + AssetPath("").string());
    // Comes before the time zone, so that a headless game gets the scripted one as well.
    options.scripted |= options.headless;
    if (options.scripted && !options.timeZone.empty()) SetTimeZone(options.timeZone);
    return options;
}

/// A scripted game has its own clock.
std::optional<DateTime> StartOf(const Options& options)
{
    if (!options.scripted) return {};
    return options.start;
}

} // namespace

/// In the order in which they need each other, and destroyed in reverse: the scene before its services.
struct Engine::Parts {
    // Members are made in the order of their declaration, whatever this list says. Texts needs
    // device.language and looks for saved preferences, so both must stay declared above it.
    explicit Parts(const Options& options)
        : lock(options.data),
          log(options.data / "log.txt", !options.scripted),
          preferences(options.data / "preferences.json"),
          device(options.data, options.language),
          outside(options.data, options.debugBuild),
          clock(StartOf(options)),
          chance(options.seed, options.scripted ? uint64_t(options.start.ticks()) : 0),
          audio(options.headless),
          texts(device.language),
          templates(AssetPath("templates"))
    {}

    // Takes the size of the picture without the bars around it. Without a window the scene keeps
    // the size it was given.
    void FollowWindow()
    {
        if (!window) return;
        scene.SetScreenSize(window->renderer().picture().size());
    }

    // Stays first: the folder is locked before the log and the preferences use it, and released
    // after they are gone.
    FolderLock lock;
    Log log;
    FileWriter fileWriter;
    Preferences preferences;
    Device device;
    Outside outside;
    Clock clock;
    Chance chance;
    Audio audio;
    std::unique_ptr<Window> window;      // nullptr in a headless game
    std::unique_ptr<Renderer> offscreen; // draws the screenshots of a headless game
    Texts texts;
    Fonts fonts;
    Templates templates;
    Tweens tweens;
    Tasks tasks;
    Physics physics;
    Scene scene;
    Input input;
};

// options_ is declared before parts_ in the class, so it is complete when Parts is made from it.
// The window comes last because it gets this engine, whose services must be in place by then.
Engine::Engine(Options options) : options_(Completed(std::move(options))), parts_(std::make_unique<Parts>(options_))
{
    parts_->device.opensUrls = !options_.scripted;
    parts_->outside.crashReporter.SetKey("Version", parts_->device.version);
    log().Info(Format("{0} {1} on {2}, {3}", kTitle, parts_->device.version, parts_->device.operatingSystem,
                      DateTimeOffset(DateTime::UnixSeconds(std::time(nullptr)).toLocal()).text()));
    parts_->scene.BeforeEnd([this] {
        parts_->tweens.DropEnded();
        parts_->tasks.DropEnded();
    });
    if (options_.width > 0) SetScreenSize(options_.width, options_.height);
    if (options_.headless) return;
#ifndef __SANITIZE_ADDRESS__ // the sanitizers have a report of their own
    // Before the graphics driver is loaded: it may crash, too.
    if (!options_.scripted) parts_->outside.crashReporter.ReportSignals();
#endif
    parts_->window = std::make_unique<Window>(*this, kTitle);
    parts_->FollowWindow();
}

Engine::~Engine() = default;

// The game is remembered before it starts, so that Quit still reaches it when its start fails
// halfway.
void Engine::Start(Game& game)
{
    game_ = &game;
    try {
        game.Start();
    } catch (const std::exception& error) {
        GiveUp(error);
    }
}

// Only raises the flag: a Run that follows skips its loop and goes straight to Quit, and failure()
// keeps the reason.
void Engine::GiveUp(const std::exception& reason)
{
    log().Exception(reason);
    parts_->outside.crashReporter.Report(Log::FullText(reason));
    failure_ = std::string("The game can't start: ") + reason.what();
    RequestQuit();
}

// Needs a window, so a headless game is driven through StepFrame instead.
void Engine::Run()
{
    Window& window = *parts_->window;
    while (!isQuitting()) {
        // Beats in a paused game too, since the loop goes on turning there.
        parts_->outside.watchdog.Beat();
        window.HandleEvents();
        const float seconds = window.WaitForFrame();
        // In a pause the seconds are dropped, so the clock stands still. The second look at the
        // flag skips the frame when an event has just asked to quit.
        if (paused_)
            parts_->audio.Rest();
        else if (!isQuitting())
            StepFrame(seconds);
    }
    // No more beats come from here on, however long the game takes to end.
    parts_->outside.watchdog.Stop();
    Quit();
}

// The clock moves before everything that reads its delta. Objects go after the last behaviour has
// run and before layout, so that neither layout nor drawing meets them.
void Engine::StepFrame(float seconds)
{
    Parts& p = *parts_;
    if (p.window && options_.scripted) p.window->HandleEventsOfScript();
    p.FollowWindow();
    p.clock.Advance(seconds);
    p.physics.Advance(p.clock.delta(), [&](float step) { p.scene.PhysicsStep(step); });
    p.scene.ClipStep(p.clock.delta());
    p.tweens.Update(p.clock.delta(), p.clock.unscaledDelta());
    p.tasks.Update();
    // Sound follows unscaled time, so scaling the clock doesn't touch it.
    p.audio.Update(p.clock.unscaledDelta());
    p.scene.Frame(p.clock.delta());
    // There is no game before Start or after Quit.
    if (game_) Guarded([&] { game_->Frame(); });
    p.scene.LateFrame();
    p.scene.EndDestroyed();
    Guarded([&] { p.scene.Layout(); });
    if (p.window) p.window->renderer().Frame([&](Painter& painter) { p.scene.Draw(painter); });
}

void Engine::Pause(bool paused)
{
    // The game hears only of changes, and the flag is already new when it does.
    if (paused == paused_) return;
    paused_ = paused;
    if (game_) Guarded([&] { game_->Pause(paused); });
}

void Engine::FreeMemory()
{
    // Done first and outside the guard, so that a listener that throws can't keep the pictures
    // loaded.
    ForgetPictures();
    Guarded([] { device().lowMemory().Raise(); });
}

void Engine::Quit()
{
    quitting_ = true;
    // Clearing game_ first means that a second Quit doesn't call the game again. Its objects still
    // exist during this call; they are ended right after it, as no further frame would do that.
    if (Game* game = std::exchange(game_, nullptr)) Guarded([&] { game->Quit(); });
    parts_->scene.root().DestroyChildren();
    parts_->scene.EndDestroyed();
}

Vec2i Engine::screenSize() const
{
    const Vec2 size = parts_->scene.screenSize();
    return {int(size.x), int(size.y)};
}

void Engine::SetScreenSize(int width, int height) { parts_->scene.SetScreenSize({float(width), float(height)}); }

Rect Engine::safeArea() const
{
    const Vec2 size = parts_->scene.screenSize();
    // The default follows the scene's present size, while an area that was set stays until it is
    // set again.
    return safeArea_.value_or(Rect{0, 0, size.x, size.y});
}

void Engine::SetFrameRate(int frames)
{
    frameRate_ = frames;
    if (parts_->window) parts_->window->KeepPace();
}

void Engine::LetScreenSleep(bool sleeps)
{
    letsScreenSleep_ = sleeps;
    ApplyScreenSleep();
}

void Engine::ApplyScreenSleep()
{
    if (!parts_->window) return;
    // SDL gives no focus window when the keyboard is elsewhere, so the screen is kept awake only
    // while the game wants it and has the focus.
    if (letsScreenSleep_ || !SDL_GetKeyboardFocus())
        SDL_EnableScreenSaver();
    else
        SDL_DisableScreenSaver();
}

void Engine::SaveScreenshot(const std::filesystem::path& file)
{
    // Made for the first screenshot only and kept for later ones. The file gets the scene's size,
    // not 1 x 1.
    if (!renderer()) parts_->offscreen = Renderer::Offscreen(1, 1); // its own screen stays unused
    // Something may have changed since the last frame; no time passes here.
    parts_->scene.Layout();
    renderer()->FrameToFile(screenSize(), file, [&](Painter& painter) { parts_->scene.Draw(painter); });
}

} // namespace host
