// Event countdown: the time until an event begins or ends, as the player reads it.
#pragma once

#include "host/widgets/text.h"
#include "ui/subscriptions.h"

/// "Ends in", "Season 3 ends in"
std::string GetEventTimePrefix(const GameEntity& event);
/// "2d 9h", in green; on a side button grey while the event is only announced.
std::string GetEventTimeString(const GameEntity& event, bool isBubble, int64_t seconds);

/// Keeps a label up to date: "Ends in: 2d 9h", and on a side button the time alone.
class EventCountdown final : IRemainingSecondsListener {
public:
    /// In place of the event that it followed; nullptr: none.
    void Follow(const GameEntity* event, host::Text& label, bool isBubble);
    void Stop() { subscriptions_.End(); }

private:
    void OnRemainingSeconds(GameEntity& timer, int64_t seconds) override;

    host::Text* label_ = nullptr;
    bool isBubble_ = false;
    Subscriptions subscriptions_;
};
