// Date timers: waits that end at a moment of the calendar, also while the game is away, and timers that players watch.
#pragma once

#include "app/text_key.h"
#include "ecs/contexts.h"
#include "ecs/subscriptions.h"
#include "ecs/system.h"
#include "host/scene/behaviour.h"
#include "host/widgets/text.h"

/// An `EndDate` gives its entity a `Timer`. When server time arrives, the timer is set right again. To move the end,
/// replace the date; to hear of it, react to the removal of the timer, which may come a moment before the date. Dates
/// are UTC unless the entity has `LocalTime`.
class DateTimerFeature final : public ecs::Feature {
public:
    explicit DateTimerFeature(Contexts& contexts);
};

/// Until the `EndDate` of the entity, negative after it.
host::TimeSpan TimeLeft(const GameEntity& entity);

/// Keeps the whole seconds of a timer in `RemainingSeconds`, for entities with `ShowRemainingSeconds`.
class RemainingSecondsFeature final : public ecs::Feature {
public:
    explicit RemainingSecondsFeature(Contexts& contexts);
};

/// Moves the entity's end with its timer: time while the game is away doesn't count.
void AddIgnorePause(GameEntity& entity, std::initializer_list<AppPauseType> types);

/// The time that an entity has left: "Ends in 2d 5h". Hidden when nothing runs.
class RemainingSecondsView final : public host::Behaviour {
public:
    void Init(GameEntity& timer);
    void UpdateUi();

    void Describe(host::Fields& fields) override;

private:
    int32_t digits_ = 4;
    TextKey text_{"", "{0}"};
    host::Color textColor_{0, 0, 0};
    host::Color timeColor_{0, 0, 0};
    host::Child<host::Text> timerText_{*this, "TimerText"};
    GameEntityRef timer_;
    Subscriptions subscriptions_;
};
