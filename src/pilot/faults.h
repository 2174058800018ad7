// Faults: errors and exceptions in the log. Players never hear of them, so the pilot, the tests and the monkey must.
#pragma once

#include "host/log.h"

#include <mutex>
#include <string>
#include <vector>

/// Collects them while it lives, except those that occur in ordinary play.
class Faults final : public host::LogWatcher {
public:
    /// From now on a line with this text doesn't count as a fault.
    void Allow(std::string text);
    /// Whether a line with such a text has come.
    bool WasSeen(std::string_view allowed);
    /// The faults since the last call, one a line; empty when there are none.
    std::string Take();

private:
    void OnFault(std::string_view text) override;

    struct Allowed {
        std::string text;
        bool wasSeen = false;
    };
    std::mutex mutex_;
    std::vector<Allowed> allowed_;
    std::vector<std::string> found_;
};
