// Clock: the time of the frame and the time of the day.
#pragma once

#include "host/data/date_time.h"
#include "host/service.h"

namespace host {

class Clock : public Service<Clock> {
public:
    /// With `startUtc`, the device's clock starts there and moves only with the frames. Without it, it is the machine's
    /// own.
    explicit Clock(std::optional<DateTime> startUtc = {});

    float delta() const { return unscaledDelta_ * timeScale_; } ///< seconds of the last frame, at the game's speed
    float unscaledDelta() const { return unscaledDelta_; }
    double time() const { return time_; } ///< seconds since the start, at the game's speed
    double unscaledTime() const { return unscaledTime_; }
    int64_t frame() const { return frame_; }
    float timeScale() const { return timeScale_; }
    void SetTimeScale(float scale) { timeScale_ = scale; }

    DateTime utcNow() const; ///< of the device
    DateTime now() const { return utcNow().toLocal(); }
    /// Sets the device's clock; from here on it moves with the frames.
    void SetUtcNow(const DateTime& now);

    /// Begins a frame, `seconds` after the last one.
    void Advance(float seconds);

private:
    float unscaledDelta_ = 0;
    float timeScale_ = 1;
    double time_ = 0;
    double unscaledTime_ = 0;
    int64_t frame_ = 0;
    std::optional<DateTime> startUtc_; // where the device's clock stood at startTime_
    double startTime_ = 0;
};

inline Clock& clock() { return Clock::current(); }

} // namespace host
