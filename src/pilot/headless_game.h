// HeadlessGame: the whole game without a player, for the pilot, tests, tools and benches. Its time passes only in the
// calls for it, and the same seed gives the same game, also in a window.
#pragma once

#include "game/scene_root.h"
#include "pilot/temp_folder.h"

#include <functional>

/// Objects are named as in the templates; "Screen/Button" is a button somewhere inside a screen. Calls that can't be
/// carried out throw, with the reason.
class HeadlessGame {
public:
    static constexpr float kFrameSeconds = 1 / 60.f;

    /// English, with this seed.
    static host::Options Seeded(uint64_t seed);

    /// Stands before its first frame. Without a data folder it has one of its own, which is deleted with it.
    explicit HeadlessGame(host::Options options = Seeded(1));
    ~HeadlessGame();

    host::Engine& engine();
    SceneRoot& root();
    Contexts& contexts() { return root().contexts(); } ///< new ones after a restart
    GameContext& game() { return contexts().game; }
    UiContext& ui() { return contexts().ui; }
    const std::filesystem::path& dataFolder() const { return options_.data; }

    // Time

    /// How long the next frame takes, unless Step is told. It may vary, as on a player's device.
    std::function<float()> nextFrameSeconds = [] { return kFrameSeconds; };
    void Step() { Step(nextFrameSeconds()); }
    void Step(float seconds);
    void Run(float seconds);
    /// Returns whether it became true in time.
    bool RunUntil(float seconds, const std::function<bool()>& condition);
    void RunToHomeScreen();
    /// The time of the device and the servers: "2026-01-05T10:00:00Z". The game reads it at its start and after a
    /// pause.
    void SetClock(std::string_view utc);
    /// Seconds that the systems took in the last frame, on this machine.
    double systemSeconds() const;
    /// The same for the whole frame, but in processor time: other programs on this machine don't count.
    double processorSeconds() const { return processorSeconds_; }

    // The clock runs on while the game is away.

    void Quit();
    /// The player closes the game and comes back, so much later.
    void Restart(host::TimeSpan away = {});
    /// The same, but the game has no time to save.
    void Kill(host::TimeSpan away = {});

    // Touches

    void Tap(std::string_view name) { Touch(TouchPoint(name), 1, {}); }
    void Hold(std::string_view name, float seconds) { Touch(TouchPoint(name), int(seconds / kFrameSeconds), {}); }
    void Drag(std::string_view name, host::Vec2 pixels) { Touch(TouchPoint(name), kDragFrames, pixels); }
    /// Drags the list around it until it is in sight, in the middle if it can.
    void Scroll(std::string_view name);
    /// The finger moves by `way` within the first kDragFrames, and rests until the last frame. After a rest, a list
    /// that it has dragged doesn't run on.
    void Touch(host::Vec2 pixel, int frames, host::Vec2 way);
    /// Within a slow frame: the second finger goes down before the first has changed anything, and up a frame later.
    void TapBoth(host::Vec2 first, host::Vec2 second);

    // What the player sees

    /// The nearest active object with this name, or else an inactive one, or nullptr.
    host::Object* Find(std::string_view name) const;
    host::Object& Object(std::string_view name) const;
    bool IsVisible(std::string_view name) const;
    /// Its middle in pixels, for Touch. Tap also checks that a finger reaches it.
    host::Vec2 PlaceOf(std::string_view name) const;
    /// The first text in it.
    std::string TextOf(std::string_view name) const;

    /// Runs a set-up command (see commands.h) and then a frame.
    void Do(std::string_view command);

private:
    static constexpr int kDragFrames = 12;
    struct Session;
    void Begin(host::TimeSpan away);
    host::Vec2 TouchPoint(std::string_view name);

    const TempFolder ownFolder_;
    host::Options options_;
    std::unique_ptr<Session> session_;
    double processorSeconds_ = 0;
};

/// In pixels, from the upper left corner.
host::Rect RectOnScreen(const host::Object& object);
