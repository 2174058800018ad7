/*
 * Keeps an offset in whole minutes in the preferences and adds it to both the local and the UTC
 * time of DateTimeProvider.
 */
#include "cheats/time_cheat.h"

#include "app/date_time_provider.h"
#include "ecs/contexts.h"
#include "host/data/preferences.h"

namespace {

constexpr char kOffsetKey[] = "TimeCheatOffsetMinutes";

} // namespace

host::TimeSpan timeCheatOffset() { return host::TimeSpan::Minutes(host::preferences().GetInt(kOffsetKey)); }

void ApplyTimeCheat()
{
    // Holds the offset by value, so a newly saved one counts after the next ApplyTimeCheat.
    const auto shift = [offset = timeCheatOffset()](host::DateTime time) { return time + offset; };
    DateTimeProvider::SetNowTransformationFunction(shift);
    DateTimeProvider::SetUtcNowTransformationFunction(shift);
}

void SetTimeCheat(GameContext& game, host::TimeSpan offset)
{
    host::preferences().Set(kOffsetKey, int32_t(offset.totalMinutes()));
    ApplyTimeCheat();
    game.serverTimeFeatureEntity()->isReset(true);
}
