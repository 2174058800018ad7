// Events overview: for developers, what runs and what is announced, as bars along the days to come. F2 opens it, in a
// game that was started with --debug.
#pragma once

#include "ecs/bases.h"

struct EventOverviewCheatViewSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
