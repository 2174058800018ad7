// Rewards, counters and prices in the running game.

#include "app/feature_names.h"
#include "app/translate.h"
#include "config/evolve_config.h"
#include "currency/currencies.h"
#include "currency/flying_coins.h"
#include "currency/price_button.h"
#include "currency/shortage.h"
#include "host/scene/template.h"
#include "rewards/rewards.h"
#include "support/progress_test.h"

namespace {

struct Counters : ProgressTest {
    auto flying()
    {
        // Inactive coin objects may remain under the parent, so only active ones count as flying.
        return std::ranges::count_if(Object("OverlayParent").findAll<CurrencyUiParticleView>(),
                                     [](const auto* coin) { return coin->object().isActive(); });
    }
};

TEST_F(Counters, EachShowsItsOwnIcon)
{
    for (const auto& [counter, icon] : {std::pair{"SkillPotions", "potion-skill"}, {"RunePotions", "potion-rune"}})
        EXPECT_EQ(Object("TopUiView").FindChild(counter)->FindChild("Icon")->get<host::Image>()->sprite,
                  host::Sprite::Find(std::string("ui/parts/icon-") + icon));
}

TEST_F(Counters, MessageRewardsAreGrantedWithoutLeftOverRequests)
{
    Do("timeline 15");
    for (const char* text :
         {"currency-Coins", "currency-Gems", "currency-SkillPotions", "currency-RunePotions", "currency-RelicShards",
          "currency-CompanionPotions", "currency-Skulls", "currency-Trophy", "card-LuckySock", "dungeonkey-Bosses",
          "skill-Freeze", "skills", "companionitem-Fur_Hood"}) {
        SCOPED_TRACE(text);
        GameEntity& reward = *CreateReward(contexts(), {text, 3});
        // Cards, skills and the like carry no currency. For them the test checks only that no
        // spawn request is left. The currency is read before the claim, and the reward isn't
        // touched after it.
        const std::optional<CurrencyType> currency =
            reward.hasCurrencyType() ? std::optional(reward.currencyType()) : std::nullopt;
        const double before = currency ? GetCurrencyAmountOwned(game(), *currency) : 0;
        reward.isClaim(true);
        Run(0.1f);
        if (currency) {
            EXPECT_EQ(GetCurrencyAmountOwned(game(), *currency), before + 3);
        }
        EXPECT_TRUE(game().GetGroup(GameMatcher::ParticleSpawn()).isEmpty());
    }
}

TEST_F(Counters, AllLeaveOutCurrencyThatStillFlies)
{
    Do("currency Gems 100");
    const auto top = [this] { return TextOf("TopUiView/Gems/Label"); };
    // The first pass lets the gems land before the view closes, the second closes it while they
    // still fly. Both must end with the full amount at the top.
    for (const bool isClosedEarly : {false, true}) {
        Do("open VanguardFundUiView");
        Run(0.5f);
        // The second pass builds on the first: 100 becomes 600, then 600 becomes 1100.
        const std::string before = top(), after = std::to_string(std::stoi(before) + 500);
        Do("reward currency-Gems 500");
        Run(0.4f);
        // 0.4 seconds after the reward, the gems are still on their way, so neither the top
        // counter nor that of the open view may include them.
        EXPECT_EQ(top(), before);
        EXPECT_EQ(TextOf("VanguardFundUiView/Gems/Label"), before);
        if (!isClosedEarly) Run(3);
        GetUniqueView(ui(), "VanguardFundUiView")->isOpen(false);
        Run(0.5f);
        EXPECT_EQ(top(), after);
    }
}

TEST_F(Counters, ADelayedBurstWaitsAndThenFlies)
{
    GameEntity& burst = game().CreateEntity();
    burst.isParticlesSpawn(true);
    burst.AddParticleSpawn(ParticleType::RelicShards);
    // With a delay of 0.5 seconds, nothing flies at 0.3 seconds, and all four shards fly at 0.7.
    burst.AddDelay(0.5f);
    burst.AddCount(4);
    Run(0.3f);
    EXPECT_EQ(flying(), 0);
    Run(0.4f);
    EXPECT_EQ(flying(), 4);
    EXPECT_TRUE(game().GetGroup(GameMatcher::ParticleSpawn()).isEmpty());
    Run(3);
    EXPECT_EQ(flying(), 0) << "none stays at the counter";
}

TEST_F(Counters, TheDelayOfARewardBeginsWhenItIsPaid)
{
    GameEntity& reward = CreateCurrencyReward(game(), CurrencyType::Gems, 50, "");
    reward.isParticlesSpawn(true);
    reward.AddDelay(0.7f);
    // The reward lies unclaimed for longer than its delay of 0.7 seconds. A delay counted from its
    // creation would already be over at the claim.
    Run(1);
    const std::string before = TextOf("TopUiView/Gems/Label");
    reward.isClaim(true);
    // With the delay, the first gem is due 0.7 + 0.75 = 1.45 seconds after the claim, so at 1.3
    // seconds the label must still be old.
    Run(1.3f); // without the delay, the first gem arrives after 0.75 seconds
    EXPECT_EQ(TextOf("TopUiView/Gems/Label"), before);
    Run(2);
    EXPECT_EQ(TextOf("TopUiView/Gems/Label"), std::to_string(std::stoi(before) + 50));
}

TEST_F(Counters, CoinsDontFlyOverABattle)
{
    Run(1);
    const std::string before = TextOf("TopUiView/Gems/Label");
    Do("reward currency-Gems 50");
    Run(0.3f);
    // Makes sure that coins are in the air when the battle starts, or the check for 0 below would
    // prove nothing.
    EXPECT_GT(flying(), 0);
    Tap("StartMatchButton");
    Run(0.1f);
    EXPECT_EQ(flying(), 0);
    // Ends the battle. The gems whose flight was cut short must be in the label afterwards, so
    // clearing the coins loses no money.
    game().battleSessionEntity()->isDestroyed(true);
    Run(0.5f);
    EXPECT_EQ(TextOf("TopUiView/Gems/Label"), std::to_string(std::stoi(before) + 50));
}

TEST_F(Counters, WhatAnAgeBringsFliesOnceTheMapIsGone)
{
    Do("timeline 1");
    Do("skill Freeze 1");
    Do("currency SkillPotions 1");
    Run(0.5f);
    game().GetEntityWithFeature(Features::Evolve)->isClaim(true);
    // The map stays open for these 4 seconds. The potions must neither fly behind it nor show up
    // in the counter, which keeps the 1 set above.
    Run(4);
    EXPECT_EQ(flying(), 0);
    EXPECT_EQ(TextOf("TopUiView/SkillPotions/Label"), "1");
    Tap("EvolveMapUiView/ContinueButton");
    Run(0.5f);
    EXPECT_GT(flying(), 0);
    Run(2);
    EXPECT_EQ(TextOf("TopUiView/SkillPotions/Label"), std::to_string(1 + game().evolveConfig()->SkillPotionsOnEvolve));
}

TEST_F(Counters, GemsOfABundleFlyOnceItsCardsHaveBeenSeen)
{
    Do("currency Gems 100");
    Do("reward skills 1");
    Do("reward currency-Gems 500");
    // The reveal of the skill is open and holds back the gems, although their reward came as a
    // separate command. The tap below closes it, and the label then goes from 100 to 600.
    Run(4);
    EXPECT_EQ(flying(), 0);
    EXPECT_EQ(TextOf("TopUiView/Gems/Label"), "100");
    Tap("SummonAnimationUiView/ClickButton");
    Run(0.5f);
    EXPECT_GT(flying(), 0);
    Run(2);
    EXPECT_EQ(TextOf("TopUiView/Gems/Label"), "600");
}

TEST_F(Counters, BurstNearAnEdgeStaysOnTheScreen)
{
    GameEntity& burst = game().CreateEntity();
    // The burst starts at x = 1070, so shards that scatter freely to the right would soon pass the
    // limit of 1081 checked below.
    burst.AddScreenPosition({1070, 1700});
    burst.AddCount(20);
    burst.AddParticleSpawn(ParticleType::RelicShards);
    // The position is checked after each of 60 frames, as a shard could leave the screen and come
    // back within its flight.
    for (int frame = 0; frame < 60; ++frame) {
        Step();
        for (const CurrencyUiParticleView* shard : Object("OverlayParent").findAll<CurrencyUiParticleView>()) {
            const float x = RectOnScreen(shard->object()).center().x;
            ASSERT_TRUE(x > -1 && x < 1081) << x;
        }
    }
}

TEST_F(Counters, APriceButtonBuysOnlyItsCurrentOffer)
{
    const auto offer = [&]() -> GameEntity& {
        GameEntity& price = game().CreateEntity();
        // A price of 0 that is marked as affordable leaves the button no reason to refuse the tap
        // for lack of coins.
        price.AddPrice(0);
        price.AddCurrencyType(CurrencyType::Coins);
        price.isAffordable(true);
        return price;
    };
    host::Object& button = host::Instantiate(*host::FindTemplate("kit/price_button"), ui().safeAreaParent().get());
    PriceButtonView& view = button.Add<PriceButtonView>();
    GameEntity &first = offer(), &second = offer();
    view.Init(first, contexts());
    // The second Init on the same view must release the first offer, or one click would buy both.
    view.Init(second, contexts());
    button.get<PrismButton>()->FakeClick();
    EXPECT_FALSE(first.isTryBuy());
    EXPECT_TRUE(second.isTryBuy());
    // Clears the request, so that the last check sees only what a click after Dispose does.
    second.isTryBuy(false);
    view.Dispose();
    button.get<PrismButton>()->FakeClick();
    EXPECT_FALSE(second.isTryBuy());
}

TEST_F(Counters, CoinsAreOfferedOnlyIfAPackCanBeBought)
{
    Feature(Features::Shop);
    GameEntity& price = game().CreateEntity();
    price.AddPrice(1000);
    price.AddCurrencyType(CurrencyType::Coins);
    const auto packs = game().GetGroup(GameMatcher::CoinPack()).entities();
    ASSERT_GT(packs.size(), 1u);
    // Makes all packs unavailable, for two different reasons: the first is hidden and the others
    // are locked. Either must keep the popup from opening.
    for (GameEntity* pack : packs) {
        pack->isHidden(pack == packs.front());
        pack->isLocked(pack != packs.front());
    }
    OpenCoinsShopPopup(ui(), price);
    EXPECT_FALSE(IsOpen("CoinShopPopupUiView"));

    // Now exactly one pack can be bought, so the hint depends on its coins alone.
    packs.front()->isHidden(false);
    // The limit is inclusive: if the missing amount equals the coins of the pack, the hint is the
    // one for not enough coins. One coin more gives the hint for far too few.
    const double coins = GetInstantCoins(game(), packs.front()->reward()->rewardAmount());
    for (const auto& [missing, hint] :
         {std::pair{coins, "NotEnoughCoinsText"}, {coins + 1, "FarFromEnoughCoinsText"}}) {
        price.ReplacePrice(missing);
        OpenCoinsShopPopup(ui(), price);
        EXPECT_EQ(TextOf("CoinShopPopupUiView/Hint"), Translate("Shop", hint));
        TryCloseUniqueView(ui(), "CoinShopPopupUiView");
        Run(0.5f);
    }
}

TEST_F(Counters, ThePlusMovesTheShopOnlyAfterTheLastOfSeveralTaps)
{
    Do("timeline 1");
    Run(1);
    Tap("Purse/Coins/Buy");
    const float top = Object("ShopUiView/List/Content").position().y;
    // The tap before opened the shop. Each further tap puts off the scrolling, so that the list
    // doesn't move under a finger that is still tapping.
    for (int tap = 0; tap < 8; ++tap) Tap("Purse/Coins/Buy");
    EXPECT_EQ(Object("ShopUiView/List/Content").position().y, top);
    // One second without a tap is enough for the list to have started moving.
    Run(1);
    EXPECT_NE(Object("ShopUiView/List/Content").position().y, top);
}

} // namespace
