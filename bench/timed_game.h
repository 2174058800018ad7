// The whole game with a watch on its systems, for measurements.
#pragma once

#include "game/scene_root.h"

#include <algorithm>
#include <chrono>
#include <vector>

inline double secondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Other programs disturb single frames only.
inline double median(std::vector<double> times)
{
    // Puts only the middle value in its place, which is cheaper than sorting all. `times` must not
    // be empty. With an even count the upper middle is taken: of 1, 2, 3 and 4 it returns 3.
    std::ranges::nth_element(times, times.begin() + std::ptrdiff_t(times.size() / 2));
    return times[times.size() / 2];
}

// Passes each call on to the scene root. Only Frame is timed, and frameSeconds() tells the latest
// one, or 0 before the first.
class TimedGame final : public host::Game {
public:
    Contexts& contexts() { return root_.contexts(); }
    double frameSeconds() const { return frameSeconds_; }

    void Start() override { root_.Start(); }
    void Frame() override
    {
        const auto start = std::chrono::steady_clock::now();
        root_.Frame();
        frameSeconds_ = secondsSince(start);
    }
    void Pause(bool paused) override { root_.Pause(paused); }
    void Quit() override { root_.Quit(); }

private:
    SceneRoot root_;
    double frameSeconds_ = 0;
};
