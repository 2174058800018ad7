// Telemetry: what the game reports about itself, to a crash reporter and to the services that count events.
#pragma once

#include "host/scene/task.h"
#include "host/service.h"

#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

namespace host {

/// Keeps the reports in a file beside the savegame, for developers who ask a player about a crash. Any thread may
/// report.
class CrashReporter : public Service<CrashReporter> {
public:
    explicit CrashReporter(std::filesystem::path file = {}) : file_(std::move(file)) {}

    void Log(std::string_view line); ///< the latest ones go with the next report
    void SetKey(const std::string& key, std::string value);
    void SetUserId(std::string id) { SetKey("User", std::move(id)); }
    void Report(const std::string& failure); ///< a known failure only with new lines
    /// From now on, a signal that ends the program writes the call stack into the file.
    void ReportSignals() const;

private:
    std::filesystem::path file_;
    std::mutex mutex_;
    std::deque<std::string> lines_;
    std::map<std::string, std::string> keys_;
    std::set<std::string> reported_;
};

using EventValue = std::variant<std::string, int64_t, double, bool>;
using EventParameters = std::vector<std::pair<std::string, EventValue>>;

/// A service that counts events. The local one makes a readable line of each: "evolve TimelineId=0 AgeId=1".
class EventClient {
public:
    using Write = std::function<void(const std::string& line)>;
    /// Without `write` the events are forgotten.
    explicit EventClient(Write write = {}) : write_(std::move(write)) {}

    void LogEvent(std::string_view name, const EventParameters& parameters = {});
    void SetUserProperty(std::string_view name, std::string_view value);

private:
    Write write_;
};

/// One that knows installations and users, and what they have consented to.
class AnalyticsClient final : public EventClient {
public:
    using EventClient::EventClient;

    void SetUserId(std::string_view id) { SetUserProperty("user_id", id); }
    void SetCollectionEnabled(bool isEnabled) { SetUserProperty("collection", isEnabled ? "on" : "off"); }
    /// For storing, using and personalising what has to do with ads.
    void SetAdConsent(bool isGranted) { SetUserProperty("ad_consent", isGranted ? "granted" : "denied"); }
    /// The address never leaves the device, nor is it written down.
    void MeasureConversionOnDevice(std::string_view) { LogEvent("on_device_conversion"); }
    Task<std::string> GetInstanceId(); ///< of this installation
};

/// One that also finds out where players come from.
class AttributionClient final : public EventClient {
public:
    using EventClient::EventClient;

    /// Told of each link that opened the game; a deferred one was followed before the game was installed.
    std::function<void(const std::string& link, bool isDeferred)> onLink;
};

/// One that takes events only after it was started.
class SocialClient final : public EventClient {
public:
    using EventClient::EventClient;

    void Initialise(const std::function<void()>& done)
    {
        isInitialised_ = isAvailable;
        done();
    }
    bool isInitialised() const { return isInitialised_; }

    bool isAvailable = true; ///< for tests

private:
    bool isInitialised_ = false;
};

} // namespace host
