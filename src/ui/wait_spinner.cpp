// Wait spinner: a ring that fills and empties for as long as an answer is awaited.

#include "host/clock.h"
#include "host/data/record.h"
#include "host/widgets/image.h"

#include <cmath>

namespace {

class WaitSpinnerBehavior final : public host::Behaviour, public host::IFrame {
    void Describe(host::Fields& fields) override { fields("Speed", speed_); }
    void OnEnable() override { phase_ = 0; }
    void OnFrame(float) override
    {
        phase_ = std::fmod(phase_ + speed_ * host::clock().unscaledDelta(), 2.f);
        const bool isFilling = phase_ <= 1;
        spinner_->fillAmount = isFilling ? phase_ : 2 - phase_;
        spinner_->fillFrom = isFilling ? host::Image::FillFrom::Clockwise : host::Image::FillFrom::CounterClockwise;
    }

    host::Child<host::Image> spinner_{*this, "Fill"};
    float speed_ = 1.5f; // fillings in a second
    float phase_ = 0;    // it fills up to 1, and empties up to 2
};

HOST_BEHAVIOUR(WaitSpinnerBehavior);

} // namespace
