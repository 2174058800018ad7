// Animations: movements that many views share.
#pragma once

#include "host/scene/tween.h"

/// Three quick beats, a pause, and again; -1 loops: for ever. For something that waits to be collected.
host::Sequence LoopingPulseWithDelaySequence(host::Object& object, float maxScale, float minScale, float loopDelay,
                                             float singlePulseDuration, int numberOfLoops);

/// The object gets `startScale` at once.
host::Sequence PopInSequence(host::Object& object, float startScale, float targetScale, float duration,
                             host::Ease ease);
host::Sequence BounceAppearSequence(host::Object& object, float startScale, float targetScale, float duration);
host::Sequence BounceDisappearSequence(host::Object& object, float startScale, float targetScale, float duration);

/// For a page that takes another one's place: it rises the last bit of its way.
host::Tween ComeUp(host::Object& page);
