// DelayedButton: a button that can't be pressed in its first seconds, so that its question is read.

#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/default_colors.h"

namespace {

class DelayedButton final : public host::Behaviour, public host::IFrame {
    void Describe(host::Fields& fields) override { fields("Delay", delay_)("DisableOnce", disableOnce_); }
    // Must be read before Show first greys the image, or the grey would be taken for the normal
    // colour.
    void OnWake() override { normalColor_ = buttonImage_->color; }
    void OnEnable() override
    {
        // The exchange stands first so that it always runs and notes the showing. The first
        // showing starts the countdown in any case, later ones only without "DisableOnce".
        if (!std::exchange(wasShown_, true) || !disableOnce_) Show(delay_);
    }
    void OnFrame(float seconds) override
    {
        // The last step passes zero or less, which makes Show unlock the button; after that, this
        // does nothing until the next countdown.
        if (secondsLeft_ > 0) Show(secondsLeft_ - seconds);
    }
    void Show(float secondsLeft)
    {
        secondsLeft_ = secondsLeft;
        const bool waits = secondsLeft > 0;
        button_->SetInteractable(!waits);
        buttonImage_->color = waits ? ToGrayScale(normalColor_) : normalColor_;
        timer_->SetActive(waits);
        // Leaving here also keeps a delay of 0 from being divided by below.
        if (!waits) return;
        timerText_->SetText(std::to_string(std::lround(secondsLeft)));
        // With a delay of 4 and 3 seconds left, the ring is filled to 0.75.
        timerImage_->fillAmount = secondsLeft / delay_;
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Graphic> buttonImage_{*this, "Face"};
    host::Child<host::Object> timer_{*this, "Timer"};
    host::Child<host::Image> timerImage_{*this, "TimerImage"};
    host::Child<host::Text> timerText_{*this, "TimerText"};
    host::Color normalColor_;
    float delay_ = 0;
    float secondsLeft_ = 0;
    bool disableOnce_ = false;
    bool wasShown_ = false;
};

HOST_BEHAVIOUR(DelayedButton);

} // namespace
