/*
 * Starts the host's watchdog with a time limit, a message and the crash reporter, and can hang the
 * calling thread on purpose to try it out.
 */
#include "platform/watchdog.h"

#include "host/outside/outside.h"

namespace {

constexpr std::chrono::milliseconds kFrozenAfter{4500};

} // namespace

void StartWatchdog()
{
    host::Outside& outside = host::outside();
    outside.watchdog.Start(
        {kFrozenAfter, "Vanguards", "An unexpected error occured. Please restart the game.", &outside.crashReporter});
}

// Half as long again as the limit: 4500 ms * 3 / 2 = 6750 ms, so the hang outlasts it even if the
// limit is changed.
void ForceANR() { std::this_thread::sleep_for(kFrozenAfter * 3 / 2); }
