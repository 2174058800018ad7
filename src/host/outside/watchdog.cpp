#include "host/outside/watchdog.h"

#include "host/language/format.h"
#include "host/log.h"
#include "host/outside/telemetry.h"

#include <SDL.h>

#include <condition_variable>

namespace host {
namespace {

/// Looks are counted, not the time: a machine that slept, or a debugger that stopped all threads, is no freeze.
constexpr int kLooksToThreshold = 10;

} // namespace

void Watchdog::Beat()
{
    silentLooks_ = 0;
    if (settings_.threshold.count() > 0 && !thread_.joinable())
        thread_ = std::jthread([this, settings = settings_](const std::stop_token& stop) { Watch(stop, settings); });
}

void Watchdog::Stop()
{
    settings_ = {};
    thread_ = {};
}

void Watchdog::Watch(const std::stop_token& stop, const Settings& settings)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any sleep;
    while (!sleep.wait_for(lock, stop, settings.threshold / kLooksToThreshold, [&] { return stop.stop_requested(); })) {
        if (++silentLooks_ != kLooksToThreshold + 1) continue; // the first look may follow the beat at once
        const std::string freeze = Format("The main thread froze for {0} ms", settings.threshold.count());
        log().Warning(freeze);
        if (settings.crashReporter) settings.crashReporter->Report(freeze);
        alert(settings);
    }
}

/// On a thread that nobody waits for: the game may recover, and end, while the dialog is still open.
void Watchdog::ShowDialog(const Settings& settings)
{
    std::thread([title = settings.title, message = settings.message] {
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_WARNING, title.c_str(), message.c_str(), nullptr);
    }).detach();
}

} // namespace host
