// Phase logger: notes where in the frame the game is, to be seen in a debugger. No code reads it.
#pragma once

#include "ecs/system.h"

/// The phase of the frame that was entered last.
struct LoopState {
    static inline const char* Phase = "";
};

struct PhaseLogger final : ecs::System, ecs::ExecuteSystem {
    explicit PhaseLogger(const char* phase) : phase_(phase) {}
    void Execute() override { LoopState::Phase = phase_; }
    const char* phase_; // a literal
};
