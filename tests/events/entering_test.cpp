// Entering and leaving an event: by the player's will, at its end, and without a connection.

#include "account/cloud/cloud_save_service.h"
#include "account/operations.h"
#include "app/feature_names.h"
#include "backend/grace_period.h"
#include "currency/currencies.h"
#include "events/lifecycle.h"
#include "home/info_messages.h"
#include "host/data/files.h"
#include "host/data/record.h"
#include "host/scene/input.h"
#include "host/widgets/image.h"
#include "support/event_game.h"

namespace {

// Each test starts from the same main game, lets something happen around an event, and mostly ends
// by checking that the main game is untouched. The race is started by command, as the calendar has
// none on this day.
class EnteringTest : public EventGame {
protected:
    /// The player is far into the main game, and a race runs for an hour.
    EnteringTest()
    {
        Do("battle 4");
        Do("age 2");
        Do("battle 1");
        Do("currency Coins 777");
        SignIn();
        Do("event Race 1");
        // Left open, the panel would lie over the buttons that the tests tap.
        TryCloseCurrentEventPanel(ui());
        // Taken last, so that it contains all of the steps above.
        before_ = mainGame();
    }

    // The whole record as text, so that a change in any of its saved fields shows up in a
    // comparison.
    std::string mainGame() { return host::ToJson(savegame().AgesSavegame); }
    double coins() { return GetCurrencyAmountOwned(game(), CurrencyType::Coins); }
    // Checks the savegame and the live entities separately, because the values of the race could
    // linger in one of them while the other is right. Timeline 2, age 2 and 777 coins are what the
    // constructor has set up.
    void ExpectMainGameAsItWas()
    {
        EXPECT_TRUE(IsGameMode(game(), GameMode::Normal));
        EXPECT_EQ(mainGame(), before_);
        EXPECT_EQ(std::tuple(game().currentTimeLine(), game().currentAge(), coins()), std::tuple(2, 2, 777.));
        EXPECT_TRUE(IsOpen("HomeScreenUiView"));
    }
    // Needs the home screen with nothing over the button. A failing ASSERT leaves just this
    // helper, not the test that called it.
    void StartRaceBattle()
    {
        Tap("StartMatchButton");
        ASSERT_TRUE(RunUntil(1, [&] { return game().isActiveBattle(); }));
    }

    std::string before_;
};

TEST_F(EnteringTest, TheRaceHasItsOwnProgress)
{
    Enter("Race");
    // The race begins at zero, although the main game is far ahead.
    EXPECT_EQ(std::tuple(game().currentTimeLine(), game().currentAge(), coins()), std::tuple(0, 0, 0.));
    Do("age 1");
    Do("currency Coins 5");
    Leave();
    ExpectMainGameAsItWas();

    // After a restart, the race's progress can only come from the savegame.
    Restart();
    Enter("Race");
    EXPECT_EQ(std::tuple(game().currentAge(), coins()), std::tuple(1, 5.));
}

TEST_F(EnteringTest, APanelLetsNoTapThrough)
{
    Enter("Race");
    Tap("EventStrip/Button");
    Run(0.5f);
    // Asks the input and not the view: the button may still be there, but a tap must not get to
    // it.
    EXPECT_FALSE(host::input().IsInReach(Object("TopUiView/Settings/OpenButton")));
}

TEST_F(EnteringTest, CountersHaveTheEventsColours)
{
    const auto counter = [&] {
        const host::Image& pill = *Object("TopUiView/Gems").find<host::Image>();
        // Comparing green with red tells a tinted counter from a plain one without fixing the
        // exact shade.
        return std::pair(pill.sprite.name(), pill.color.g > pill.color.r);
    };
    Enter("Race");
    EXPECT_EQ(counter(), std::pair(std::string("ui/parts/pill-white"), true));
    Leave();
    EXPECT_EQ(counter(), std::pair(std::string("ui/parts/pill"), false));
}

TEST_F(EnteringTest, ATapInTheLastFrameOfARaceChangesNothingInTheMainGame)
{
    Enter("Race");
    // No frame runs between these taps and the end of the race, so both are still pending when the
    // main game returns. Carried out then, they would move its age and timeline.
    game().GetEntityWithFeature(Features::Evolve)->isClaim(true);
    game().currentTimeLineEntity()->isSkip(true);
    StopEvent(*Running("Race"));
    Run(2);
    ExpectMainGameAsItWas();
}

TEST_F(EnteringTest, StepsInARaceKeepTheReportedNumberOfBattlesInTheMainGamesAge)
{
    // This refers to the main game's own record, which stays in the savegame while the race is
    // played. The numbers differ from each other and from zero, so that a reset or a mix-up would
    // show.
    AgeSavegame& age = savegame().AgesSavegame.CurrentAge;
    age.BattlesPlayedInPlayerAge = 3;
    age.BattlesPlayedInEnemyAge = 2;
    Enter("Race");
    game().GetEntityWithFeature(Features::Evolve)->isClaim(true);
    // The evolution has to be carried out before the step to the next timeline is claimed.
    Step();
    game().currentTimeLineEntity()->isClaim(true);
    Step();
    // Proves that the steps have taken place at all; otherwise the next check would mean nothing.
    EXPECT_EQ(game().currentTimeLine(), 1);
    EXPECT_EQ(std::pair(age.BattlesPlayedInPlayerAge, age.BattlesPlayedInEnemyAge), std::pair(3, 2));
}

TEST_F(EnteringTest, WhoStaysInHisTimelineMayStillSkipThoseOfTheRace)
{
    Do("rune all most");
    // The flag is set in the main game before the race is entered, and must not be carried over to
    // the race's timeline.
    game().currentTimeLineEntity()->isDisabled(true); // as its button "Stay" does
    Enter("Race");
    StartRaceBattle();
    Fell(false);
    GoHome();
    EXPECT_TRUE(IsOpen("TimeLineSkipUiView"));
}

TEST_F(EnteringTest, AButtonHeldWhileARaceIsLeftBuysNothingMore)
{
    Enter("Race");
    Do("currency Coins 1e9");
    Do("upgrades");
    Run(1);
    // The pointer goes down and is never lifted, so the button would go on buying for as long as
    // it reacts.
    host::input().PointerDown(PlaceOf("FoodProduction/PriceButton"));
    Run(1);
    Do("leave");
    Run(0.1f);
    const double left = coins();
    // Shows that holding the button did buy something. A purchase after the leave would lower the
    // amount again within the next 0.3 seconds.
    EXPECT_LT(left, 1e9);
    Run(0.3f);
    EXPECT_EQ(coins(), left);
    Run(2);
    ExpectMainGameAsItWas();
}

TEST_F(EnteringTest, EventEndingInABattleDoesntChangeTheMainGame)
{
    Enter("Race");
    StartRaceBattle();
    // The clock passes the end before any timer does, and coins keep coming.
    SetClock("2026-01-05T12:00:00Z");
    Do("currency Coins 9");
    Do("online");
    // Coins are paid in every frame up to the change of mode, to hit the moment of leaving. The
    // loop has to stop there, as later coins would rightly go to the main game and spoil its 777.
    for (int frame = 0; frame < 120 && IsGameMode(game(), GameMode::EventRace); ++frame) Do("currency Coins 10");
    EXPECT_FALSE(game().isBattleSession());
    Run(3);
    ExpectMainGameAsItWas();
    EXPECT_TRUE(IsOpen(EventPanels::RaceResult));
}

TEST_F(EnteringTest, EarningsOfABattleEndWithItsEvent)
{
    SetBattlesCompleted(10);
    Enter("Race");
    StartRaceBattle();
    Run(0.5f);
    Fell(false);
    // The reward must already be on screen, so that the event ends between the battle and the
    // collecting.
    ASSERT_TRUE(RunUntil(8, [&] { return IsOpen("BattleRewardUiView"); }));
    StopEvent(*Running("Race"));
    Run(2);
    // The view has to be gone, not merely closed, or its reward could still be collected in the
    // main game.
    EXPECT_FALSE(GetUniqueView(ui(), "BattleRewardUiView"));
    ExpectMainGameAsItWas();
}

/// Its coins are lost, also in the savegame; shards and skulls count in the main game, too.
TEST_F(EnteringTest, BattleCutOffByItsEventPaysShardsAndSkulls)
{
    constexpr CurrencyType kLasting[]{CurrencyType::RelicShards, CurrencyType::Skulls};
    std::map<CurrencyType, double> before;
    for (const CurrencyType type : kLasting) before[type] = GetCurrencyAmountOwned(game(), type);
    const auto expectPaid = [&] {
        for (const CurrencyType type : kLasting) EXPECT_EQ(GetCurrencyAmountOwned(game(), type), before[type] + 7);
    };
    Enter("Race");
    StartRaceBattle();
    // Every pending reward of the battle is set to 7, coins included, so the same amount must
    // arrive for shards and skulls and be missing for coins.
    for (GameEntity& cache : game().GetGroup(GameMatcher::ActiveBattleReward())) cache.ReplaceCurrencyCache(7);
    StopEvent(*Running("Race"));
    Step();
    // Looked at after a single step, since coins that came into the savegame even briefly could be
    // saved there.
    EXPECT_EQ(mainGame(), before_);
    expectPaid();
    Restart();
    // The amounts now come from the savegame: still 7 more, neither lost nor paid a second time.
    expectPaid();
}

TEST_F(EnteringTest, EventThatEndsDuringItsOverlayIsNotEntered)
{
    Do("enter Race");
    // The race's hour is over while the entering is still under way.
    SetClock("2026-01-05T12:00:00Z");
    Run(2);
    ExpectMainGameAsItWas();
}

/// The time travel takes some seconds, and then shows the ages of the new timeline.
TEST_F(EnteringTest, TimeTravelInARaceThatEndsOpensNoMap)
{
    Enter("Race");
    game().currentTimeLineEntity()->isClaim(true);
    Run(1);
    // Makes sure that the race ends in the middle of the animation. The six seconds after it are
    // enough for the animation to have finished and opened the map.
    ASSERT_TRUE(IsOpen("TimeLineAnimationUiView"));
    StopEvent(*Running("Race"));
    Run(6);
    EXPECT_FALSE(GetUniqueView(ui(), "EvolveMapUiView"));
    ExpectMainGameAsItWas();
}

TEST_F(EnteringTest, AMessageStaysOpenWhenTheRaceEnds)
{
    // The message comes once before the race ends and once just after, when the change back to the
    // main game is still going on.
    for (const bool isOpenAlready : {false, true}) {
        Do("event Race 5");
        Enter("Race");
        if (isOpenAlready) ShowInfoMessage(contexts(), "Hello", "");
        Run(0.2f);
        StopEvent(*Running("Race"));
        Step();
        if (!isOpenAlready) ShowInfoMessage(contexts(), "Hello", "");
        Run(3);
        EXPECT_TRUE(IsVisible("MessagePopupUiView")) << isOpenAlready;
        TryCloseCurrentEventPanel(ui()); // the race, stopped before its time, has begun again
        Step();
        // Tap throws if something covers the button, so this also checks that the message can be
        // reached. It clears the screen for the second round, too.
        Tap("MessagePopupUiView/CloseButton");
        Run(0.5f);
    }
}

/// Collected in the race, its coins would count for the race.
TEST_F(EnteringTest, AMessageOpensOverTheRacesPanel)
{
    OpenEventPanel(ui(), *Running("Race"));
    Run(0.5f);
    // The message is added as an entity of its own, while the race's panel is already open.
    ui().CreateEntity().AddInfoMessage(std::make_shared<InfoMessagePopupData>(
        InfoMessagePopupData{"Hello", "A gift", "Collect", host::DateTimeOffset(DateTimeProvider::UtcNow()), {}}));
    Run(0.5f);
    EXPECT_TRUE(IsVisible("MessagePopupUiView"));
}

TEST_F(EnteringTest, OfflineAnEventEndsAfterThreeMinutesAndTheBattle)
{
    Enter("Race");
    Do("offline");
    ASSERT_TRUE(RunUntil(5, [&] { return game().isOfflineError(); }));
    GameEntity& grace = *game().GetEntityWithFeature("OfflineGracePeriod");
    // The limit is 180 seconds. Starting at 178 leaves time to begin the battle, which takes a
    // second at most, and the three seconds after it pass the limit.
    grace.ReplaceDuration(178);
    StartRaceBattle();
    EXPECT_FALSE(grace.isMaxed());
    Run(3);
    EXPECT_TRUE(grace.isMaxed());
    // The time is up, but the battle holds the popup back.
    EXPECT_FALSE(IsOpen("NoConnectionEventKickPopup"));

    // Both flags are cleared by hand, which ends the battle without a result or a reward screen.
    game().isActiveBattle(false);
    game().isBattleSession(false);
    Run(1);
    EXPECT_TRUE(IsGameMode(game(), GameMode::EventRace)) << "the popup comes first";
    EXPECT_TRUE(IsOpen("NoConnectionEventKickPopup"));
    EXPECT_FALSE(IsOpen("OfflineErrorNoticePopup")) << "it would lie over the other, and both close at once";
    Tap("CloseButton");
    Run(1.2f);
    ExpectMainGameAsItWas();
    EXPECT_FALSE(IsOpen("OfflineErrorNoticePopup")) << "the other popup has just said so";

    Do("online");
    EXPECT_TRUE(RunUntil(5, [&] { return IsOnlineOrWithinGracePeriod(game()); }));
}

TEST_F(EnteringTest, AnHourAwayEndsNoBattle)
{
    // Five hours replace the constructor's single one, so the race is still running at 11:05 and
    // nothing but the long pause could end the battle.
    Do("event Race 5");
    Enter("Race");
    StartRaceBattle();
    engine().Pause(true);
    SetClock("2026-01-05T11:05:00Z");
    engine().Pause(false);
    Run(2);
    EXPECT_TRUE(IsGameMode(game(), GameMode::EventRace) && game().isActiveBattle());
}

TEST_F(EnteringTest, LoggedOutPopupStaysWhenTheEventEnds)
{
    Enter("Race");
    LogOut(contexts());
    ASSERT_TRUE(RunUntil(5, [&] {
        // The file is written in the background, and frames may pass faster than that, so each
        // look waits for the writer first.
        host::fileWriter().Wait();
        return IsOpen("LoggedOutAccountPopupUiView");
    }));
    StopEvent(*Running("Race"));
    Run(2);
    EXPECT_TRUE(IsOpen("LoggedOutAccountPopupUiView"));
    // The popup still covers the screen, so the shop can't be tapped.
    EXPECT_THROW(Tap("BottomUiView/Shop"), std::runtime_error);
}

TEST_F(EnteringTest, AWrongClockLeavesTheEvent)
{
    Enter("Race");
    Do("drift 30");
    Run(2);
    ExpectMainGameAsItWas();
    EXPECT_TRUE(IsOpen("ServerTimeErrorNoticePopup")) << "the popup gives the reason";
}

TEST_F(EnteringTest, AutoBattleEndsWithARaceThatAWrongClockEnds)
{
    Enter("Race");
    StartRaceBattle();
    Tap("ToggleAutoBattleButton");
    // The clock goes wrong while the scene stands still, so that the game finds out during the
    // running battle.
    root().Pause(true);
    Do("drift -30");
    root().Pause(false);
    Run(2);
    TapAndWait("ServerTimeErrorNoticePopup/CloseButton");
    // Long enough for the auto battle to begin another battle, if it were still on.
    Run(7);
    EXPECT_FALSE(game().isActiveBattle());
    ExpectMainGameAsItWas();
}

TEST_F(EnteringTest, AWrongClockOpensNoEvent)
{
    Do("drift -30");
    Run(2);
    // The first notice is closed, so that the one found below must come from the attempt to enter.
    TapAndWait("ServerTimeErrorNoticePopup/CloseButton");
    Enter("Race");
    ExpectMainGameAsItWas();
    EXPECT_TRUE(IsOpen("ServerTimeErrorNoticePopup")) << "the popup gives the reason";

    Do("drift 0");
    Run(2);
    // With the right time the same call succeeds, which shows that the clock alone was the
    // obstacle.
    Enter("Race");
    EXPECT_TRUE(IsGameMode(game(), GameMode::EventRace));
}

/// The notice comes only once in a run of the game.
TEST_F(EnteringTest, TheOfflineNoticeStaysWhenTheRaceEnds)
{
    Enter("Race");
    Do("offline");
    StopEvent(*Running("Race"));
    Run(2);
    // The tap is the check: it throws if the notice has been closed along with the race.
    Tap("OfflineErrorNoticePopup/CloseButton");
}

TEST_F(EnteringTest, ATapOnBattleDoesNotCloseTheOfflineNotice)
{
    Do("offline");
    ASSERT_TRUE(RunUntil(5, [&] { return IsVisible("OfflineErrorNoticePopup"); }));
    Run(0.2f);
    // Touch presses a place whatever lies there, while Tap would refuse a button that is covered.
    Touch(PlaceOf("StartMatchButton"), 1, {});
    Run(0.2f);
    EXPECT_TRUE(IsOpen("OfflineErrorNoticePopup")) << "it had only just opened";
}

TEST_F(EventGame, ASavegameOfSomebodyInAStoryDoesNotLookWeaker)
{
    for (const char* collection : {"cards 4", "skills 1 1", "rune all 1", "item all 5 0"}) Do(collection);
    Run(0.1f);
    const auto strength = [this] {
        // The metadata must describe the main game's collection even while the story's own is in
        // play.
        const CloudSaveMetadata shown = contexts().service.cloudSaveService()->CreateSavegameMetadata();
        return std::pair(shown.AllUnitDamage, shown.AllUnitHealth);
    };
    const auto atHome = strength();
    Do("event Candy 24");
    Enter("Candy");
    EXPECT_EQ(strength(), atHome);
}

TEST_F(EventGame, TheNextStepHasItsBadgesInItsOwnModeOnly)
{
    Do("age 5");
    Do("battle 6"); // the next timeline is open
    Restart();
    AwaitServerTime();
    Do("event Candy 24");
    const auto badges = [this] {
        const auto has = [this](const char* feature) { return game().GetEntityWithFeature(feature)->isNotification(); };
        return std::pair(has(Features::EvolveTab), has(Features::EvolveOnHome));
    };
    EXPECT_EQ(badges(), std::pair(true, true));
    Enter("Candy");
    // The main game's next step is still open, but the story has just begun and has none to offer.
    EXPECT_EQ(badges(), std::pair(false, false));
    Do("battle 1"); // so that the story's next age is open
    Step();
    EXPECT_EQ(badges(), std::pair(true, true));
    OpenUpgradeTab(ui(), UpgradeTabType::Evolution);
    Run(0.5f);
    EXPECT_FALSE(badges().first) << "the player has looked";
    Leave();
    // Looking at the tab in the story has cleared the story's badge and not that of the main game.
    EXPECT_EQ(badges(), std::pair(true, true));
}

/// Who taps the event, "Play" and the cards tab wants the event's skills. In the main game, that tab sells cards.
TEST_F(EventGame, WhoIsUsedToPlayAStoryComesToNoCardsOnOtherDays)
{
    SignIn();
    Do("event Candy 1");
    Run(1);
    // The place is noted while the story's panel is open, because afterwards the player taps there
    // out of habit, whatever is shown.
    const host::Vec2 play = PlaceOf("WeeklyBattleEventPanelUiView/EventEnterButton");
    StopEvent(*Running("Candy"));
    Run(1);

    const auto expectNoCards = [&](const char* panel) {
        Run(0.5f);
        TapAt(PlaceOf("RightStack/EventButton"), 0.5f);
        EXPECT_TRUE(IsVisible(panel));
        TapAt(play, 0.5f);
        TapAt(PlaceOf("BottomUiView/CardTab"), 0.5f);
        EXPECT_FALSE(IsOpen("CardCollectionUiView")) << panel;
    };
    // Three days with three panels: on Monday the race is announced, on Tuesday it runs, and on
    // Thursday the story is announced. In none of them may the same taps lead to the cards.
    expectNoCards("EventRaceWelcomePanel/UpcomingEventContent");
    ComeBackAt("2026-01-06T10:00:00Z");
    expectNoCards("EventRaceWelcomePanel/EventEnterButton");
    ComeBackAt("2026-01-08T10:00:00Z");
    expectNoCards("WeeklyBattleEventPanelUiView/WelcomeText");
}

} // namespace
