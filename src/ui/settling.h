// Settling: keeps a player from tapping a button that has only just come under the finger.
#pragma once

#include "host/math.h"

#include <optional>

namespace host {
class Object;
}

/// Tells whether a button has been uncovered and still for so long that a player who taps it has seen it.
class Settling {
public:
    /// To be called in each frame in which the button is there.
    void Watch(const host::Object& button);
    /// To be called when the button was hidden.
    void Restart();
    bool isDone() const;

private:
    std::optional<host::Vec2> place_;
    std::optional<double> since_; // when it became uncovered and still
};
