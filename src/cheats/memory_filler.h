// Memory filler: a tool for developers, to see what the game does when the device runs short of memory.
#pragma once

#include "host/scene/behaviour.h"

/// Fills the memory of the graphics card until the device warns; then it ends, and the memory stays used.
class AllocateMemoryTest final : public host::Behaviour, public host::IFrame {
public:
    void SetLoops(int loops) { loops_ = loops; }
    /// Takes more memory every so many frames. 0: only in its first one; -1: in each.
    void SetFrameSkip(int frames) { frameSkip_ = frames; }

    void OnStart() override;
    void OnFrame(float seconds) override;

private:
    bool isTurn() const { return frameSkip_ < 0 || (frameSkip_ == 0 ? frame_ == 0 : frame_ % frameSkip_ == 0); }

    int loops_ = 100'000; ///< left
    int frameSkip_ = 5;
    int frame_ = 0;
};
