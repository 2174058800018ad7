// Event overview key: F2 opens the schedule of all events, in a game that was started with --debug.
#pragma once

#include "ecs/bases.h"

struct EventOverviewCheatViewSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
