// Offline grace period: a player in an event may be without a connection for three minutes. The feature's entity is
// `Maxed` when they are over.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameContext;

/// A battle is never cut short.
bool IsOnlineOrWithinGracePeriod(const GameContext& game);

class LeaveEventGracePeriodFeature final : public ecs::Feature {
public:
    explicit LeaveEventGracePeriodFeature(Contexts& contexts);
};
