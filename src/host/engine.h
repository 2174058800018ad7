// The program around the game: window, frame loop and the services that every room may use.
#pragma once

#include "host/math.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace host {

class Object;

/// What the host drives. All calls come on the main thread; what one of them throws is logged and ends that call only.
class Game {
public:
    virtual ~Game() = default;
    virtual void Start() = 0; ///< before any other object of the scene wakes
    virtual void Frame() = 0; ///< the systems; no other callback of the host runs meanwhile
    virtual void Pause(bool paused) = 0;
    virtual void Quit() = 0;
};

struct Options {
    bool headless = false; ///< no window, no sound device; the caller moves the clock
    bool debugBuild = false;
    std::filesystem::path assets; ///< empty: beside the program
    std::filesystem::path data;   ///< savegame, preferences, logs; empty: the user's own folder
    uint64_t seed = 0;            ///< 0: a new one each time
    int width = 1080;
    int height = 1920;
    std::string language; ///< of the device; empty: what the system says
};

/// There is one at a time; its services are reached through functions: clock(), random(), texts(), preferences(),
/// log(), audio(), device() in the headers of the same names.
class Engine {
public:
    explicit Engine(Options options);
    ~Engine();
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    const Options& options() const;

    /// Wakes the game, then the objects of the scene.
    void Start(Game& game);
    /// Until the player quits.
    void Run();

    /// One whole frame: events, physics, clips, tweens and tasks, behaviours, the game, late calls, layout, drawing,
    /// and the end of the objects that were asked to be destroyed.
    void StepFrame(float seconds);
    void Pause(bool paused);
    void RequestQuit();
    bool isQuitting() const;
    void Quit();

    /// A finger on the interface, in pixels from the upper left corner of the screen.
    void PointerDown(Vec2 pixel);
    void PointerMove(Vec2 pixel);
    void PointerUp(Vec2 pixel);

    void SetScreenSize(int width, int height);
    /// Draws the present state into a PNG. Works headless too.
    void SaveScreenshot(const std::filesystem::path& file);

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

Engine& engine();

} // namespace host
