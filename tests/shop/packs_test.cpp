/*
 * Checks what the shop sells or gives without real money: gems for videos, coins for gems, and
 * relic chests. Most steps set a request on a pack's entity or press its button, let frames run,
 * and compare the balances with the amounts in the shop's config. No price or limit is written
 * into the tests, so they hold when the config changes.
 */
#include "app/feature_names.h"
#include "config/shop_config.h"
#include "currency/shortage.h"
#include "shopping.h"
#include "ui/button.h"

namespace {

using Packs = Shopping;

TEST_F(Packs, FreeGemsComeAFewTimesADayForAWholeVideo)
{
    const auto pack = [&]() -> GameEntity& { return *game().GetEntityWithFeature(Features::FreeGemPack); };
    const double before = gems();
    // The front entry of the config is taken for the free pack, and its MaxCount must be set, as
    // it is dereferenced unchecked.
    const int32_t daily = *game().shopConfig()->GemPackData.front().MaxCount;
    pack().isTryGetReward(true);
    Run(1);
    Tap("StandInAdView/Skip");
    Run(0.3f);
    // A skipped video must neither pay nor use up one of the day's videos, and the clock must run
    // at normal speed afterwards.
    EXPECT_EQ(gems(), before);
    EXPECT_EQ(pack().count(), daily);
    EXPECT_EQ(host::clock().timeScale(), 1);

    for (int video = 0; video <= daily; ++video) {
        pack().isTryGetReward(true);
        WatchAd();
    }
    EXPECT_EQ(gems(), before + daily * pack().reward()->rewardAmount());
    // One hour isn't enough to refill the pack, but a further day is.
    Restart(host::TimeSpan::Hours(1));
    Run(0.3f);
    EXPECT_EQ(pack().count(), 0);
    Restart(host::TimeSpan::Days(1));
    Run(0.3f);
    EXPECT_EQ(pack().count(), daily);
}

TEST_F(Packs, AVideoThatEndsAtOnceGivesNoGems)
{
    host::outside().ads.play = nullptr;
    host::outside().ads.seconds = 0.3f;
    const double before = gems();
    game().GetEntityWithFeature(Features::FreeGemPack)->isTryGetReward(true);
    // WatchAd waits for the video's start and end, so a reward would have had time to arrive
    // before the gems are compared.
    WatchAd();
    EXPECT_EQ(gems(), before);
}

TEST_F(Packs, CoinPopupSellsCoinsOrLeadsToGems)
{
    GameEntity& price = game().CreateEntity();
    price.AddCurrencyType(CurrencyType::Coins);
    price.AddPrice(1e6);
    OpenCoinsShopPopup(ui(), price);
    Run(1);
    const double gemsBefore = gems(), coinsBefore = coins();
    // The label is read before the purchase closes the popup. It holds formatted text, so the gain
    // is formatted the same way before the two are compared.
    const std::string shown = TextOf("CoinShopPopupUiView/CoinPack0/Amount");
    Tap("CoinShopPopupUiView/CoinPack0/Buy");
    Run(0.5f);
    EXPECT_EQ(FormatNumber(coins() - coinsBefore), shown);
    EXPECT_EQ(gems(), gemsBefore - game().shopConfig()->CoinPackData.front().GemCost);
    EXPECT_FALSE(IsVisible("CoinShopPopupUiView"));

    // Now the gems don't cover the pack, so the same button closes the popup and leads to the
    // shop's gem offers.
    Do("currency Gems 5");
    OpenCoinsShopPopup(ui(), price);
    Run(0.7f);
    Tap("CoinShopPopupUiView/CoinPack0/Buy");
    Run(1);
    EXPECT_FALSE(IsVisible("CoinShopPopupUiView"));
    Tap("ShopUiView/Product6/Buy"); // in reach without scrolling
}

TEST_F(Packs, ChestsAreSoldUntilTheRelicsAreComplete)
{
    Do("timeline 1");
    Do("cards 1");
    OpenMainScreen(ui(), MainScreenType::Shop);
    Run(0.3f);
    const double before = gems(), price = game().shopConfig()->RelicPackData.front().GemCost;
    Object("ShopUiView/BattleChest/Buy").get<PrismButton>()->FakeClick(true);
    Run(0.3f);
    EXPECT_EQ(gems(), before - price);
    EXPECT_FALSE(game().GetGroup(GameMatcher::Relic()).isEmpty());

    Do("relic all most");
    Run(0.3f);
    // The requests go straight to the entities, past the button that is hidden by now, so the
    // refusal must come from the game and not just from the screen.
    for (GameEntity& pack : game().GetGroup(GameMatcher::RelicChestPack())) pack.isTryBuy(true);
    Run(0.3f);
    EXPECT_EQ(gems(), before - price);
    EXPECT_FALSE(Object("ShopUiView/BattleChest/Buy").isActive());
}

} // namespace
