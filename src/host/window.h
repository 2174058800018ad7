// The window on the desktop: its shape, and what the player does with it.
#pragma once

#include "host/draw/renderer.h"

#include <chrono>

union SDL_Event;

namespace host {

class Engine;

class Window {
public:
    Window(Engine& engine, const char* title);

    Renderer& renderer() { return *renderer_; }
    /// Passes on the events that have come. At most one tap ends in a frame; another one waits. A paused game waits
    /// here for a moment.
    void HandleEvents();
    /// Of the events of a scripted game, only the closing of the window counts, since the script has the only finger.
    /// Throws then.
    void HandleEventsOfScript();
    /// Adapts the length of a frame to the display and the frame rate.
    void KeepPace();
    /// Waits until the next frame may begin. Returns the seconds since the last one.
    float WaitForFrame();

private:
    using Time = std::chrono::steady_clock::time_point;

    void Handle(const SDL_Event& event);
    Vec2 ToPixels(int x, int y) const;
    void NoticeSleep();
    void ShowNotifications();
    void KeepPortrait();

    Engine& engine_;
    std::string title_;
    bool showsNotification_ = false; // in the title
    std::unique_ptr<Renderer> renderer_;
    Time lastFrame_;
    float shortestFrame_ = 0;      // in seconds
    std::chrono::seconds slept_{}; // how long the machine had slept by the last frame
    uint8_t pressed_ = 0;          // the mouse button that is the finger now
    bool control_ = false;         // held when the last key moved; SDL_GetModState is ahead of the events
    std::optional<Time> resized_;  // when the player changed the shape
    Vec2i settled_;                // the size that the window had when its shape was last looked at
};

} // namespace host
