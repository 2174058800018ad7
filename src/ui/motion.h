// Motion: the one movement that something makes at a time.
#pragma once

#include "host/scene/tween.h"

/// The next tween that it is given, and its own end, kill the one that it held:
///     turning_ = host::TurnTo(*face_, 360, 2).Repeat(host::kEndless);
class Motion : public host::Tween {
public:
    Motion() = default;
    Motion(const Motion&) = delete;
    ~Motion() { Kill(); }

    Motion& operator=(const Motion&) = delete;
    Motion& operator=(const host::Tween& next)
    {
        Kill();
        Tween::operator=(next);
        return *this;
    }
};
