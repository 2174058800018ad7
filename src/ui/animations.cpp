#include "ui/animations.h"

#include "host/clock.h"
#include "host/data/record.h"
#include "host/device.h"
#include "host/scene/behaviour.h"
#include "host/widgets/text.h"

using host::Object;
using host::Sequence;

Sequence LoopingPulseWithDelaySequence(Object& object, float maxScale, float minScale, float loopDelay,
                                       float singlePulseDuration, int numberOfLoops)
{
    Sequence sequence(object);
    for (int beat = 0; beat < 3; ++beat) {
        sequence.Append(ScaleTo(object, maxScale, singlePulseDuration));
        sequence.Append(ScaleTo(object, minScale, singlePulseDuration));
    }
    sequence.Wait(loopDelay);
    sequence.Repeat(numberOfLoops);
    return sequence;
}

Sequence PopInSequence(Object& object, float startScale, float targetScale, float duration, host::Ease ease)
{
    object.SetScale(startScale); // now: it may be drawn before the movement begins
    Sequence sequence(object);
    sequence.Append(ScaleTo(object, targetScale, duration).With(ease));
    return sequence;
}

Sequence BounceAppearSequence(Object& object, float startScale, float targetScale, float duration)
{
    return PopInSequence(object, startScale, targetScale, duration, host::Ease::OutBack);
}

Sequence BounceDisappearSequence(Object& object, float startScale, float targetScale, float duration)
{
    return PopInSequence(object, startScale, targetScale, duration, host::Ease::InBack);
}

host::Tween ComeUp(Object& page)
{
    constexpr float kWay = 48, kSeconds = 0.12f;
    page.SetAnchoredPosition({0, -kWay});
    return SlideTo(page, {}, kSeconds);
}

namespace {

/// Moves its child "Target" up and down.
class Sway final : public host::Behaviour, public host::IFrame {
    void Describe(host::Fields& f) override { f("Amplitude", amplitude_)("Speed", speed_); }
    void OnStart() override { startY_ = target_->position().y; }
    void OnFrame(float) override
    {
        const float y = startY_ + amplitude_ * float(std::sin(host::clock().time() * speed_));
        target_->SetPosition({target_->position().x, y});
    }

    host::Child<Object> target_{*this, "Target"};
    float amplitude_ = 0.4f;
    float speed_ = 2;
    float startY_ = 0;
};

/// Opens the link that is touched in the text beside it.
class InkwellHyperLinkHelper final : public host::Behaviour, public host::IPointerClick {
    void OnPointerClick(const host::Pointer& pointer) override
    {
        if (const std::string_view link = text_->LinkAt(pointer.position); !link.empty())
            host::device().OpenUrl(std::string(link));
    }
    host::Child<host::Text> text_{*this, "."};
};

HOST_BEHAVIOUR(Sway);
HOST_BEHAVIOUR(InkwellHyperLinkHelper);

} // namespace
