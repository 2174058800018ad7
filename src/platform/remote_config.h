// Remote configuration: values that change in the games of all players at once. There always are some: the asset's,
// then those that the last run fetched, then fresh ones. `RemoteConfigActivated` tells of a change for one frame.
#pragma once

#include "ecs/bases.h"
#include "platform/remote_config_data.h"

#include <map>

/// contexts.service.remoteConfigService()
class IRemoteConfigService {
public:
    virtual ~IRemoteConfigService() = default;
    virtual const RemoteConfigData& data() const = 0; ///< in force
    /// From now on, and at the next start.
    virtual void SetFetchedConfig(const RemoteConfigData& data) = 0;
    /// For the developer options: wins over all others until the game ends.
    virtual void SimulateUpdate(const RemoteConfigData& data) = 0;
};

/// All values as texts, which is how the cache and the service keep them.
std::map<std::string, std::string> AsDictionary(RemoteConfigData data);

/// Fetches, and tries again for five minutes. For when the cloud provider has started.
void InitializeRemoteConfig(Contexts& contexts);

struct RemoteConfigServiceInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
