#include "host/clock.h"

#include <chrono>
#include <ctime>

namespace host {

Clock::Clock(std::optional<DateTime> startUtc) : startUtc_(startUtc) {}

DateTime Clock::utcNow() const
{
    if (startUtc_) return *startUtc_ + TimeSpan::Seconds(unscaledTime_ - startTime_);
    const auto sinceUnixStart = std::chrono::system_clock::now().time_since_epoch();
    const int64_t nanoseconds = std::chrono::duration_cast<std::chrono::nanoseconds>(sinceUnixStart).count();
    return DateTime::UnixSeconds(0) + TimeSpan::Ticks(nanoseconds / 100);
}

void Clock::SetUtcNow(const DateTime& now)
{
    startUtc_ = now.toUtc();
    startTime_ = unscaledTime_;
}

void Clock::Advance(float seconds)
{
    unscaledDelta_ = seconds;
    unscaledTime_ += seconds;
    time_ += delta();
    ++frame_;
    tzset(); // the C library looks for a new time zone only when it is asked
}

} // namespace host
