/*
 * Loads configuration values from a JSON file and answers lookups by key. Fetch fills a set of its
 * own, which GetText sees only after Activate; a key that isn't active falls back on the defaults,
 * so those have to be set first.
 */
#include "host/outside/remote_config.h"

#include "host/clock.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/log.h"
#include "host/outside/connection.h"

namespace host {

Task<> RemoteConfig::Fetch()
{
    lastStatus_ = FetchStatus::Pending;
    auto reached = connection_.Reach();
    const bool isReached = co_await reached;
    // Failure holds until the last line, so that each throw on the way leaves it behind.
    lastStatus_ = FetchStatus::Failure;
    lastFailure_ = clock().utcNow() < throttledUntil ? FetchFailure::Throttled : FetchFailure::Error;
    if (lastFailure_ == FetchFailure::Throttled) throw std::runtime_error("Too many fetches");
    if (!isReached || !connection_.bringsAnswers()) throw std::runtime_error("The service can't be reached");
    Values values;
    try {
        if (const std::optional<std::string> content = ReadFile(file_)) {
            const Json document = ParseJson(*content, file_.string());
            for (const auto& [key, value] : document.items()) {
                if (!defaults_.contains(key)) log().Warning(file_.string() + ": the game asks for no " + key);
                // A text loses its quotes, all else keeps its JSON form: true becomes "true".
                values[key] = value.is_string() ? value.get<std::string>() : value.dump();
            }
        }
    } catch (const std::exception& error) {
        log().Warning(error.what()); // the game learns only that the fetch has failed
        throw;
    }
    // Replaced only once the whole file is read: a damaged one leaves the former values.
    fetched_ = std::move(values);
    fetchTime_ = clock().utcNow();
    lastStatus_ = FetchStatus::Success;
}

const std::string& RemoteConfig::GetText(const std::string& key) const
{
    const auto found = active_.find(key);
    return found != active_.end() ? found->second : defaults_.at(key);
}

} // namespace host
