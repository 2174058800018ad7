#include "ui/settling.h"

#include "host/clock.h"
#include "host/scene/input.h"
#include "host/scene/object.h"

void Settling::Watch(const host::Object& button)
{
    constexpr float kStill = 24; // units that it may move meanwhile, as when something pops
    const host::Vec2 place = button.worldRect().center();
    const bool isStill = place_ && Distance(place, *place_) < kStill;
    if (!isStill) place_ = place;
    if (!isStill || !host::input().IsInSight(button)) return since_.reset();
    if (!since_) since_ = host::clock().unscaledTime();
}

void Settling::Restart()
{
    place_.reset();
    since_.reset();
}

bool Settling::isDone() const
{
    constexpr double kSeconds = 0.35;
    // A player who taps without a pause has seen what was there at the first tap, not what came since.
    return since_ && host::clock().unscaledTime() - *since_ >= kSeconds && host::input().tappingSince() >= *since_;
}
