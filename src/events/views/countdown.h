// Event countdown: the time until an event begins or ends, as the player reads it.
#pragma once

#include "ecs/subscriptions.h"
#include "host/widgets/text.h"

/// The lighter green of the times on panels.
inline constexpr host::Color kPanelTimeColor = host::Color::Hex(0x6CFF4F);

enum class CountdownText {
    Sentence, ///< "Ends in: 2d 9h"
    TimeOnly  ///< "2d 9h", in grey while the event is only announced
};

/// Keeps a label up to date.
class EventCountdown final {
public:
    /// In place of the event that it followed; nullptr: none.
    void Follow(const GameEntity* event, host::Text& label, CountdownText text);

    std::optional<host::Color> customColor; ///< of the time, in place of green and grey

private:
    void Show(const GameEntity& timer, int64_t seconds);

    host::Text* label_ = nullptr;
    CountdownText text_ = CountdownText::Sentence;
    Subscriptions subscriptions_;
};
