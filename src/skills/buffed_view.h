// BuffedView: lets a unit grow or shrink.
#pragma once

#include "ecs/contexts.h"

#include <functional>

/// The size of a unit with the skill Buff.
inline constexpr float kBuffedScale = 1.3f;

struct SizeChange {
    float Scale = 1;
    /// Waits until the unit has left its stronghold or its grave, so that the player sees the change.
    bool WaitsForTheField = false;
    float Delay = 0;     ///< seconds
    bool Boasts = false; ///< with a sound and an effect
    /// Called when the unit has its new size; never for a unit that has fallen by then.
    std::function<void(GameEntity& unit)> Then = nullptr;
};

/// Of several changes at a time the last one decides the size; each keeps its `Then`.
void ChangeSize(GameEntity& unit, SizeChange change);
