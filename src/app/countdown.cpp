/*
 * A coroutine polls the clock until the end date and reports through callbacks that may be left
 * empty. Stopping or disposing only sets a flag in a shared loop state, which the coroutine reads
 * when its delay is over.
 */
#include "app/countdown.h"

#include "app/date_time_provider.h"

using host::TimeSpan;

namespace {

template <class Call, class... Args>
void Tell(const Call& call, Args... args)
{
    if (call) call(args...);
}

} // namespace

Timer::Timer(host::DateTime endDateUtc, int32_t intervalMilliseconds, bool autoDispose)
    : endDateUtc_(endDateUtc),
      intervalMilliseconds_(intervalMilliseconds),
      autoDispose_(autoDispose)
{}

TimeSpan Timer::remainingTime() const { return endDateUtc_ - DateTimeProvider::UtcNow(); }
TimeSpan Timer::elapsedTime() const { return DateTimeProvider::UtcNow() - startDateUtc_; }

// The coroutine may still be waiting, so it learns of the end from the shared state, which
// outlives this object.
Timer::~Timer() { loop_->isOrphan = true; }

host::Task<> Timer::StartTimerAsync()
{
    // This copy stays readable after the timer is gone, when members no longer are.
    const std::shared_ptr<const Loop> loop = loop_;
    startDateUtc_ = DateTimeProvider::UtcNow();
    Tell(OnStarted);
    while (!loop->isOrphan && !loop->isCancelled && DateTimeProvider::UtcNow() < endDateUtc_) {
        Tell(OnElapsed, elapsedTime());
        co_await host::Delay(intervalMilliseconds_ / 1000.0);
    }
    // A timer cancelled before its end leaves here without OnCompleted.
    if (loop->isOrphan || DateTimeProvider::UtcNow() < endDateUtc_) co_return;
    Tell(OnCompleted);
    if (autoDispose_ && !loop->isCancelled) Dispose();
}

void Timer::StopTimer()
{
    loop_->isCancelled = true;
    Tell(OnStopped, remainingTime());
}

void Timer::Dispose()
{
    loop_->isCancelled = true;
    Tell(OnDisposed);
}
