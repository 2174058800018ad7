// A game whose shop is open, with the test store.
#pragma once

#include "currency/currencies.h"
#include "currency/products.h"
#include "host/outside/outside.h"
#include "support/running_game.h"

class Shopping : public RunningGame {
protected:
    Shopping()
    {
        SetBattlesCompleted(6);
        Run(0.5f);
    }

    static host::Store& store() { return host::outside().store; }
    double gems() { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); }
    double coins() { return GetCurrencyAmountOwned(game(), CurrencyType::Coins); }
    static constexpr int32_t kPotOfGems = 3;
    /// What the product gives of one of its rewards.
    double AmountIn(int32_t iapId, size_t reward = 0)
    {
        return ProductOf(game(), iapId).rewards().at(reward)->rewardAmount();
    }
    double gemsInPot() { return ProductOf(game(), kPotOfGems).reward()->rewardAmount(); }

    /// Asks for a product, until the store's sheet opens.
    void AskFor(int32_t iapId)
    {
        ProductOf(game(), iapId).isIapPurchase(true);
        Run(0.3f);
    }
    void Buy(int32_t iapId)
    {
        AskFor(iapId);
        Tap("TestStoreView/Take");
        Run(0.3f);
    }
    /// Waits until the requested ad is over.
    void WatchAd()
    {
        ASSERT_TRUE(RunUntil(1, [&] { return game().isVideoAdPlaying(); }));
        ASSERT_TRUE(RunUntil(4, [&] { return !game().isVideoAdPlaying(); }));
        Run(0.3f);
    }
};
