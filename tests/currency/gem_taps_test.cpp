// Quick taps spend no gems on a button that the player hasn't seen yet.
#include "collections/missions/mission_views.h"
#include "config/shop_config.h"
#include "currency/shortage.h"
#include "host/random.h"
#include "relics/relics/relic_screen.h"
#include "support/collection_game.h"
#include "support/missions.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

/// Seconds from one tap to the next
constexpr float kHastyPaces[]{0.5f, 0.25f, 0.12f, 0.08f};

/// 2 mm on a phone, in pixels
constexpr float kThumbsError = 30;

// Gives the tests a purse of 10000 gems and enough progress to open the shops. A tap is given as a
// place and the seconds that pass after it, so a test can replay the rhythm of a hasty finger.
class GemTaps : public CollectionGame {
protected:
    GemTaps()
    {
        Do("cards 1");
        Do("currency Gems 10000");
        SetBattlesCompleted(6);
        Run(1);
    }

    double gems() { return Owned(CurrencyType::Gems); }
    double CoinPackPrice(size_t index) { return game().shopConfig()->CoinPackData.at(index).GemCost; }
    double battleChestPrice() { return game().shopConfig()->RelicPackData.front().GemCost; }
    void TapOn(host::Vec2 finger, float pace, float seconds)
    {
        // Taps about seconds / pace times, for instance 30 times in 15 seconds at a pace of 0.5.
        for (; seconds > 0; seconds -= pace) TapAt(finger, pace);
    }
};

TEST_F(GemTaps, TappingOnThroughARevealBuysOnce)
{
    Tap("BottomUiView/CardTab");
    Run(1);
    // The place is kept as a fixed point, as a finger doesn't follow what appears on the screen.
    const host::Vec2 finger = PlaceOf("Package10/PriceButton");
    double left = gems();
    for (const float pace : kHastyPaces) {
        TapOn(finger, pace, 15);
        // A whole series of 15 seconds may cost one package of 950. The expected rest is carried
        // on, so after four paces 10000 - 4 * 950 = 6200 gems must be left.
        EXPECT_EQ(gems(), left -= 950) << pace;
        EXPECT_FALSE(IsVisible("SummonAnimationUiView"));
        TapAt(finger, 0.1f);
        EXPECT_NE(Object("Package10/PriceButton").rotation(), 0) << "the button shakes, as it refuses the tap";
        // The pause ends the series. Without it, the first tap at the next pace would still count
        // as part of the last one and be refused.
        Run(0.7f);
    }
}

TEST_F(GemTaps, ExtraTapOnTapToContinueDoesNothing)
{
    Tap("BottomUiView/CardTab");
    Run(1);
    Tap("Package1/PriceButton");
    Run(4);
    const host::Vec2 finger = PlaceOf("TapToContinue");
    // The first tap closes the reveal and the others hit what lies beneath it. A second purchase
    // would open a new reveal over the button that is checked below.
    for (int tap = 0; tap < 3; ++tap) TapAt(finger, 0.4f);
    Run(1);
    EXPECT_TRUE(IsVisible("Package1/PriceButton"));
}

TEST_F(GemTaps, ExtraTapOnTapToContinueCraftsNoRelic)
{
    OpenRelicTab(ui(), RelicTabType::Crafting);
    Run(1);
    Tap("RelicsInfoUiView/CloseButton");
    Run(1);
    for (const float side : {-kThumbsError, kThumbsError}) {
        // Both passes start from the same amount, as the package bought in each uses up shards.
        Do("currency RelicShards 10000");
        Run(0.1f);
        Tap("Package10/PriceButton");
        Run(8);
        const double before = Owned(CurrencyType::RelicShards);
        // Proves that the package was really bought and the reveal is open, or the unchanged
        // amount below would mean nothing.
        ASSERT_LT(before, 10000);
        const host::Vec2 finger = PlaceOf("TapToContinue") + host::Vec2{side, 0};
        for (int tap = 0; tap < 2; ++tap) TapAt(finger, 0.5f);
        EXPECT_EQ(Owned(CurrencyType::RelicShards), before);
    }
}

TEST_F(GemTaps, TwoThumbsTappingThroughARevealBuyOnce)
{
    Tap("BottomUiView/CardTab");
    Run(1);
    const host::Vec2 thumbs[]{PlaceOf("Package1/PriceButton"), PlaceOf("Package50/PriceButton")};
    double left = gems();
    // The digits say which thumb taps, so "001" taps twice on Package1 and then once on Package50,
    // over and over.
    const std::pair<std::string_view, float> rhythms[]{{"01", 0.38f}, {"001", 0.28f}, {"0011", 0.28f}};
    for (const auto& [turns, pace] : rhythms) {
        // All 60 taps of a rhythm may cost only the 100 gems of Package1, which the first tap
        // buys. Nothing may be bought by the other thumb either.
        for (size_t tap = 0; tap < 60; ++tap) TapAt(thumbs[turns[tap % turns.size()] - '0'], pace);
        EXPECT_EQ(gems(), left -= 100) << turns;
        Run(1);
    }
}

TEST_F(GemTaps, OnANewScreenOnlyTheSecondQuickTapBuys)
{
    TapAt(PlaceOf("BottomUiView/CardTab"), 0.3f);
    const double before = gems();
    const host::Vec2 finger = PlaceOf("Package1/PriceButton");
    // This tap comes 0.3 seconds after the screen was opened and is refused. The next, 0.33
    // seconds later at the same place, is taken as meant.
    TapAt(finger, 0.33f);
    EXPECT_EQ(gems(), before);
    TapAt(finger, 0.33f);
    EXPECT_EQ(gems(), before - 100);
}

TEST_F(GemTaps, WhoWantsAnotherTabBuysNoCards)
{
    // Returns where a button is once its page has come to rest. The places collected this way
    // belong to other pages and are later tapped on the page of cards.
    const auto placeOn = [this](CardTabType tab, std::string_view button) {
        OpenCardTab(ui(), tab);
        Run(1);
        return PlaceOf(button);
    };
    Do("timeline 16");
    // Measured before the runes below are completed, because the progress changes which rows the
    // page shows.
    const host::Vec2 firstRune = placeOn(CardTabType::Runes, "Rune0");
    for (const int complete : {0, 18, 1, 3, 6}) Do(host::Format("rune {0} most", complete)); // they open the sixth row
    const host::Vec2 skillsUpgradeAll = placeOn(CardTabType::Skills, "UpgradeAllButton");
    const host::Vec2 runeTwoRowsBehind = placeOn(CardTabType::Runes, "Rune4");
    std::vector<host::Vec2> fingers{skillsUpgradeAll + host::Vec2{-kThumbsError, 0},
                                    firstRune + host::Vec2{kThumbsError, 2 * kThumbsError},
                                    runeTwoRowsBehind + host::Vec2{kThumbsError, 0}};
    for (const char* package : {"Package1/PriceButton", "Package10/PriceButton"})
        fingers.push_back(placeOn(CardTabType::Skills, package) - host::Vec2{0, kThumbsError});
    Do("rune 7 most"); // the seventh row
    fingers.push_back(placeOn(CardTabType::Runes, "Rune4"));
    for (const char* button : {"CompanionsButton", "MissionsButton"}) {
        placeOn(CardTabType::Companions, button);
        const host::Rect rect = RectOnScreen(Object(button));
        // This point is on the edge of the button, a quarter of its width from the left, where an
        // inexact finger may still land.
        fingers.push_back({rect.x + rect.w / 4, rect.y});
    }
    for (const host::Vec2 finger : fingers) {
        // A new start for each finger, so that no earlier tap or visited page influences the next.
        Restart();
        Run(1);
        const double before = gems();
        Tap("BottomUiView/CardTab");
        Run(0.5f);
        ASSERT_TRUE(IsVisible("CardCollectionUiView")) << "as after each start";
        TapAt(finger, 0.7f);
        EXPECT_EQ(gems(), before) << finger.x << ", " << finger.y;
    }
}

TEST_F(GemTaps, WhoTapsWhereAnotherPageWasBeforeTheStartBuysNoCards)
{
    for (const char* package : {"Package1/PriceButton", "Package50/PriceButton"}) {
        // The page of skills is the last one open before the start, so the player may expect it
        // and not the cards when he returns.
        OpenCardTab(ui(), CardTabType::Skills);
        Restart();
        Run(1);
        const double before = gems();
        Tap("BottomUiView/CardTab");
        Run(0.5f);
        const host::Vec2 finger = PlaceOf(package);
        // Taps come 0.5, 1 and 1.5 seconds after the tab was opened. The first two are refused and
        // the third buys.
        TapAt(finger, 0.1f);
        EXPECT_NE(Object(package).rotation(), 0) << "the button shakes, as it refuses the tap";
        Run(0.4f);
        TapAt(finger, 0.5f);
        EXPECT_EQ(gems(), before) << package;
        TapAt(finger, 0.5f);
        EXPECT_LT(gems(), before) << "now he has seen it";
    }
}

TEST_F(GemTaps, WhoLeftThePageOfCardsBuysThereAtOnceAlsoAfterAStart)
{
    Do("timeline 16");
    OpenCardTab(ui(), CardTabType::Runes);
    // The page of cards is the last one visited, so the player finds what he expects and the first
    // tap counts, unlike in the test above.
    OpenCardTab(ui(), CardTabType::Cards);
    Restart();
    Run(1);
    const double before = gems();
    Tap("BottomUiView/CardTab");
    Run(0.5f);
    TapAt(PlaceOf("Package1/PriceButton"), 0.5f);
    EXPECT_LT(gems(), before);
}

TEST_F(GemTaps, WhoHasNoOtherPageYetBuysCardsAtOnceAlsoAfterAStart)
{
    Do("timeline 0");
    SetBattlesCompleted(6);
    Restart();
    Run(1);
    // With skills still locked there is no other page he could have had in mind, which is why the
    // first tap may buy.
    ASSERT_FALSE(IsFeatureUnlocked(game(), Features::Skills));
    const double before = gems();
    Tap("BottomUiView/CardTab");
    Run(0.5f);
    TapAt(PlaceOf("Package1/PriceButton"), 0.5f);
    EXPECT_LT(gems(), before);
}

TEST_F(GemTaps, WhoMissesUpgradeAllBuysNoCard)
{
    OpenCardTab(ui(), CardTabType::Cards);
    Run(1);
    const double before = gems();
    const host::Vec2 tooLow = PlaceOf("UpgradeAllButton") + host::Vec2{0, 110};
    TapAt(tooLow, 1);
    EXPECT_EQ(gems(), before);
}

TEST_F(GemTaps, WhoLeavesWhileARevealIsOpenBuysNoMoreCards)
{
    OpenUpgradeTab(ui(), UpgradeTabType::Upgrades);
    Run(1);
    // Measured while the upgrades are shown, as the place of the start button is measured on the
    // home screen below. Both are only points by the time they are tapped.
    const host::Vec2 health = PlaceOf("StrongholdHealth/PriceButton");
    OpenMainScreen(ui(), MainScreenType::Home);
    Run(1);
    const std::pair<const char*, host::Vec2> ways[]{{"BottomUiView/Home", PlaceOf("StartMatchButton")},
                                                    {"BottomUiView/UpgradeTab", health}};
    for (const auto& [tab, finger] : ways) {
        Restart();
        OpenCardTab(ui(), CardTabType::Cards);
        Run(1);
        Tap("Package1/PriceButton");
        Run(4);
        const double before = gems();
        // The player means to leave, but this tap just closes the reveal. His next tap, meant for
        // the other screen, falls on the page of cards.
        TapAt(PlaceOf(tab), 0.5f);
        ASSERT_TRUE(IsVisible("CardCollectionUiView")) << "the tap has only closed the reveal";
        TapAt(finger, 0.7f);
        EXPECT_EQ(gems(), before) << tab;
    }
}

TEST_F(GemTaps, AnEarlierSeriesDoesntCount)
{
    const host::Vec2 tab = PlaceOf("BottomUiView/CardTab");
    TapAt(tab, 0.3f);
    const host::Vec2 finger = PlaceOf("Package1/PriceButton");
    // An earlier visit with one refused tap. If it still counted after the return, the first of
    // the two taps below would buy as well and 200 gems would be gone instead of 100.
    TapAt(finger, 0.3f);
    TapAt(tab, 1);
    OpenMainScreen(ui(), MainScreenType::Home);
    Run(1);
    const double before = gems();
    TapAt(tab, 0.3f);
    for (int tap = 0; tap < 2; ++tap) TapAt(finger, 0.33f);
    EXPECT_EQ(gems(), before - 100);
}

TEST_F(GemTaps, CollectingTwiceDoesntSkipTheNextMission)
{
    Do("timeline 16");
    Do("companions 2");
    Run(1);
    GameEntity &first = SendOnMission(*this, 0, {0}), &next = SendOnMission(*this, 1, {1});
    // Fixes the next random draw, so that the first mission is surely won and can be collected.
    host::random().Script({0});
    first.missionSkipRef()->isTryBuy(true);
    OpenUniqueView(ui(), kMissionBoardView);
    Run(1);
    ASSERT_TRUE(IsMissionWon(first));
    const host::Vec2 finger = PlaceOf("MissionEntryUiView/NormalButton");
    // Ten taps on the button that collects the reward. Once the first mission is gone, the next
    // one takes its place under the finger and must not be skipped.
    TapOn(finger, 0.5f, 5);
    EXPECT_TRUE(IsMissionRunning(next));
    // The further taps have opened the details of the next mission. They are closed so that the
    // skip button can be tapped on purpose, which does end the mission.
    Tap("MissionDetailsUiView/CloseButton");
    Run(0.7f);
    TapAt(PlaceOf("MissionEntryUiView/SkipButton"), 0.3f);
    EXPECT_FALSE(IsMissionRunning(next));
}

TEST_F(GemTaps, WhoWantsToOpenAMissionThatIsAwayNeitherPaysNorEndsIt)
{
    Do("timeline 16");
    Do("companions 7");
    Run(1);
    // Both views are destroyed and not just closed, so that each try begins with a board as fresh
    // as at its first opening.
    const auto openBoard = [this] {
        TryDestroyUniqueView(ui(), kMissionDetailsView);
        TryDestroyUniqueView(ui(), kMissionBoardView);
        Run(0.1f);
        OpenUniqueView(ui(), kMissionBoardView);
        Run(1);
    };
    openBoard();
    // The places are learned while no mission is away: first the button that opens the details,
    // then the companions to select in them.
    const host::Vec2 open = PlaceOf("MissionEntryUiView/NormalButton");
    TapAt(open, 1);
    std::vector<host::Vec2> cells;
    for (const GameEntity* companion : OwnCompanions(*this))
        cells.push_back(PlaceOf("CompanionSelect/" + companion->companionId()));
    // With both missions away, the same places now belong to other content, and that is where the
    // habitual taps go.
    const GameEntity &first = SendOnMission(*this, 0, {0}), &second = SendOnMission(*this, 1, {1});
    const double before = gems();
    for (const float side : {-kThumbsError, 0.f, kThumbsError})
        for (const host::Vec2 cell : cells) {
            openBoard();
            TapAt(open + host::Vec2{side, 0}, 0.5f);
            // Half a second after the first tap, this one lands where a companion would be
            // selected. It must neither pay for a skip nor end a mission.
            TapAt(cell + host::Vec2{side, 0}, 0.5f);
            ASSERT_TRUE(IsMissionRunning(first) && IsMissionRunning(second)) << cell.x << ", " << cell.y;
        }
    EXPECT_EQ(gems(), before);
}

TEST_F(GemTaps, WhoWantsMissionsOnThePageOfRunesResetsNone)
{
    Do("timeline 16");
    Do("rune 0 1");
    OpenCardTab(ui(), CardTabType::Runes);
    Run(1);
    Tap("RuneCollectionUiView/ResetButton");
    Run(1);
    const host::Vec2 price = PlaceOf("RunesResetUiView/PriceButton");
    // The popup was opened only to learn the place of its price. It is removed so that the taps
    // below open it anew.
    TryDestroyUniqueView(ui(), "RunesResetUiView");
    Run(1);
    const double before = gems();
    TapAt(PlaceOf("RuneCollectionUiView/ResetButton"), 0.5f);
    // The popup has been open for just half a second, so a tap that happens to hit its price must
    // be ignored.
    TapAt(price, 0.5f);
    EXPECT_EQ(gems(), before);
}

TEST_F(GemTaps, NextTapDoesntSkipAMissionStartedAgain)
{
    Do("timeline 16");
    Do("companions 1");
    Run(1);
    GameEntity& mission = SendOnMission(*this, 0, {0});
    OpenUniqueView(ui(), kMissionBoardView);
    Run(1);
    const host::Vec2 finger = PlaceOf("MissionEntryUiView/SkipButton");
    // The mission is aborted and sent again at once, so the skip button returns to the same place
    // under the finger.
    mission.isAbort(true);
    Run(1);
    SendOnMission(*this, 0, {0});
    TapAt(finger, 0.3f);
    // The same entity stands for the mission in both runs, so this checks the second one. The tap
    // right after the start is ignored, and the one a second later skips.
    EXPECT_TRUE(IsMissionRunning(mission));
    Run(0.7f);
    TapAt(finger, 0.3f);
    EXPECT_FALSE(IsMissionRunning(mission));
}

TEST_F(GemTaps, UpgradingUntilCoinsRunOutBuysNoCoinPack)
{
    Tap("BottomUiView/UpgradeTab");
    Run(0.5f);
    Tap("UpgradeTabUiView/Upgrades");
    Run(1);
    // Enough coins for several upgrades, so the money runs out in the middle of the series and the
    // popup opens under the tapping finger.
    Do(host::Format("currency Coins {0}", game().GetEntityWithUpgradeStat(StatType::StrongholdHealth)->price() * 5));
    const double before = gems();
    const host::Vec2 finger = PlaceOf("StrongholdHealth/PriceButton");
    TapOn(finger, 0.2f, 6);
    ASSERT_TRUE(IsOpen("CoinShopPopupUiView"));
    EXPECT_EQ(gems(), before);
    Run(0.7f);
    // Even after a pause of 0.7 seconds, a tap at the place of the upgrade buys nothing, whereas
    // the deliberate tap on another pack does.
    TapAt(finger, 0.7f);
    EXPECT_EQ(gems(), before) << "who wanted food and then health";
    Tap("CoinShopPopupUiView/CoinPack2/Buy");
    EXPECT_EQ(gems(), before - CoinPackPrice(2));
}

TEST_F(GemTaps, NextTapAfterMissingCoinsBuysNone)
{
    OpenUpgradeTab(ui(), UpgradeTabType::Upgrades);
    Run(1);
    Do("currency Coins 0");
    const double before = gems();
    const host::Vec2 lockedUnit = PlaceOf("LockedFrame/PriceButton");
    TapAt(lockedUnit, 1);
    // All three places are measured before the first try, as each try destroys the popup and opens
    // a new one.
    std::vector<host::Vec2> packs;
    for (int i = 0; i < 3; ++i) packs.push_back(PlaceOf(host::Format("CoinShopPopupUiView/CoinPack{0}/Buy", i)));
    for (const host::Vec2 pack : packs) {
        TryDestroyUniqueView(ui(), "CoinShopPopupUiView");
        Run(1);
        // The popup opens with this tap, and 0.65 seconds later the next one on a pack is still
        // too early. It must leave the popup open and the gems untouched.
        TapAt(lockedUnit, 0.65f);
        TapAt(pack, 0.5f);
        EXPECT_TRUE(IsOpen("CoinShopPopupUiView"));
        EXPECT_EQ(gems(), before) << "in earlier ages, the unit's relics were here";
    }
}

TEST_F(GemTaps, WhoMeansACoinPackGetsItAlsoAfterATapThatCameTooEarly)
{
    OpenUpgradeTab(ui(), UpgradeTabType::Upgrades);
    Run(1);
    Do("currency Coins 0");
    const host::Vec2 lockedUnit = PlaceOf("LockedFrame/PriceButton");
    TapAt(lockedUnit, 1);
    const host::Vec2 pack = PlaceOf("CoinShopPopupUiView/CoinPack0/Buy");
    Tap("CoinShopPopupUiView/CloseButton");
    Run(1);
    const double before = gems();
    // The first tap on the pack comes 0.3 seconds after the popup was opened and is ignored. The
    // second, at 0.8 seconds, buys, so exactly one pack is paid.
    TapAt(lockedUnit, 0.3f);
    for (int taps = 0; taps < 2; ++taps) TapAt(pack, 0.5f);
    EXPECT_EQ(gems(), before - CoinPackPrice(0));
}

TEST_F(GemTaps, APriceThatIgnoresATapGoesDownLikeAnyButton)
{
    OpenUpgradeTab(ui(), UpgradeTabType::Upgrades);
    Run(1);
    Do("currency Coins 0");
    Tap("LockedFrame/PriceButton");
    // The popup is still too new to sell anything, so the tap below is one that the price ignores.
    Run(0.3f);
    const host::Object& content = Object("CoinShopPopupUiView/CoinPack0/Buy/Content");
    const host::Vec2 place = content.anchoredPosition();
    TapAt(PlaceOf("CoinShopPopupUiView/CoinPack0/Buy"), 0.05f);
    // The content moves down at once and is back in place 0.15 seconds after the tap, so the
    // player sees that his finger was noticed.
    EXPECT_LT(content.anchoredPosition().y, place.y);
    Run(0.1f);
    EXPECT_EQ(content.anchoredPosition().y, place.y);
}

TEST_F(GemTaps, WhatOpensOverAHabitualPlaceClosesAtOnce)
{
    Do("timeline 16");
    Do("companions 1");
    Do("rune 0 1");
    Run(1);
    SendOnMission(*this, 0, {0});
    const auto expectClosing = [this](const char* opener, const std::string& popup) {
        Run(1);
        Tap(opener);
        // A quarter of a second is too early for a purchase, but closing costs nothing and must
        // work right away.
        Run(0.25f);
        TapAt(PlaceOf(popup + "/CloseButton"), 0.1f);
        EXPECT_FALSE(IsOpen(popup)) << popup;
        Run(1);
    };
    OpenUpgradeTab(ui(), UpgradeTabType::Upgrades);
    Do("currency Coins 0");
    expectClosing("LockedFrame/PriceButton", "CoinShopPopupUiView");
    OpenCardTab(ui(), CardTabType::Runes);
    expectClosing("RuneCollectionUiView/ResetButton", "RunesResetUiView");
    OpenUniqueView(ui(), kMissionBoardView);
    expectClosing("MissionEntryUiView/InfoButton", kMissionDetailsView);
}

TEST_F(GemTaps, EachTapBuysButADoubleClickBuysOnce)
{
    OpenMainScreen(ui(), MainScreenType::Shop);
    Run(1);
    Scroll("ShopUiView/CoinPack0/Buy");
    const double before = gems();
    const host::Vec2 finger = PlaceOf("ShopUiView/CoinPack0/Buy");
    // At 1 and at 0.35 seconds between taps, all 2 * 5 = 10 taps buy a pack.
    for (const float pace : {1.f, 0.35f})
        for (int tap = 0; tap < 5; ++tap) TapAt(finger, pace);
    EXPECT_EQ(gems(), before - 2 * 5 * CoinPackPrice(0));
    // Two taps 0.15 or 0.25 seconds apart are taken as a double click and pay once. The limit thus
    // lies between 0.25 and 0.35 seconds.
    for (const float pace : {0.15f, 0.25f}) {
        const double left = gems();
        TapAt(finger, pace);
        TapAt(finger, 1);
        EXPECT_EQ(gems(), left - CoinPackPrice(0)) << pace;
    }
}

TEST_F(GemTaps, TapOnAListThatStillMovesBuysNothing)
{
    OpenMainScreen(ui(), MainScreenType::Shop);
    Run(1);
    Scroll("ShopUiView/BattleChest/Buy");
    const double before = gems();
    const auto finger = [this] { return PlaceOf("ShopUiView/BattleChest/Buy"); };
    Drag("BattleChest/Info", {0, -100});
    host::Vec2 last;
    // Waits until the button moves less than 2 pixels from one check to the next. The exchange
    // stores the new place and hands back the previous one, so the list is slow but perhaps not
    // yet at rest.
    ASSERT_TRUE(RunUntil(3, [&] { return Distance(std::exchange(last, finger()), finger()) < 2; }));
    // This tap only stops the list. The next one, on the list at rest, buys the chest.
    TapAt(finger(), 0.7f);
    EXPECT_EQ(gems(), before);
    TapAt(finger(), 0.7f);
    EXPECT_EQ(gems(), before - battleChestPrice());
}

TEST_F(GemTaps, AfterATapStopsAListTheNextTapBuys)
{
    const auto finger = [this] { return PlaceOf("ShopUiView/BattleChest/Buy"); };
    OpenMainScreen(ui(), MainScreenType::Shop);
    Run(1);
    Scroll("ShopUiView/BattleChest/Buy");
    const double before = gems();
    Drag("BattleChest/Info", {0, -100});
    // Here the list is tapped right after the drag, while it is still fast. The tap stops it, and
    // 0.45 seconds are enough for the next tap to count.
    TapAt(finger(), 0.45f);
    EXPECT_EQ(gems(), before);
    TapAt(finger(), 0.45f);
    EXPECT_EQ(gems(), before - battleChestPrice());
}

TEST_F(GemTaps, NewPopupsIgnoreEarlyTapsAtAnyFrameRate)
{
    GameEntity& price = game().CreateEntity();
    price.AddCurrencyType(CurrencyType::Coins);
    price.AddPrice(1e6);
    const char* button = "CoinShopPopupUiView/CoinPack0/Buy";
    for (const float frame : {1 / 60.f, 0.3f}) {
        // Frames of 0.3 seconds stand for a very slow phone. There a single frame takes longer
        // than the shorter wait.
        nextFrameSeconds = [=] { return frame; };
        for (const float wait : {0.2f, 0.7f}) {
            const double before = gems();
            OpenCoinsShopPopup(ui(), price);
            // The wait is counted from the moment the button can be seen, since opening the popup
            // takes a varying time at different frame rates.
            ASSERT_TRUE(RunUntil(2, [&] { return IsVisible(button); }));
            Run(wait);
            TapAt(PlaceOf(button), 0.7f);
            // A tap after 0.2 seconds must cost nothing and one after 0.7 must buy the pack, at
            // both frame rates alike.
            EXPECT_EQ(gems(), before - (wait < 0.7f ? 0 : CoinPackPrice(0))) << "frames of " << frame;
            TryDestroyUniqueView(ui(), "CoinShopPopupUiView");
            Run(1);
        }
    }
}

} // namespace
