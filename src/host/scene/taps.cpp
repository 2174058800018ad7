#include "host/scene/taps.h"

#include "host/clock.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"

namespace host {
namespace {

constexpr double kDoubleClick = 0.3; // seconds between its taps, at most
constexpr double kSeriesPause = 0.6; // seconds: after a shorter pause at one place, the player hasn't looked again
constexpr double kThumbsPause = 0.4; // seconds: the same at any place, since two thumbs take turns
constexpr float kSamePlace = 0.1f;   // of the screen's width

/// Nobody aims at such a button: a tap there just continues.
bool FillsScreen(const Object& button)
{
    const Canvas* canvas = CanvasOf(button);
    return canvas && button.size().y >= canvas->object().size().y;
}

} // namespace

void Taps::Add(Vec2 pixel)
{
    const double now = clock().unscaledTime();
    const double pause = now - std::exchange(time_, now);
    const bool hasStayed = Distance(pixel, std::exchange(place_, pixel)) < scene().screenSize().x * kSamePlace;
    if (pause >= kSeriesPause || !hasStayed) stayingSince_ = now;
    // A single finger has looked again after less time than two thumbs, which take turns.
    if (pause >= (hasStayed ? kDoubleClick : kThumbsPause)) seriesStart_ = stayingSince_;
    if (!hasStayed) pressed_.reset(); // a new aim: a player who missed may correct it at once
    // Taps are reported in the next frame, so the real pause may have been a frame shorter.
    isQuick_ = pause - clock().unscaledDelta() < kDoubleClick && pressed_ && now - pressed_->time < kSeriesPause;
}

void Taps::Press(const Object& button) { pressed_ = {button.path(), button.parent(), time_}; }

void Taps::Restart() { time_ -= kSeriesPause; }

bool Taps::IsMeantFor(const Object* button) const
{
    return button && pressed_ && button->path() == pressed_->path &&
           (button->parent() == pressed_->parent.get() || FillsScreen(*button));
}

} // namespace host
