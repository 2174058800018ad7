// Leaderboards: sets up their service, and keeps it in step with the account.
#pragma once

#include "ecs/system.h"

class Contexts;

class LeaderboardsFeature final : public ecs::Feature {
public:
    explicit LeaderboardsFeature(Contexts& contexts);
};
