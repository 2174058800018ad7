// Haptics: how the device vibrates.
#pragma once

#include <functional>

namespace host {

/// Preset patterns from 0 to 8; -1 is none. `play` is set where something can vibrate.
struct Haptics {
    void Play(int preset) const
    {
        if (play && preset >= 0) play(preset);
    }
    std::function<void(int preset)> play;
};

} // namespace host
