// Event countdown: the time until an event begins or ends, as the player reads it.
#pragma once

#include "ecs/subscriptions.h"
#include "host/widgets/text.h"

/// The lighter green of the times on panels.
inline constexpr host::Color kPanelTimeColor = host::Color::Hex(0x6CFF4F);

/// Keeps a label up to date: "Ends in: 2d 9h", and on a side button the time alone.
class EventCountdown final : IRemainingSecondsListener {
public:
    /// In place of the event that it followed; nullptr: none.
    void Follow(const GameEntity* event, host::Text& label, bool isBubble);

    std::optional<host::Color> customColor; ///< of the time; else green, and grey for a button's announcement

private:
    void OnRemainingSeconds(GameEntity& timer, int64_t seconds) override;

    host::Text* label_ = nullptr;
    bool isBubble_ = false;
    Subscriptions subscriptions_;
};
