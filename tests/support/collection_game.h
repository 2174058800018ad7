// The whole game, with a player who has come far enough for all collections.
#pragma once

#include "app/feature_names.h"
#include "currency/currencies.h"
#include "gacha/packages.h"
#include "gacha/reveal.h"
#include "host/widgets/graphic.h"
#include "stats/stat_tree.h"
#include "support/running_game.h"

class CollectionGame : public RunningGame {
protected:
    CollectionGame()
    {
        Do("timeline 14");
        Run(1.5f);
    }

    GameEntity& Feature(const char* name) { return *game().GetEntityWithFeature(name); }
    double Owned(CurrencyType currency) { return GetCurrencyAmountOwned(game(), currency); }
    double Total(const StatId& stat) { return GetTotalMultiplier(game(), stat); }
    GameEntity& Package(GachaType type, int summons)
    {
        const std::vector<GameEntity*> packages = PackagesOf(game(), type);
        return **std::ranges::find(packages, summons, [](const GameEntity* one) { return one->rewardAmount(); });
    }
    void Buy(GameEntity& priced)
    {
        priced.isTryBuy(true);
        Step();
    }

    /// Changes only the mode: no event's screens open.
    void SwitchTo(GameMode mode)
    {
        game().ReplaceGameMode(mode);
        Run(0.1f);
        ASSERT_EQ(game().gameMode(), mode);
    }

    /// The entries of the open reveal.
    const auto& revealed() { return GetUniqueView(ui(), kSummonAnimation)->summonAnimationData(); }
    void WatchReveal()
    {
        ASSERT_TRUE(RunUntil(60, [&] { return Object("TapToContinue").get<host::CanvasGroup>()->alpha > 0; }));
        Tap("ClickButton");
        Step();
    }
};
