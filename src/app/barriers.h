// Barriers: fixed points of the frame at which systems of any feature may run.
#pragma once

#include "ecs/system.h"

/// Held by the App context. A feature's constructor adds what must run there:
///     contexts.app.afterGameBarrier()->Add<AffordableSystem>(contexts);
class Barrier final : public ecs::Feature {};
