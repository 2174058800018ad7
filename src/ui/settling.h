// Settling: what has only just come under a finger isn't what the finger meant.
#pragma once

#include "host/math.h"

#include <optional>

namespace host {
class Object;
}

/// Tells whether a button has lain open and still for so long that whoever taps it has seen it.
class Settling {
public:
    /// In each frame in which the button is there.
    void Watch(const host::Object& button);
    /// It has been away.
    void Restart();
    bool isDone() const;

private:
    std::optional<host::Vec2> place_;
    std::optional<double> since_; // it has lain open there
};
