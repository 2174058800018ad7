// Remote configuration: values that change in the games of all players at once. There always are some: the asset's,
// then those that the last run fetched, then fresh ones. `RemoteConfigActivated` tells of a change for one frame.
#pragma once

#include "ecs/bases.h"
#include "platform/remote_config_data.h"

#include <map>
#include <variant>

/// contexts.service.remoteConfigService()
class IRemoteConfigService {
public:
    virtual ~IRemoteConfigService() = default;
    virtual const RemoteConfigData& data() const = 0; ///< in force
    /// From now on, and at the next start.
    virtual void SetFetchedConfig(const RemoteConfigData& data) = 0;
};

using RemoteConfigValue = std::variant<int32_t, std::string, bool>;
std::map<std::string, RemoteConfigValue> AsDictionary(const RemoteConfigData& data);

/// Fetches, and tries again for five minutes. For when the cloud provider has started.
void InitializeRemoteConfig(Contexts& contexts);

struct RemoteConfigServiceInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
