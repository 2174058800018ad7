/*
 * Turns touches into clicks, and repeats clicks while a touch is held. PrismButton handles the
 * touch and calls ShowPressed, where the kinds of button differ in their looks. ClickHelperView
 * works on the PrismButton of its own object and calls FakeClick at ever shorter intervals. Both
 * share one touch, so a fake click marks the real click that follows as one to ignore.
 */
#include "ui/button.h"

#include "app/logging.h"
#include "host/data/record.h"
#include "ui/view.h"

namespace {

constexpr float kPressSeconds = 0.1f;

/// Closes the popup that it stands on.
class CloseButtonUiView final : public UiPrismView {
    void Setup() override
    {
        closeButton_->AddClickListener([this] { entity().isOpen(false); });
    }
    host::Child<PrismButton> closeButton_{*this, "CloseButton"};
};

} // namespace

HOST_BEHAVIOUR(FlatButton);
HOST_BEHAVIOUR(TabButton);
HOST_BEHAVIOUR(InvisibleButton);
HOST_BEHAVIOUR(BeveledPrismButton);
HOST_BEHAVIOUR(SimplePrismButton);
HOST_BEHAVIOUR(SimpleTogglePrismButton);
HOST_BEHAVIOUR(CloseButtonUiView);
HOST_BEHAVIOUR(ClickHelperView);

void PrismButton::Describe(host::Fields& fields) { fields("Interactable", isInteractable_); }

PrismButton::ListenerId PrismButton::AddClickListener(Callback callback)
{
    // The counter only goes up, so an id isn't given twice, and the listeners are called in the
    // order in which they were added.
    return onClick_.emplace(ListenerId(++listenersAdded_), std::move(callback)).first->first;
}

void PrismButton::SetPressed(bool pressed)
{
    isPressed_ = pressed;
    ShowPressed(pressed);
}

void PrismButton::OnPointerDown(const host::Pointer&)
{
    ignorePointerClick_ = false; // the last touch may have slid off, and ended without a click
    if (!isInteractable_) return;
    AudioHelper::PlayButtonDown(sfx());
    SetPressed(true);
}

void PrismButton::OnPointerUp(const host::Pointer&)
{
    if (!isInteractable_) return;
    AudioHelper::PlayButtonUp(sfx());
    Release();
}

void PrismButton::OnPointerClick(const host::Pointer& pointer)
{
    // The mark swallows one click and is used up by it, even if the button can't be clicked at the
    // time.
    if (std::exchange(ignorePointerClick_, false)) return;
    // The condition is asked last, and only for a touch that would otherwise count. Without a
    // condition there is no such limit.
    if (!pointer.primary || !isInteractable_ || (condition_ && !condition_())) return;
    CallListeners();
}

void PrismButton::OnPointerExit(const host::Pointer&)
{
    // A touch that slides off takes back the pressed look, without the sound of a release.
    if (isPressed_) SetPressed(false);
}

void PrismButton::FakeClick(bool muted)
{
    // Set before the test below, so that the click at the end of a held touch is swallowed even if
    // the button was disabled meanwhile.
    ignorePointerClick_ = true;
    if (!isInteractable_) return;
    if (!muted) AudioHelper::PlayButtonDown(sfx());
    SetPressed(true);
    CallListeners();
}

// Plays the look and sounds of a press for 0.1 seconds, but calls no listener.
void PrismButton::Bounce()
{
    AudioHelper::PlayButtonDown(sfx());
    SetPressed(true);
    host::DelayedCall(object(), kPressSeconds, [this] {
        AudioHelper::PlayButtonUp(sfx());
        SetPressed(false);
    });
}

void PrismButton::CallListeners()
{
    Logger::Log("Button " + object().path());
    // A copy: a click may close the screen that the button stands on, or give it other listeners.
    for (const auto& [id, callback] : std::map(onClick_)) callback();
}

void FlatButton::Describe(host::Fields& fields)
{
    PrismButton::Describe(fields);
    fields("PlayAnimation", playAnimation_);
}

void FlatButton::OnWake() { backgroundImage_->color.a = 0; }

void FlatButton::ShowPressed(bool pressed)
{
    // Ends the running fade first; otherwise a quick press and release would leave two of them
    // moving the same alpha.
    fade_.Kill();
    if (playAnimation_) fade_ = host::FadeTo(*backgroundImage_, pressed ? 0.3f : 0, kPressSeconds);
}

void BeveledPrismButton::Describe(host::Fields& fields)
{
    PrismButton::Describe(fields);
    fields("ButtonSprite", buttonSprite_)("ButtonPressedSprite", buttonPressedSprite_)("PressOffset", pressOffset_);
}

void BeveledPrismButton::OnWake()
{
    // The place at rest, kept once. ShowPressed reckons from it each time, so repeated presses
    // don't add up: with an offset of 6 the content goes 6 down, and back to exactly here.
    if (content_) contentPosition_ = content_->anchoredPosition();
}

void BeveledPrismButton::ShowPressed(bool pressed)
{
    image_->sprite = pressed ? buttonPressedSprite_ : buttonSprite_;
    if (content_) content_->SetAnchoredPosition(contentPosition_ - host::Vec2{0, pressed ? pressOffset_ : 0});
}

void SimplePrismButton::ShowPressed(bool pressed)
{
    scale_.Kill();
    scale_ = host::ScaleTo(object(), pressed ? 0.9f : 1, kPressSeconds);
}

void SimpleTogglePrismButton::Describe(host::Fields& fields)
{
    PrismButton::Describe(fields);
    fields("Sprites", sprites_);
}

void SimpleTogglePrismButton::SetActive(bool active)
{
    isActive_ = active;
    // The first sprite is for active, the second for inactive, so the template must provide both.
    buttonBackground_->sprite = sprites_.at(active ? 0 : 1);
}

void SimpleTogglePrismButton::Release()
{
    // The state flips when the touch is lifted, not in the click listeners. OnPointerUp doesn't
    // get here while the button isn't interactable.
    SetActive(!isActive_);
    PrismButton::Release();
}

void ClickHelperView::Describe(host::Fields& fields)
{
    fields("Muted", muted_)("StartInterval", startInterval_)("MinInterval", minInterval_)("Delay", delay_);
}

// Each press starts afresh with the longest interval. A touch that isn't primary leaves
// isPointerDown_ false and so repeats nothing.
void ClickHelperView::OnPointerDown(const host::Pointer& pointer)
{
    timeSinceFirstClick_ = 0;
    timeSincePreviousFakeClick_ = 0;
    isPointerDown_ = pointer.primary;
    isNewPress_ = true;
    interval_ = startInterval_;
}

void ClickHelperView::OnPointerUp(const host::Pointer&)
{
    object().get<PrismButton>()->CancelFakeClick();
    isPointerDown_ = false;
}

bool ClickHelperView::shouldStop() const
{
    bool stop = false;
    for (const auto& condition : stopConditions_) stop = condition();
    return stop;
}

void ClickHelperView::OnFrame(float seconds)
{
    if (!isPointerDown_) return;
    if (std::exchange(isNewPress_, false)) return; // the time of this frame passed before the press
    // Counts from the press as well, so with a delay of 0.5 and an interval of 0.2 the first
    // repetition comes as soon as the delay is over.
    timeSincePreviousFakeClick_ += seconds;
    timeSinceFirstClick_ += seconds;
    if (timeSinceFirstClick_ < delay_) return;

    PrismButton& button = *object().get<PrismButton>();
    // Once stopped, later frames end at the first test above. With a delay of 0.5 and an interval
    // of 0.2, a stop at 0.6 seconds lets this frame go on and perhaps click; at 0.8 it returns.
    if (shouldStop()) {
        button.CancelFakeClick();
        isPointerDown_ = false;
        if (timeSinceFirstClick_ > delay_ + interval_) return; // the first repetition still comes
    }
    if (timeSincePreviousFakeClick_ > interval_) {
        // Set to zero rather than reduced by the interval: a long frame gives one click, not
        // several to catch up.
        timeSincePreviousFakeClick_ = 0;
        button.FakeClick(muted_);
        if (OnFakeClick) OnFakeClick();
    }
    // Shrinks evenly over the first 3 seconds since the press and then stays at the minimum. From
    // 0.4 to 0.1, it is 0.25 after 1.5 seconds.
    interval_ = host::Lerp(startInterval_, minInterval_, std::min(1.f, timeSinceFirstClick_ / 3));
}
