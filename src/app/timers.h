// Timers: a `Timer` on an entity of the game or the app is counted down each frame and removed when it ends.
#pragma once

#include "ecs/system.h"

class Contexts;

/// To wait once, add a `Timer` and react to its removal. To repeat, add `Endless` or `LoopCount` too; the period is the
/// first value unless there is a `Cooldown`. `LoopCount` isn't the number of runs: with 1 or 2 the timer runs twice in
/// all, with 3 or 4 three times, and so on. `PausedTimer` pauses it. Counting raises no event; start, change and end
/// do.
class TimerFeature final : public ecs::Feature {
public:
    explicit TimerFeature(Contexts& contexts);
};
