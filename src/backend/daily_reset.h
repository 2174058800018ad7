// Daily reset: something new every day.
#pragma once

#include "ecs/system.h"

class Contexts;

/// An entity with `ResetDaily` gets a `NewDay` once on each day of the device's calendar, when server time agrees; the
/// feature that handles it clears it. Its `EndDate` is the next midnight.
class ResetDailyFeature final : public ecs::Feature {
public:
    explicit ResetDailyFeature(Contexts& contexts);
};

/// The reminder of tomorrow's tasks.
class PushNotesFeature final : public ecs::Feature {
public:
    explicit PushNotesFeature(Contexts& contexts);
};
