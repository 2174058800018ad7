// LastChanges: when something changed that a player would miss.

#include "savegame/changes.h"

#include "collections/cards/cards.h"
#include "config/iap_ids.h"
#include "currency/currencies.h"
#include "currency/products.h"
#include "gacha/slots.h"
#include "support/running_game.h"

namespace {

class Changes : public RunningGame {
protected:
    Changes()
    {
        Do("timeline 2");
        Do("currency Coins 9000");
        Do("card AngryGoose 1 9");
        Do("skill Freeze 1");
        Run(1);
    }
    host::DateTime last()
    {
        const Savegame& savegame = *contexts().app.savegame();
        return savegame.Data.LastChanges.at(ChangesKey(savegame));
    }
};

TEST_F(Changes, AreWhatAPlayerGainsSpendsAndChooses)
{
    const std::pair<const char*, std::function<void()>> cases[]{
        {"an upgrade", [&] { game().GetEntityWithUpgradeStat(StatType::FoodProduction)->isTryBuy(true); }},
        {"levels without a price", [&] { GetCardEntity(game(), CardType::AngryGoose)->isUpgradeAll(true); }},
        {"a gift that isn't money", [&] { Do("reward card-angrygoose 1"); }},
        {"an age", [&] { Do("age 1"); }},
        {"a refund", [&] { ReplaceCurrencyAmount(game(), CurrencyType::RunePotions, 3); }},
        {"another skill on the bar", [&] { ToggleEquip(*game().GetGroup(GameMatcher::ActiveSkillProxy()).first()); }},
        {"another name", [&] { game().ReplacePlayerName("Fenn"); }},
        {"a battle's coins",
         [&] {
             StartBattle();
             Fell(false);
             Run(8);
         }},
    };
    for (const auto& [what, act] : cases) {
        const host::DateTime before = last();
        act();
        Step();
        EXPECT_GT(last(), before) << what;
    }
}

/// It must not be replaced without a question, as a new game is.
TEST_F(Changes, AreAssumedInASavegameFromAnOlderVersion)
{
    contexts().app.savegame()->Data.LastChanges.clear();
    Restart();
    EXPECT_GT(last(), host::DateTime());
}

/// Otherwise, after such a purchase on one device, the other one would ask which progress to keep.
TEST_F(Changes, AreNotPurchasesThatTheStoreRestores)
{
    const host::DateTime unpaid = last();
    ProductOf(game(), IapIds::VanguardFundPass).isIapPurchase(true);
    Run(0.3f);
    Tap("TestStoreView/Take");
    Run(0.3f);
    const host::DateTime before = last();
    EXPECT_GT(before, unpaid) << "a new purchase is a change";
    game().iapSavegame()->BoughtIapIds.clear();
    Restart();
    Run(1);
    EXPECT_TRUE(IsBought(game(), IapIds::VanguardFundPass));
    EXPECT_EQ(last(), before);
}

/// Otherwise the game would ask which progress to keep after it was only opened on another device.
TEST_F(Changes, AreNotOpenedScreensOrPassingDays)
{
    const host::DateTime before = last();
    for (const char* tab : {"UpgradeTab", "CardTab"}) {
        Tap(std::string("BottomUiView/") + tab);
        Run(1);
    }
    for (const int days : {1, 7, 30}) {
        Restart(host::TimeSpan::Days(days));
        Run(5);
    }
    EXPECT_EQ(last(), before);
    host::clock().SetUtcNow(before - host::TimeSpan::Days(1));
    Do("currency Gems 7000");
    Step();
    EXPECT_GT(last(), before) << "even if the clock was set back";
}

} // namespace
