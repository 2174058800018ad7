// Countdown: the class `Timer` waits for a moment of the calendar. The component `Timer` is something else: it counts
// the seconds of the game's frames (timers.h).
#pragma once

#include "host/data/date_time.h"
#include "host/scene/task.h"

/// Reports the time since its start, at once and then after each interval, until its end. Ends silently with its owner.
class Timer {
public:
    Timer(host::DateTime endDateUtc, int32_t intervalMilliseconds, bool autoDispose);
    ~Timer();
    Timer(const Timer&) = delete;

    std::function<void()> OnStarted;
    std::function<void(host::TimeSpan elapsed)> OnElapsed;
    std::function<void()> OnCompleted;
    std::function<void(host::TimeSpan remaining)> OnStopped;
    std::function<void()> OnDisposed;

    host::TimeSpan remainingTime() const;
    host::TimeSpan totalTime() const { return endDateUtc_ - startDateUtc_; }
    host::TimeSpan elapsedTime() const;

    host::Task<> StartTimerAsync();
    void StopTimer();
    void Dispose();

private:
    struct Loop {
        bool isCancelled = false;
        bool isOrphan = false; // the timer is gone
    };

    host::DateTime endDateUtc_;
    host::DateTime startDateUtc_;
    int32_t intervalMilliseconds_;
    bool autoDispose_;
    std::shared_ptr<Loop> loop_ = std::make_shared<Loop>();
};
