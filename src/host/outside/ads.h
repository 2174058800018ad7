// Ads: videos and other advertisements.
#pragma once

#include "host/scene/task.h"

namespace host {

class Connection;

/// The local ones show nothing, but take as long as real ones.
class Ads {
public:
    explicit Ads(const Connection& connection) : connection_(connection) {}

    enum class Kind { Interstitial, Rewarded };
    enum class Answer { Watched, Cancelled, Fails };

    /// What the game tells the service about its player.
    struct Audience {
        std::string userId;
        bool hasConsent = false;
        bool doNotSell = true;
        bool mayTrackAdvertiser = false;
        bool mayAskPartner = false;
        double dollarsIn7Days = 0;
        double dollarsIn30Days = 0;
    } audience;

    /// What the ad will earn, in US dollars; fails when there is none.
    Task<double> Load(Kind kind);
    /// True when it was watched to its end; fails when it can't be shown.
    Task<bool> Show(Kind kind);

    /// Shows something in place of the ad for so many seconds; false when the player skips it. Without this, time
    /// passes.
    std::function<Task<bool>(Kind, float seconds)> play;

    // For tests
    bool hasAds = true;
    float seconds = 3;
    double revenue = 0.01;
    Answer answer = Answer::Watched; ///< Watched: unless the player skips it

private:
    const Connection& connection_;
};

} // namespace host
