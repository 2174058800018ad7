/*
 * Chooses the look of the running season by the days that both have in common. The dates of each
 * look are set in the current year and cut to those of the season; the longest stretch wins.
 * Without a running season or a long enough stretch it is the default look.
 */
#include "calendar/season_look.h"

#include "app/date_time_provider.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"

const SeasonalSlayerSeasonConfig& GetSeasonalSlayerSeasonConfig(const GameContext& game)
{
    const EventSlayerSeasonConfig& season = game.eventConfigs()->EventSlayerSeasonConfig;
    const EventSavegame* running = GetEventSavegame(game, EventNames::SlayerSeason);
    if (!running) return season.DefaultSeasonalConfig;
    const auto thisYear = [year = DateTimeProvider::UtcNow().year()](int32_t month, int32_t day) {
        return host::DateTime::Utc(year, month, 1) + host::TimeSpan::Days(day - 1); // 29 February may not exist
    };
    constexpr double kTooFewDays = 5; // for a look of their own
    const SeasonalSlayerSeasonConfig* best = &season.DefaultSeasonalConfig;
    int bestDays = 0;
    host::DateTime bestStart;
    for (const SeasonalSlayerSeasonConfig& look : season.SeasonalConfigs) {
        const auto start = std::max(thisYear(look.StartMonthUtc, look.StartDayUtc), running->StartDateUtc);
        const auto end = std::min(thisYear(look.EndMonthUtc, look.EndDayUtc), running->EndDateUtc);
        // Also drops looks that don't touch the season at all, as their stretch comes out
        // negative.
        if ((end - start).totalDays() <= kTooFewDays) continue;
        const int days = (end - start).days();
        // Compares whole days, so 6.9 and 6.2 days are a tie. The look that starts earlier wins a
        // tie, and with equal starts the one that is listed first.
        if (days < bestDays || (days == bestDays && start >= bestStart)) continue;
        best = &look;
        bestDays = days;
        bestStart = start;
    }
    return *best;
}
