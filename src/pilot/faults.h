// Faults: errors and exceptions in the log. Players never hear of them, so the pilot, the tests and the monkey must.
#pragma once

#include "host/log.h"

#include <mutex>
#include <string>
#include <vector>

/// Collects them while it lives, but for those that ordinary play brings.
class Faults final : public host::LogWatcher {
public:
    /// From now on a line with this text is none.
    void Allow(std::string text);
    /// Whether a line with such a text has come.
    bool wasSeen(std::string_view allowed);
    /// Those since the last call, one a line; empty when all is well.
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
