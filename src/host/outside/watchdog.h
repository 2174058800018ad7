// Watchdog: notices that the main thread has stopped answering.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <string>
#include <thread>

namespace host {

class CrashReporter;

class Watchdog {
public:
    struct Settings {
        std::chrono::milliseconds threshold{};
        std::string title;
        std::string message;
        CrashReporter* crashReporter = nullptr;
    };

    /// It watches from the next beat on. A headless game never beats: its caller decides when frames come.
    void Start(Settings settings) { settings_ = std::move(settings); }
    /// The main thread is alive.
    void Beat();
    void Stop();

    /// Tells the player, on the watchdog's thread: once for each freeze.
    std::function<void(const Settings&)> alert = ShowDialog;

private:
    static void ShowDialog(const Settings& settings);
    void Watch(const std::stop_token& stop, const Settings& settings);

    Settings settings_;
    std::atomic<int> silentLooks_ = 0;
    std::jthread thread_;
};

} // namespace host
