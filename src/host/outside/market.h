// Where money comes from: a store and advertisements.
#pragma once

#include "host/scene/task.h"

#include <filesystem>

namespace host {

/// The local store gives everything away, and remembers what each player took.
class Store {
public:
    enum class Answer { Bought, Cancelled, Fails };

    explicit Store(std::filesystem::path file = {}) : file_(std::move(file)) {}

    Task<bool> Buy(int productId);    ///< false when the player changes his mind; fails when the store does
    Task<std::vector<int>> Restore(); ///< all that was ever bought, in that order

    Answer answer = Answer::Bought; ///< for tests

private:
    std::filesystem::path file_;
};

/// The local ones are nothing to see, but take their time.
class Ads {
public:
    enum class Kind { Banner, Interstitial, Rewarded };
    enum class Answer { Watched, Cancelled, Fails };

    bool isReady(Kind) const { return hasAds; }
    /// True when it was watched to its end; fails when it can't be shown.
    Task<bool> Show(Kind kind);

    // For tests
    bool hasAds = true;
    float seconds = 1;
    Answer answer = Answer::Watched;
};

} // namespace host
