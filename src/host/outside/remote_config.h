// Remote configuration: values that can be changed without a new build of the game.
#pragma once

#include "host/data/date_time.h"
#include "host/scene/task.h"

#include <filesystem>
#include <map>

namespace host {

class Connection;

/// The local ones stand in a file that a developer may edit: {"NewestGameVersion": "1.61.0"}.
class RemoteConfig {
public:
    enum class FetchStatus { Success, Failure, Pending };
    enum class FetchFailure { Invalid, Throttled, Error };
    using Values = std::map<std::string, std::string>; ///< numbers and flags are texts, too

    RemoteConfig(std::filesystem::path file, const Connection& connection)
        : file_(std::move(file)),
          connection_(connection)
    {}

    void SetDefaults(Values defaults) { defaults_ = std::move(defaults); }
    Task<> Fetch();
    FetchStatus lastStatus() const { return lastStatus_; }
    FetchFailure lastFailure() const { return lastFailure_; }
    DateTime fetchTime() const { return fetchTime_; }
    /// What was fetched counts from now on.
    void Activate() { active_ = fetched_; }

    const std::string& GetText(const std::string& key) const; ///< throws when nobody knows the key

    DateTime throttledUntil; ///< no fetch succeeds before this time; only tests set it

private:
    std::filesystem::path file_;
    const Connection& connection_;
    Values defaults_;
    Values fetched_;
    Values active_;
    FetchStatus lastStatus_ = FetchStatus::Pending;
    FetchFailure lastFailure_ = FetchFailure::Invalid;
    DateTime fetchTime_;
};

} // namespace host
