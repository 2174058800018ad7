// Animations: movements that many views share.
#pragma once

#include "host/scene/tween.h"

/// Three quick beats, a pause, and again; -1 loops: for ever. For something that waits to be collected.
host::Sequence LoopingPulseWithDelaySequence(host::Object& object, float maxScale, float minScale, float loopDelay,
                                             float singlePulseDuration, int numberOfLoops);

/// From `startScale`, which the object has at once.
host::Sequence PopInSequence(host::Object& object, float startScale, float targetScale, float duration,
                             host::Ease ease);
host::Sequence BounceAppearSequence(host::Object& object, float startScale, float targetScale, float duration);
host::Sequence BounceDisappearSequence(host::Object& object, float startScale, float targetScale, float duration);

/// A page that fills its parent and takes another one's place comes up the last bit of its way.
host::Tween ComeUp(host::Object& page);
