// Outside: services of other companies, each with a small local stand-in behind the interface that the game relies on.
#pragma once

#include "host/outside/accounts.h"
#include "host/outside/ads.h"
#include "host/outside/connection.h"
#include "host/outside/consent.h"
#include "host/outside/documents.h"
#include "host/outside/haptics.h"
#include "host/outside/notices.h"
#include "host/outside/outbox.h"
#include "host/outside/profiles.h"
#include "host/outside/remote_config.h"
#include "host/outside/store.h"
#include "host/outside/telemetry.h"
#include "host/outside/watchdog.h"
#include "host/service.h"

#include <fstream>

namespace host {

class Outside : public Service<Outside> {
public:
    /// `cloud` is a folder that several devices may share; empty: a folder beside the other data. Events are written
    /// down in debug builds.
    Outside(const std::filesystem::path& data, bool debugBuild, std::filesystem::path cloud = {});

    /// Starts the company's own services. The game uses nothing of them.
    Task<> Initialise(std::string environment);
    /// What the cloud provider's services lack on this device, if anything.
    Task<std::optional<std::string>> CheckDependencies();

    const std::filesystem::path& cloudFolder() const { return cloud_; }

    // For tests
    TimeSpan deviceClockError; ///< how far the device's clock is ahead of the servers'
    std::optional<std::string> missingDependency;

private:
    EventClient::Write Writer(std::string name);
    std::filesystem::path cloud_;
    std::ofstream events_;

public: // after the members above, which they need from the start
    Connection connection;
    CrashReporter crashReporter;
    Watchdog watchdog;
    AnalyticsClient analytics;
    AttributionClient attribution;
    SocialClient social;
    EventClient gameplay;
    ConsentPlatform consent;
    RemoteConfig remoteConfig;
    Outbox outbox;
    Profiles profiles;
    Accounts accounts;
    Documents documents;
    Store store;
    Ads ads;
    Notifications notifications;
    Messaging messaging;
    Haptics haptics;
};

inline Outside& outside() { return Outside::current(); }

} // namespace host
