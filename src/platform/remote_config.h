// Remote configuration: values that change in the games of all players at once. At first they are those of the asset,
// then those that the last run fetched, then fresh ones. `RemoteConfigActivated` is set for one frame after a change.
#pragma once

#include "ecs/bases.h"
#include "platform/remote_config_data.h"

#include <map>

/// contexts.service.remoteConfigService()
class IRemoteConfigService {
public:
    virtual ~IRemoteConfigService() = default;
    virtual const RemoteConfigData& data() const = 0; ///< the present values
    /// For this run and the next start.
    virtual void SetFetchedConfig(const RemoteConfigData& data) = 0;
    /// For the developer options: wins over all others until the game ends.
    virtual void SimulateUpdate(const RemoteConfigData& data) = 0;
};

/// All values as texts, which is how the cache and the service keep them.
std::map<std::string, std::string> AsDictionary(RemoteConfigData data);

/// To be called when the cloud provider has started. Fetches the values, and tries again for five minutes.
void InitializeRemoteConfig(Contexts& contexts);

struct RemoteConfigServiceInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
