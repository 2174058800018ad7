// What time it really is.
#pragma once

#include "host/data/date_time.h"
#include "host/scene/task.h"

#include <string>

namespace host {

/// The local one looks at the device's clock.
class TimeServer {
public:
    /// As "2026-03-01T12:00:00Z"; fails when it can't be reached.
    Task<std::string> Ask();

    // For tests
    bool isReachable = true;
    TimeSpan behindDevice;
};

} // namespace host
