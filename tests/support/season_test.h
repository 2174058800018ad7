// The game on the first day of a season, for a player who has just come far enough for it.
#pragma once

#include "currency/currencies.h"
#include "season/pass.h"
#include "season/season.h"
#include "season/tiers.h"
#include "support/running_game.h"

class SeasonTest : public RunningGame {
protected:
    SeasonTest()
    {
        Do("timeline 1");
        Run(1);
    }

    GameEntity& season() { return *GetRunningSeason(game()).entity; }
    EventSlayerSeasonSavegame& record() { return *GetRunningSeason(game()).record; }
    double Owned(CurrencyType type) { return GetCurrencyAmountOwned(game(), type); }

    /// As many as open this tier.
    int32_t SkullsOf(size_t tier) { return int32_t(TierThresholds(game())[tier]); }
    void SetSkulls(int32_t skulls)
    {
        Do("currency Skulls " + std::to_string(skulls));
        Step();
    }
    /// As the store does after the payment.
    void GrantPass()
    {
        SlayerPassProduct(game()).isClaim(true);
        Run(0.1f);
    }
    /// Restarts the game and waits for the server time.
    void ComeBackAfterDays(double days)
    {
        Restart(host::TimeSpan::Days(days));
        Run(1);
    }
};
