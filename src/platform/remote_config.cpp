/*
 * Supplies the game's remotely set values, from three layers: built-in defaults, the cache of the
 * last fetch, and a fresh fetch. The service starts with the first two, so values are there before
 * the network answers. Later a coroutine fetches with retries, reads each key as its type, and
 * hands the result to the service, which caches it and raises the activated flags. Reading,
 * writing, logging and caching all walk the record through ForEachKey, so a key needs to be
 * described only in the record.
 */
#include "platform/remote_config.h"

#include "analytics/tracking_service.h"
#include "app/logging.h"
#include "app/strings.h"
#include "app/threads.h"
#include "app/version.h"
#include "host/data/json.h"
#include "host/data/preferences.h"
#include "host/outside/outside.h"
#include "savegame/records/savegame.h"

#include <charconv>

namespace {

constexpr char kCacheKey[] = "TW.RemoteConfig.Cache";
// Counts the retries after the first attempt: up to 16 fetches with 15 waits between them, so at
// least 300 seconds pass before giving up.
constexpr int kMaxRetryCount = 15;
constexpr int kSecondsBetweenRetries = 20;

/// Calls `visit(key, value)` for each value, in the order of the record.
template <class Visit>
struct KeyVisitor {
    Visit visit;
    // Returns itself, so that the record can chain one call after another.
    KeyVisitor& operator()(const std::string& key, auto& value)
    {
        visit(key, value);
        return *this;
    }
};
// Takes the record by a changeable reference because the visitor may write into it. Functions that
// only read, such as GetDebugString, therefore work on a copy.
template <class Visit>
void ForEachKey(RemoteConfigData& data, Visit visit)
{
    KeyVisitor<Visit> visitor{visit};
    data.Describe(visitor);
}

std::string ValueText(int32_t value) { return std::to_string(value); }
// Capitals don't matter on the way back, since ReadValue lowers them before comparing.
std::string ValueText(bool value) { return value ? "True" : "False"; }
std::string ValueText(const std::string& value) { return value; }

// False when the text doesn't convert; the value is then 0 or false.
bool ReadValue(std::string_view text, int32_t& value)
{
    std::string digits(Trim(text));
    // Commas are taken as thousands separators: "1,234" is read as 1234. The plus sign is skipped
    // below because from_chars doesn't accept one.
    std::erase(digits, ',');
    const char* const end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data() + digits.starts_with('+'), end, value);
    // The whole text must be used up. "12a" converts to 12 but stops at the letter, so it counts
    // as a failure and the 12 is wiped. Empty text and numbers beyond 32 bits fail as well.
    if (error == std::errc() && stop == end) return true;
    value = 0;
    return false;
}
bool ReadValue(std::string_view text, bool& value)
{
    const std::string word = ToLower(Trim(text));
    value = word == "true";
    return value || word == "false";
}
bool ReadValue(std::string_view text, std::string& value)
{
    value = text;
    return true;
}

std::string GetDebugString(RemoteConfigData data)
{
    std::string text;
    ForEachKey(data, [&](const std::string& key, const auto& value) { text += key + ": " + ValueText(value) + "\n"; });
    return text;
}

class RemoteConfigService final : public IRemoteConfigService {
public:
    // Begins with the defaults and lays the cached values over them. A cache that is no JSON
    // object is logged, and the defaults stay.
    RemoteConfigService(Contexts& contexts, const RemoteConfigData& defaults) : contexts_(contexts), data_(defaults)
    {
        try {
            LoadFromCache();
        } catch (const host::DataError&) {
            Logger::LogException(std::current_exception());
        }
    }

    // A simulated config hides the fetched one for as long as the service lives. A later fetch is
    // still stored and cached, but isn't seen here.
    const RemoteConfigData& data() const override { return simulated_ ? *simulated_ : data_; }

    void SetFetchedConfig(const RemoteConfigData& data) override
    {
        data_ = data;
        SerializeToCache();
        SendActivatedEvent();
    }
    // Kept apart from the fetched data and not cached, so a simulation is gone after a restart.
    void SimulateUpdate(const RemoteConfigData& data) override
    {
        simulated_ = data;
        SendActivatedEvent();
    }

private:
    void SendActivatedEvent()
    {
        // The flags are raised from the dispatcher's queue. The job holds the contexts and not the
        // service, so it doesn't depend on the service still being there.
        contexts_.app.mainThreadDispatcher()->Enqueue([&contexts = contexts_] {
            contexts.app.isRemoteConfigActivated(true);
            contexts.game.isRemoteConfigActivated(true);
        });
    }
    void LoadFromCache()
    {
        const std::string text = host::preferences().GetText(kCacheKey);
        if (text.empty()) return;
        const host::Json cache = host::ParseJson(text, kCacheKey);
        if (!cache.is_object()) throw host::DataError(std::string(kCacheKey) + " is no object");
        ForEachKey(data_, [&](const std::string& key, auto& value) {
            const auto stored = cache.find(key);
            // A key that the cache lacks keeps its default, for instance one that a newer version
            // has added.
            if (stored == cache.end() || stored->is_null()) return;
            // Values that aren't strings are turned into their JSON text first, so 5 and "5" are
            // read alike.
            ReadValue(stored->is_string() ? stored->get<std::string>() : stored->dump(), value);
        });
    }
    void SerializeToCache()
    {
        host::Json cache;
        ForEachKey(data_, [&](const std::string& key, const auto& value) { cache[key] = ValueText(value); });
        host::preferences().Set(kCacheKey, cache.dump(2));
        // Flushed at once, so the cache doesn't depend on a later save.
        host::preferences().Flush();
    }

    Contexts& contexts_;
    RemoteConfigData data_;
    std::optional<RemoteConfigData> simulated_;
};

void ActivateRemoteConfig(Contexts& contexts, const ModuleLogger& logger)
{
    host::RemoteConfig& remote = host::outside().remoteConfig;
    TrackingService& tracker = *contexts.service.trackingService();
    // Must come before the values are read, since it puts the fetched ones into use.
    remote.Activate();
    logger.Info("Remote data loaded and ready (last fetch time UTC: {0}).", remote.fetchTime().text());
    // Filled from a new record and not from the service's data, so no cached value is carried
    // over.
    RemoteConfigData fetched;
    ForEachKey(fetched, [&](const std::string& key, auto& value) {
        if (ReadValue(remote.GetText(key), value))
            tracker.TrackRemoteConfigKeyActivated(key);
        else
            logger.Error("Failed to parse {0} from Firebase Remote Config: {1}", key, remote.GetText(key));
    });
    contexts.service.remoteConfigService()->SetFetchedConfig(fetched);
    logger.Debug(GetDebugString(fetched));
    tracker.TrackRemoteConfigActivated();
}

void LogWhyNotFetched(const host::RemoteConfig& remote, const ModuleLogger& logger)
{
    if (remote.lastStatus() == host::RemoteConfig::FetchStatus::Pending)
        logger.Debug("Latest Fetch call still pending...");
    else if (remote.lastFailure() == host::RemoteConfig::FetchFailure::Throttled)
        logger.Debug("Fetch throttled until {0}", remote.throttledUntil.text());
    else if (remote.lastFailure() == host::RemoteConfig::FetchFailure::Error)
        logger.Debug("Fetch failed for unknown reason");
}

// The logger is taken by value because the coroutine goes on after its caller has returned. The
// contexts are only referred to and must outlive it.
host::Task<> FetchRemoteConfigAsync(Contexts& contexts, ModuleLogger logger)
{
    host::RemoteConfig& remote = host::outside().remoteConfig;
    for (int retry = 0;; ++retry) {
        logger.Info("Fetching remote config (retry {0})", retry);
        auto fetch = remote.Fetch();
        auto over = fetch.Then([](const auto&) {}); // the service's status decides, not the task's
        co_await over;
        constexpr const char* kStatusNames[] = {"Success", "Failure", "Pending"};
        logger.Info("FetchComplete - Retries: {0} - TaskStatus: {1} - LastFetchStatus: {2}", retry,
                    fetch.isDone() ? "RanToCompletion" : "Faulted", kStatusNames[size_t(remote.lastStatus())]);
        if (remote.lastStatus() == host::RemoteConfig::FetchStatus::Success)
            co_return ActivateRemoteConfig(contexts, logger);
        LogWhyNotFetched(remote, logger);
        // Tested before the wait, so the last failure ends the loop without another delay.
        if (retry == kMaxRetryCount) break;
        logger.Debug("Rescheduling remote config fetch in {0}s.", kSecondsBetweenRetries);
        co_await host::Delay(kSecondsBetweenRetries);
    }
    logger.Warning("Hit maximum retry count ({0}) for fetching the remote config. Stopping.", kMaxRetryCount);
}

} // namespace

std::map<std::string, std::string> AsDictionary(RemoteConfigData data)
{
    std::map<std::string, std::string> values;
    ForEachKey(data, [&](const std::string& key, const auto& value) { values[key] = ValueText(value); });
    return values;
}

void InitializeRemoteConfig(Contexts& contexts)
{
    const ModuleLogger logger = GetRemoteConfigLogger(contexts.service);
    logger.Debug("Initializing Firebase Remote Config");

    const InstallSavegame& install = *contexts.app.savegame()->Data.InstallSavegame;
    TrackingService& tracker = *contexts.service.trackingService();
    tracker.TrackFirstOpenTime(install.FirstOpenUtc);
    // A version text that can't be parsed is left out of the tracking.
    if (const auto version = Version::Parse(install.InstallVersion)) tracker.TrackInstallVersion(*version);

    // The asset's, not the cached ones: a value that the service no longer names would otherwise stay for ever, and the
    // defaults of a new version would never count.
    host::outside().remoteConfig.SetDefaults(AsDictionary(contexts.game.remoteConfigServiceConfig()->DefaultConfig));
    // Not waited for: the game goes on with the cached or default values until the fetch succeeds.
    FetchRemoteConfigAsync(contexts, logger);
}

void RemoteConfigServiceInitializeSystem::Initialize()
{
    // Must have run before a fetch succeeds, since ActivateRemoteConfig hands its result to this
    // service.
    contexts.service.SetRemoteConfigService(
        std::make_shared<RemoteConfigService>(contexts, game.remoteConfigServiceConfig()->DefaultConfig));
}
