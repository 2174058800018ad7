// Motion: the one movement that something makes at a time.
#pragma once

#include "host/scene/tween.h"

/// It kills its tween when it is given another one, and when it ends itself:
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
