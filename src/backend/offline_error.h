// Offline error: the backend can't be reached. The flag `OfflineError` lasts from a failed request for server time
// until the next one that succeeds.
#pragma once

#include "ecs/system.h"

class Contexts;

class OfflineErrorFeature final : public ecs::Feature {
public:
    explicit OfflineErrorFeature(Contexts& contexts);
};
