// The day of a free player: gifts first, then events and dungeons, and the campaign with the time that is left.

#include "free_player.h"

#include "host/clock.h"
#include "stats/stat_tree.h"

#include <cmath>

double PowerOf(const GameContext& game)
{
    return std::sqrt(GetTotalMultiplier(game, {StatType::UnitDamageMultiplier}) *
                     GetTotalMultiplier(game, {StatType::UnitHealthMultiplier}));
}

FreePlayer::FreePlayer(uint64_t seed) : Player(seed, Pace::AsInstalled), morning_(host::clock().utcNow()) {}

double FreePlayer::minutesPlayed() const { return (host::clock().utcNow() - morning_).totalMinutes(); }

void FreePlayer::LiveDay()
{
    const auto spend = [this](double& account, const auto& play) {
        const double before = minutesPlayed();
        play();
        account += minutesPlayed() - before;
    };
    Run(2); // until the servers have answered
    GoHome();
    VisitLeague();
    TakeDailyGifts();
    CollectMissions();
    TendCollections();
    spend(tally_.events, [this] { PlayRace(); });
    spend(tally_.dungeons, [this] { VisitDungeons(); });
    spend(tally_.events, [this] { PlayStory(); });
    TendCollections();
    while (hasTime()) {
        bool isNewAge = false;
        spend(tally_.campaign, [&] { isNewAge = Advance(); });
        ClaimRewards();
        if (isNewAge) TendCollections();
    }
    TakeDailyGifts(); // gifts that have opened today
    TendCollections();
    SendMissions();
    overdrawn_ += minutesPlayed() - kMinutesADay;
}

void FreePlayer::Sleep()
{
    morning_ = morning_ + host::TimeSpan::Days(1);
    const uint64_t luck = host::random().state();
    Restart(morning_ - host::clock().utcNow());
    host::random().Restore(luck); // otherwise each morning would draw the same numbers as the first
    RunToHomeScreen();
}
