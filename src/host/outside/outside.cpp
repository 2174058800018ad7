/*
 * Builds the services and ties them together. Members are made in the header's order, so cloud_,
 * events_ and connection exist before the services that take them. Some services keep references
 * into this object, which must therefore stay where it is.
 */
#include "host/outside/outside.h"

#include "host/log.h"

#include <ctime>

namespace host {

Outside::Outside(const std::filesystem::path& data, bool debugBuild, std::filesystem::path cloud)
    : cloud_(cloud.empty() ? data / "cloud" : std::move(cloud)),
      crashReporter(data / "crash_reports.txt"),
      analytics(Writer("analytics")),
      attribution(Writer("attribution")),
      social(Writer("social")),
      gameplay(Writer("gameplay")),
      remoteConfig(cloud_ / "remote_config.json", connection),
      outbox(data / "outbox"),
      accounts(cloud_ / "accounts", outbox, connection),
      documents(cloud_, accounts, connection),
      store(cloud_ / "purchases.json", connection),
      ads(connection)
{
    // Documents needs the accounts to be built, so the way back is a callback set afterwards.
    accounts.onDeleted = [this](const std::string& userId) { documents.Forget(userId); };
    if (debugBuild) events_.open(data / "events.txt");
}

EventClient::Write Outside::Writer(std::string name)
{
    return [this, name = std::move(name)](const std::string& line) {
        // The file opens after the members are built, and only in debug builds; without it lines
        // are dropped.
        if (!events_.is_open()) return;
        events_ << DateTime::UnixSeconds(std::time(nullptr)).toLocal().GetText("HH:mm:ss ") << name << ' ' << line
                << std::endl;
    };
}

Task<> Outside::Initialise(std::string environment)
{
    co_await NextFrame();
    log().Info("Online services are ready: " + environment);
}

Task<std::optional<std::string>> Outside::CheckDependencies()
{
    co_await NextFrame();
    co_return missingDependency;
}

} // namespace host
