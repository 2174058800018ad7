// Engine: the program around the game, with its window, the frame loop and the services that every room may use.
#pragma once

#include "host/data/date_time.h"
#include "host/math.h"
#include "host/service.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

namespace host {

/// What the host drives. All calls come on the main thread; what one of them throws is logged and ends that call only.
class Game {
public:
    virtual ~Game() = default;
    virtual void Start() = 0; ///< makes the first objects of the scene; each wakes as it is made
    virtual void Frame() = 0; ///< the systems; no other callback of the host runs meanwhile
    virtual void Pause(bool paused) = 0;
    virtual void Quit() = 0;
};

struct Options {
    bool headless = false;        ///< no window, no sound device; scripted, too
    bool scripted = false;        ///< the caller moves the clock, and the machine's settings don't matter
    bool debugBuild = false;      ///< cheats, checks and a detailed log
    std::filesystem::path assets; ///< empty: beside the program
    std::filesystem::path data;   ///< savegame, preferences, logs; empty: the user's own folder
    uint64_t seed = 0;            ///< 0: a new one each time
    int width = 0, height = 0;    ///< of the screen, in pixels; 0: the window's last size, or 1080 x 1920
    std::string language;         ///< of the device; empty: what the system says

    // A scripted game ignores the machine's date and time zone, so that it is the same on every day and everywhere.
    DateTime start = *DateTime::Parse("2026-01-05T10:00:00Z");
    std::string timeZone = "UTC"; ///< empty: the machine's own
};

/// There is one at a time. It makes the services, which are found through functions in headers of their own: clock(),
/// log(), scene(), input() and so on.
class Engine : public Service<Engine> {
public:
    explicit Engine(Options options);
    ~Engine();

    const Options& options() const { return options_; }

    void Start(Game& game);
    /// Returns when the player quits.
    void Run();

    /// One whole frame: physics, clips, tweens and tasks, behaviours, the game, late calls, the end of the objects that
    /// were asked to be destroyed, layout, drawing. Throws once somebody has closed the window of a scripted game.
    void StepFrame(float seconds);
    /// A paused game has no frames, and the time away never counts.
    void Pause(bool paused);
    bool isPaused() const { return paused_; }
    void FreeMemory(); ///< called when the device runs short of memory
    /// Ends the game at the end of the frame.
    void RequestQuit() { quitting_ = true; }
    bool isQuitting() const { return quitting_; }
    /// The game can't start: it quits, and the program that runs it shows the reason.
    void GiveUp(const std::exception& reason);
    const std::optional<std::string>& failure() const { return failure_; }
    /// Ends the game and then its objects.
    void Quit();

    Vec2i screenSize() const; ///< in pixels
    void SetScreenSize(int width, int height);
    /// What no notch or system bar covers, in pixels from the lower left corner.
    Rect safeArea() const;
    void SetSafeArea(const Rect& pixels) { safeArea_ = pixels; }

    // Settings of the machine
    int frameRate() const { return frameRate_; }
    void SetFrameRate(int frames); ///< per second, as near as the display allows
    bool runsInBackground() const { return runsInBackground_; }
    void SetRunsInBackground(bool runs) { runsInBackground_ = runs; } ///< otherwise it is paused there
    void LetScreenSleep(bool sleeps);
    void ApplyScreenSleep(); ///< again when the focus comes or goes: a game behind other windows lets the screen sleep

    /// Draws the present state into a PNG. Works headless too.
    void SaveScreenshot(const std::filesystem::path& file);

private:
    struct Parts;

    const Options options_;
    std::unique_ptr<Parts> parts_;
    Game* game_ = nullptr;
    std::optional<Rect> safeArea_;
    std::optional<std::string> failure_;
    int frameRate_ = 60;
    bool runsInBackground_ = false;
    bool paused_ = false;
    bool quitting_ = false;
    bool letsScreenSleep_ = true;
};

inline Engine& engine() { return Engine::current(); }

} // namespace host
