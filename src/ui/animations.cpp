/*
 * Builds short scale and slide movements and returns them to the caller, which decides how long to
 * hold them. Both bounces are PopInSequence with a different ease.
 */
#include "ui/animations.h"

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
    // The pause is part of what is repeated. Pulses of 0.2 seconds and a delay of 1 make a loop of
    // 6 × 0.2 + 1 = 2.2 seconds.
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

// InBack first swings a little the other way, then runs to the target; OutBack above overshoots at
// the end instead.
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
