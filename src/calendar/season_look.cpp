#include "calendar/season_look.h"

#include "app/date_time_provider.h"
#include "app/event_names.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"

const SeasonalSlayerSeasonConfig& GetSeasonalSlayerSeasonConfig(const GameContext& game)
{
    const EventSlayerSeasonConfig& season = game.eventConfigs()->EventSlayerSeasonConfig;
    const EventSavegame* running = nullptr;
    for (const auto& record : game.gameSavegame()->EventsSavegame.ActiveEvents)
        if (record->EventName == EventNames::SlayerSeason && IsEventActive(*record)) running = record.get();

    const SeasonalSlayerSeasonConfig* best = &season.DefaultSeasonalConfig;
    if (!running) return *best;
    const auto thisYear = [year = DateTimeProvider::UtcNow().year()](int32_t month, int32_t day) {
        return host::DateTime::Utc(year, month, 1) + host::TimeSpan::Days(day - 1); // 29 February may not exist
    };
    int bestDays = 5; // fewer days aren't worth a change
    host::DateTime bestStart;
    for (const SeasonalSlayerSeasonConfig& look : season.SeasonalConfigs) {
        const auto start = std::max(thisYear(look.StartMonthUtc, look.StartDayUtc), running->StartDateUtc);
        const auto end = std::min(thisYear(look.EndMonthUtc, look.EndDayUtc), running->EndDateUtc);
        if ((end - start).totalDays() <= 5) continue;
        const int days = (end - start).days();
        if (days < bestDays || (days == bestDays && best != &season.DefaultSeasonalConfig && start >= bestStart))
            continue;
        best = &look;
        bestDays = days;
        bestStart = start;
    }
    return *best;
}
