#include "host/widgets/scroll_view.h"

#include "host/clock.h"
#include "host/data/record.h"

#include <cmath>

namespace host {
namespace {

constexpr float kSlowing = 2;      // momentum that is lost in a second, as an exponent of e
constexpr float kReturning = 14;   // the same for the way back from beyond an end
constexpr float kSoftness = 0.55f; // how much a pull beyond an end moves, at first
constexpr float kSlowest = 15;     // units in a second below which it stands
constexpr float kStopsTap = 150;   // a touch stops what is faster, and presses nothing
constexpr float kTremble = 24;     // units that a resting finger may move as it is lifted
constexpr float kWheelStep = 150;  // units
constexpr float kWheelSpeed = 16;  // part of the wheel's way that is made in a second, as an exponent

/// The further the content is beyond its end, the less it moves; never further than the window's width.
float Soften(float scrolled, float range, float window)
{
    const float inside = std::clamp(scrolled, 0.f, range);
    const float beyond = scrolled - inside;
    return inside + beyond * kSoftness * window / (window + kSoftness * std::abs(beyond));
}

} // namespace

HOST_BEHAVIOUR(Clip);
HOST_BEHAVIOUR(ScrollView);

void ScrollView::Describe(Fields& fields) { fields("Horizontal", horizontal)("Vertical", vertical); }

/// How far the content can be scrolled to the right and down.
Vec2 ScrollView::range() const
{
    const Vec2 room = content_->size() * content_->scale() - object().size();
    return {std::max(room.x, 0.f), std::max(room.y, 0.f)};
}

/// From the upper left corner, to the right and down.
Vec2 ScrollView::scrolled() const
{
    const Rect window = object().rect(), rect = content_->rect();
    const Vec2 corner = content_->position() + Vec2{rect.x, rect.top()} * content_->scale();
    return {window.x - corner.x, corner.y - window.top()};
}

void ScrollView::ScrollTo(Vec2 scrolled)
{
    const Vec2 way = scrolled - this->scrolled();
    content_->SetPosition(content_->position() + Vec2{horizontal ? -way.x : 0, vertical ? way.y : 0});
}

Vec2 ScrollView::normalizedPosition() const
{
    const Vec2 range = this->range(), at = scrolled();
    return {range.x > 0 ? at.x / range.x : 0, range.y > 0 ? 1 - at.y / range.y : 1};
}

void ScrollView::SetNormalizedPosition(Vec2 position)
{
    Stop();
    ScrollTo(range() * Vec2{position.x, 1 - position.y});
}

void ScrollView::Roll(Vec2 from, Vec2 to, float seconds)
{
    rolling_.Kill();
    if (dragging_) return;
    const auto show = [=, this](float part) { SetNormalizedPosition(from + (to - from) * part); };
    rolling_ = Change(object(), 0, 1, seconds, show).IgnoreTimeScale();
}

void ScrollView::Stop()
{
    dragging_ = isReleased_ = false;
    velocity_ = wheel_ = {};
}

bool ScrollView::OnTouch()
{
    const bool wasFast = GetLength(velocity_) > kStopsTap;
    Stop();
    return wasFast;
}

bool ScrollView::WantsDrag(Vec2 direction) const
{
    const bool sideways = std::abs(direction.x) > std::abs(direction.y);
    return sideways ? horizontal && range().x > 0 : vertical && range().y > 0;
}

void ScrollView::OnDragBegin(const Pointer& pointer)
{
    rolling_.Kill();
    dragging_ = true;
    last_ = scrolled();
    grip_ = Vec2{pointer.position.x, -pointer.position.y} + last_;
}

void ScrollView::OnDrag(const Pointer& pointer)
{
    if (!dragging_) return;
    const Vec2 pulled = grip_ - Vec2{pointer.position.x, -pointer.position.y};
    const Vec2 range = this->range(), window = object().size();
    ScrollTo({Soften(pulled.x, range.x, window.x), Soften(pulled.y, range.y, window.y)});
}

void ScrollView::OnDragEnd(const Pointer&) { isReleased_ = std::exchange(dragging_, false); }

void ScrollView::OnWheel(Vec2 steps)
{
    rolling_.Kill();
    if (!vertical) steps = {steps.x - steps.y, 0}; // few wheels turn sideways
    wheel_ += Vec2{steps.x, -steps.y} * kWheelStep;
}

void ScrollView::OnFrame(float)
{
    float seconds = clock().unscaledDelta();
    if (seconds <= 0) return;
    const Vec2 now = scrolled(), range = this->range();
    if (dragging_ || isReleased_) {
        // A finger that rests before it lets go gives no momentum. In its last frame it was faster than it seems: it
        // has moved only for a part of the time, and momentum has the rest.
        const Vec2 way = now - std::exchange(last_, now), speed = way / seconds;
        if (dragging_ || GetLength(way) > std::max(kTremble, GetLength(velocity_) * seconds))
            velocity_ = Lerp(velocity_, speed, std::min(seconds * 20, 1.f));
        if (!std::exchange(isReleased_, false)) return;
        if (velocity_ != Vec2()) seconds -= std::min(seconds, GetLength(way) / GetLength(velocity_));
    }
    const auto move = [&](float at, float& velocity, float& wheel, float range) {
        const float end = std::clamp(at, 0.f, range);
        if (at != end) {
            velocity *= std::exp(-seconds * kReturning);
            at = Lerp(at, end, 1 - std::exp(-seconds * kReturning)) + velocity * seconds;
            return std::abs(at - end) < 0.5f && std::abs(velocity) < kSlowest ? end : at;
        }
        const float rolled = wheel * (1 - std::exp(-seconds * kWheelSpeed));
        wheel = std::abs(wheel) < 0.5f ? 0 : wheel - rolled;
        at += velocity * seconds;
        velocity = std::abs(velocity) < kSlowest ? 0 : velocity * std::exp(-seconds * kSlowing);
        // Only momentum leads beyond an end.
        return rolled == 0 ? at : std::clamp(at + rolled, 0.f, range);
    };
    const Vec2 next{move(now.x, velocity_.x, wheel_.x, range.x), move(now.y, velocity_.y, wheel_.y, range.y)};
    if (next != now) ScrollTo(next);
}

} // namespace host
