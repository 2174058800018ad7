// The bars of the main screen, and what opens from them.

#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/widgets/text.h"
#include "support/progress_test.h"
#include "ui/colors.h"
#include "ui/prefabs.h"

#include <regex>
#include <set>

namespace {

using Bars = ProgressTest;

TEST_F(Bars, NewLanguageTranslatesTheWholeHomeScreenAtOnce)
{
    const auto words = [&] {
        Run(2);
        std::set<std::string> all;
        // Digits are left out, as counters and timers go on between the two looks: "12 m" and "11
        // m" both become " m".
        for (host::Text* text : host::scene().root().findAll<host::Text>())
            if (text->isRunning()) all.insert(std::regex_replace(text->text(), std::regex("[0-9]"), ""));
        return all;
    };
    Do("timeline 2");
    Restart();
    Do("open SettingsMenuView");
    Run(2);
    Do("open LanguageSelectionUiView");
    Run(0.5f);
    Tap("List/de");
    Run(0.5f);
    Tap("SettingsMenuView/CloseButton");
    const std::set<std::string> atOnce = words();
    // The restart builds all screens in the new language. A text that had missed the switch would
    // be in the first set only.
    Restart();
    EXPECT_EQ(atOnce, words());
}

TEST_F(Bars, SharedBadgeShowsWhileAnyOfItsFeaturesNotifies)
{
    Do("timeline 1");
    Run(2);
    const host::Object& badge = *Object("SlayerSeasonEventBubble").FindChild("Badge");
    // Ends with both off again, so that a badge that stays on once it was shown fails as well.
    for (const auto& [season, quests] : {std::pair{false, false}, {true, false}, {false, true}, {false, false}}) {
        game().GetEntityWithFeature(Features::SlayerSeason)->isNotification(season);
        game().GetEntityWithFeature(Features::SlayerSeasonQuests)->isNotification(quests);
        Step();
        EXPECT_EQ(badge.isActive(), season || quests);
    }
}

TEST_F(Bars, ABadgeBelongsToItsButton)
{
    Do("timeline 1");
    Run(2);
    game().GetEntityWithFeature(Features::Shop)->isNotification(true);
    Step();
    for (const std::string button : {"BottomUiView/Shop/Button", "LeftStack/Wheel"}) {
        const host::Rect badge = RectOnScreen(Object(button + "/Badge"));
        // Looks near the edge of the badge instead of its middle. The button itself has to be
        // found there, not the badge or something behind it.
        EXPECT_EQ(host::input().ButtonAt({badge.center().x, badge.y + 5}), &Object(button))
            << "also where the badge sticks out";
    }
}

TEST_F(Bars, AfterABattleTheBadgeForAffordableUpgradesComesBack)
{
    const GameEntity& upgrades = Feature(Features::Upgrade);
    Do("currency Coins 5000");
    Do("upgrades");
    Run(0.5f);
    TapAndWait("BottomUiView/Home");
    // The page has been visited, so the badge is off although the coins are still unspent. Only
    // thus does the check at the end show that the battle brought it back.
    EXPECT_FALSE(upgrades.isNotification());
    StartBattle();
    Fell(true);
    GoHome();
    Run(0.1f);
    EXPECT_TRUE(upgrades.isNotification());
}

TEST_F(Bars, BadgesNodTogetherWheneverTheyAppear)
{
    Do("timeline 1");
    Run(2);
    Feature(Features::Shop).isNotification(true);
    // The second badge appears 1.3 seconds after the first. If each started its own movement then,
    // the two would be out of step.
    Run(1.3f);
    Feature(Features::SlayerSeason).isNotification(true);
    Step();
    bool nods = false;
    for (int frame = 0; frame < 300; ++frame) {
        Step();
        const float degrees = Object("BottomUiView/Shop/Button/Badge").rotation();
        nods |= degrees != 0;
        ASSERT_NEAR(Object("SlayerSeasonEventBubble/Badge").rotation(), degrees, 0.1f) << frame;
    }
    // Two badges that never move would also agree in every frame.
    EXPECT_TRUE(nods);
}

TEST_F(Bars, APageSlidesUpWhenItOpens)
{
    Do("timeline 1");
    Run(2);
    // The shop is opened, left and opened again, with a single frame for each. So the slide has to
    // start afresh even if the last one was cut short.
    for (const MainScreenType screen : {MainScreenType::Shop, MainScreenType::UpgradeTab, MainScreenType::Shop}) {
        OpenMainScreen(ui(), screen);
        Step();
    }
    EXPECT_LT(Object("ShopUiView").anchoredPosition().y, -10);
    Run(0.2f);
    EXPECT_EQ(Object("ShopUiView").anchoredPosition(), host::Vec2());
}

TEST_F(Bars, OpenPagesCloseWhenABattleBegins)
{
    Do("timeline 14");
    Run(1.5f);
    for (const MainScreenType screen : {MainScreenType::CardTab, MainScreenType::UpgradeTab}) {
        OpenMainScreen(ui(), screen);
        Run(0.5f);
        // Makes sure that a page was open at all, or the check after the start of the battle would
        // prove nothing.
        ASSERT_TRUE(ui().hasCardTabType() || ui().hasUpgradeTabType());
        StartBattle(DungeonType::Stories);
        EXPECT_FALSE(ui().hasCardTabType() || ui().hasUpgradeTabType());
        Fell(true);
        GoHome();
        Run(1.1f);
        // Closes what is open after the dungeon, so that the second page starts from the plain
        // home screen.
        Tap("StoriesDetailsUiView/CloseButton");
    }
}

TEST_F(Bars, ABadgeIsSmallInItsFirstFrame)
{
    Do("timeline 1");
    Run(2);
    const host::Object& badge = *Object("SlayerSeasonEventBubble").FindChild("Badge");
    GameEntity& season = *game().GetEntityWithFeature(Features::SlayerSeason);
    // Switched off first, so that switching it on is a new appearance. The scale read in between
    // is the one it has to return to within a second.
    season.isNotification(false);
    Step();
    const float size = badge.scale().x;
    season.isNotification(true);
    Step();
    EXPECT_LT(badge.scale().x, 0.5f * size);
    Run(1);
    EXPECT_FLOAT_EQ(badge.scale().x, size);
}

TEST_F(Bars, TheTutorialHandStartsLargeAndOpaque)
{
    StartBattle();
    // Stops at the first frame that shows the hand, so the checks below see it before it has
    // shrunk or faded. The 30 seconds are only a limit.
    ASSERT_TRUE(RunUntil(30, [&] { return IsVisible("UnitBuyUiView/TutorialIndicator"); }));
    const host::Object& hand = Object("UnitBuyUiView/TutorialIndicator/Arrow");
    EXPECT_GT(hand.scale().x, 4);
    EXPECT_EQ(hand.get<host::Graphic>()->color.a, 1);
}

TEST_F(Bars, TheTutorialHandsDontCoverTheBattleButton)
{
    constexpr int kFramesOfABounce = 42;
    Do("timeline 2");
    Do("currency Gems 1000");
    Run(1.5f);
    // Looks at each frame of one bounce, as the hands might reach the button only at their
    // furthest point.
    for (int frame = 0; frame < kFramesOfABounce; ++frame, Step())
        for (const char* hand : {"UpgradeTab/TutorialIndicator/Arrow", "CardTab/TutorialIndicator/Arrow"}) {
            // A hidden hand would cover nothing and pass without a test.
            ASSERT_TRUE(IsVisible(hand));
            ASSERT_FALSE(Object(hand).worldRect().Overlaps(Object("StartMatchButton").worldRect())) << hand;
        }
}

TEST_F(Bars, TutorialHandLeadsToTheFirstNewAgeOnly)
{
    // Wins a battle, goes home and tells whether the hand points at the upgrades there.
    const auto win = [&] {
        StartBattle();
        Fell(false);
        Run(5);
        Tap("BattleRewardUiView/ExitButton");
        GoHome();
        Run(1.5f);
        return IsVisible("BottomUiView/UpgradeTab/TutorialIndicator");
    };
    game().GetEntityWithUpgradeStat(StatType::FoodProduction)->ReplaceLevel(1);
    // One short of the unlock, so that the first win reaches it.
    SetBattlesCompleted(BattleCountUnlocks::Evolution - 1);
    EXPECT_TRUE(win());
    Tap("BottomUiView/UpgradeTab");
    Run(0.5f);
    // Takes the new age, so that the second win happens with the first evolution already done.
    Tap("FreeButton");
    Run(3);
    Tap("EvolveMapUiView/ContinueButton");
    Run(1);
    EXPECT_FALSE(win()) << "only the first new age has a hand";
}

TEST_F(Bars, TutorialHandLeadsToTheSecondTimeline)
{
    const auto seesHand = [&] { return IsVisible("BottomUiView/UpgradeTab/TutorialIndicator"); };
    SetBattlesCompleted(BattleCountUnlocks::Evolution);
    Do("age 5");
    Do("battle 5");
    Run(1);
    game().GetEntityWithFeature(Features::Relics)->isTutorial(false); // they have a hand of their own
    Step();
    // No hand before the battle, so it is the win that brings it.
    EXPECT_FALSE(seesHand());
    StartBattle();
    Fell(false);
    GoHome();
    Run(1);
    EXPECT_TRUE(seesHand());
    // Once the player is in the next timeline, the hand has done its work and must be gone.
    Do("timeline 1");
    Tap("BottomUiView/Dungeons");
    Run(1);
    EXPECT_FALSE(seesHand());
}

TEST_F(Bars, InAnEventScreensHaveItsColours)
{
    Do("timeline 7");
    Do("currency SkillPotions 8");
    Do("event Candy 24");
    Run(2);
    Do("enter Candy");
    Run(3);
    const UiColorConfig& candy = game().uiColorConfigs()->Candy;
    EXPECT_EQ(Object("BottomUiView/Leave/Background").get<host::Graphic>()->color, candy.UiBackground);
    // Added by hand to check its colour, without playing until the game would show it.
    const host::Object& evolve = AddPrefab(ui().CreateEntity(), "EvolveOnHomeUiView");
    EXPECT_EQ(evolve.FindChild("Disc")->get<host::Graphic>()->color, candy.ButtonActive);
    Tap("BottomUiView/CardTab");
    Run(1);
    EXPECT_EQ(Object("Package1/PriceButton/Face").get<host::Graphic>()->color, candy.ButtonActive);
    Tap("BottomUiView/Shop");
    Run(1);
    EXPECT_EQ(Object("ShopUiView/CoinPack0").get<host::Graphic>()->color, candy.UiBackgroundHighlight);
    Tap("BottomUiView/Home");
    Run(1);
    Tap("StartMatchButton");
    Run(2);
    const auto& autoBattle = *Object("ToggleAutoBattleButton/Face").get<host::Graphic>();
    EXPECT_EQ(autoBattle.color, candy.ButtonActive);
    // On and off again: the face has to go back to the colour of the event, not to that of the
    // normal game.
    Tap("ToggleAutoBattleButton");
    Run(0.5f);
    Tap("ToggleAutoBattleButton");
    EXPECT_EQ(autoBattle.color, candy.ButtonActive) << "switched off again";
}

TEST_F(Bars, KeepClearOfANotch)
{
    // The area begins 60 above the lower edge and is 2240 high, which leaves 2400 - 60 - 2240 =
    // 100 at the top. The expected 80 and 48 are these two margins times 0.8, the scale from
    // pixels to units of the interface.
    host::engine().SetSafeArea({0, 60, 1200, 2240});
    host::engine().SetScreenSize(1200, 2400);
    Step();
    EXPECT_EQ(Object("SafeAreaParent").parent()->offsetMax().y, -80);
    EXPECT_EQ(ui().safeArea().BottomPadding, 48);
}

TEST(Tablets, HaveAWiderPurseAndBattleCornersFurtherInside)
{
    struct Case {
        int width;
        float purse, corner;
    };
    // 1152 by 2048 has the 9:16 shape of a phone and shows the usual layout; 1536 by 2048 is a 3:4
    // tablet. The size is an option given at the start, so each case needs a game of its own.
    for (const Case& c : {Case{1152, 330, 0}, Case{1536, 420, -175}}) {
        host::Options options = HeadlessGame::Seeded(1);
        options.width = c.width;
        options.height = 2048;
        HeadlessGame game(options);
        game.RunToHomeScreen();
        game.Run(1.5f);
        EXPECT_EQ(game.Object("Purse/Coins").size().x, c.purse);
        game.Tap("StartMatchButton");
        game.Run(2);
        EXPECT_NEAR(game.Object("TopRightUiView").anchoredPosition().x, c.corner, 0.01f);
    }
}

} // namespace
