// Server time: the servers' clock, by which the game corrects that of the device. The feature's entity is `Disabled`
// until they can be asked. At the start, when the player comes back and when the clock has jumped, it is `Pending`
// until they have answered or the request has failed.
#pragma once

#include "app/logging.h"
#include "ecs/system.h"
#include "host/data/date_time.h"
#include "host/scene/task.h"

class Contexts;
class GameContext;

/// Whether rules that depend on the calendar may act now.
bool IsServerTimeInSyncAndReliable(const GameContext& game);
/// Whether the servers have said that the device's clock is off.
bool IsClockWrong(const GameContext& game);

class ServerTimeService {
public:
    explicit ServerTimeService(Contexts& contexts) : contexts_(contexts) {}
    /// Fails without an answer, or when the answer is no time.
    host::Task<host::DateTime> GetServerTimeUtcAsync();

private:
    Contexts& contexts_;
};

/// Asks for server time at the start, about once an hour, after the player was away and when `Reset` is set on the
/// entity of this feature. The answer stands there as `ServerTimeStatus`.
class ServerTimeFeature final : public ecs::Feature {
public:
    explicit ServerTimeFeature(Contexts& contexts);
};
