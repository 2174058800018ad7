// The values of remote configuration that are in force.
#pragma once

struct RemoteConfigData;

class IRemoteConfigService {
public:
    virtual ~IRemoteConfigService() = default;
    virtual const RemoteConfigData& data() const = 0;
};
