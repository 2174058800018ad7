// Cloud provider: the service for crash reports, analytics and cloud saves.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Starts it. Code that needs it waits for the app's flag `CloudProviderInit`.
class CloudProviderFeature final : public ecs::Feature {
public:
    explicit CloudProviderFeature(Contexts& contexts);
};
