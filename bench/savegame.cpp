// What a year of play costs: writing it down on the main thread, and reading it again at the start.

#include "savegame/records/savegame.h"
#include "app/date_time_provider.h"
#include "ecs/enums.h"
#include "host/clock.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/log.h"
#include "host/random.h"
#include "savegame/format.h"
#include "savegame/new_game.h"
#include "timing.h"

#include <cstdio>

namespace {

// The limit is only printed beside the time; a slower result doesn't change how the program ends.
template <class Work>
void Measure(const char* name, double limit, Work work)
{
    std::printf("%-24s %6.2f ms (at most %g)\n", name, QuickestOf(200, work) * 1000, limit);
}

/// Fifty story events, races, leagues and seasons, all cards, and a month of metrics.
std::shared_ptr<Savegame> aYearOfPlay()
{
    // Starts from a new game, so whatever isn't filled below keeps the values of a first start.
    const std::shared_ptr<Savegame> savegame = CreateSavegame();
    VanguardsSavegame& game = *savegame->Data.GameSavegame;
    // 52 weeks with four events each make 208 past events. Each also gets a leaderboard and a
    // season, whatever its name, so the load is heavier than the names suggest.
    for (int week = 0; week < 52; ++week)
        for (const char* name : {"Candy", "Race", "VanguardLeagues", "SlayerSeason"}) {
            auto event = std::make_shared<PastEventSavegame>();
            event->EventName = name;
            // Week 0 runs from 6 January 2025 to noon on the 12th, and week 1 starts on the 13th,
            // so the weeks don't overlap. The last one ends on 4 January 2026, before the day at
            // which main sets the clock.
            event->StartDateUtc = host::DateTime::Utc(2025, 1, 6) + host::TimeSpan::Days(week * 7);
            event->EndDateUtc = event->StartDateUtc + host::TimeSpan::Days(6.5);
            event->EventStoryCompletionSavegame.emplace().EventCompletionDateUtc = event->EndDateUtc;
            event->LeaderBoardSavegame = std::make_shared<LeaderBoardSavegame>();
            event->LeaderBoardSavegame->LeaderboardId = "0b5c2f4e-" + std::to_string(week);
            event->LeaderBoardSavegame->FinalScores = {week * 31, 4};
            PastEventSlayerSeasonSavegame& season = event->SlayerSeasonSavegame.emplace();
            for (int tier = 0; tier < 8; ++tier) {
                season.UnclaimedFreeRewards.push_back(tier);
                season.FreeRewards.push_back({"currency-Gems", 100 * tier});
            }
            game.EventsSavegame.PastEvents.push_back(event);
        }
    for (int i = 0; i < 120; ++i) {
        game.CardCollectionSavegame.Cards.push_back(std::make_shared<CardSavegame>());
        game.RunesSavegame.RuneSavegames.push_back({i, 3});
        game.CompanionSavegame.CompanionItemSavegames.push_back(std::make_shared<CompanionItemSavegame>());
        game.RelicCollectionSavegame.Relics.push_back(std::make_shared<RelicSavegame>());
    }
    WalletSaveData& wallet = savegame->Data.MetricSaveGame.emplace().WalletSaveData.emplace();
    // Six currencies, 31 days and two directions give 372 amounts, under the keys 260101 to
    // 260131.
    for (const char* currency : {"Gems", "Coins", "SkillPotions", "RunePotions", "CompanionPotions", "RelicShards"})
        for (int day = 0; day < 31; ++day)
            for (auto* amounts : {&wallet.SavedCurrencySpent, &wallet.SavedCurrencyGained})
                (*amounts)[currency].SavedDailyData[std::to_string(260101 + day)] = 4990.000237012282 * (day + 1);
    return savegame;
}

} // namespace

int main()
{
    // These objects aren't named again, but they live until main ends, around all the work below.
    host::Log log;
    host::Clock clock(host::DateTime::Utc(2026, 1, 5));
    host::Chance chance(1);
    host::Preferences preferences;
    host::Device device;
    DateTimeProvider dateTimeProvider;

    const std::shared_ptr<Savegame> savegame = aYearOfPlay();
    // Made once outside the measurements: it gives the size, and reading gets it ready-made, so
    // that writing isn't part of that time.
    const std::string file = SignSavegame(SerializeSavegame(*savegame), savegame->Id);
    std::printf("%zu KB\n", file.size() / 1000);
    Measure("serialise and sign", 2, [&] { SignSavegame(SerializeSavegame(*savegame), savegame->Id); });
    Measure("check and read", 10, [&] { ReadSavegame(file); });
}
