/*
 * Plays a whole running game through a timed story event and checks that the story and the main
 * game don't leak into each other. The fixture gives the main game a known progress, sets the
 * clock to a day of the story and restarts. Tests then enter the story, fight or complete quests,
 * let some time run, and read entities or the rectangles of objects on screen. Most changes are
 * requests that the game handles in later frames, so the time run after a call belongs to that
 * call. Clock, restarts and pauses decide whether the story is still on.
 */
#include "analytics/content_tracker.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/earnings/earnings.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "config/event_quest_config.h"
#include "config/fortune_wheel_config.h"
#include "currency/currencies.h"
#include "events/badges/badge_looks.h"
#include "events/entering.h"
#include "events/lifecycle.h"
#include "events/panels.h"
#include "events/story/story_quests.h"
#include "events/story/views/quest_row.h"
#include "host/draw/icons.h"
#include "host/engine.h"
#include "rewards/reward_rules.h"
#include "rewards/rewards.h"
#include "stats/stat_tree.h"
#include "support/running_game.h"
#include "ui/popup.h"
#include "ui/scrolling.h"

namespace {

/// A player who is far ahead of the story in the main game, on the first day of Candy.
class StoryTest : public RunningGame {
protected:
    StoryTest()
    {
        // ExpectMainGameUntouched repeats the numbers set here (timeline 2, age 2, battle 3, 777
        // Coins, level 40) and expects unit 2 to be unlocked, so change both together.
        Do("timeline 2");
        Do("age 2");
        Do("battle 3");
        Do("currency Coins 777");
        for (const int32_t unit : {1, 2}) game().GetEntityWithUnitProxy(unit)->isClaim(true);
        for (const StatType stat : {StatType::FoodProduction, StatType::StrongholdHealth})
            game().GetEntityWithUpgradeStat(stat)->ReplaceLevel(40);
        // Gives the game a frame to handle the claims and levels before the clock moves and the
        // game restarts.
        Step();
        SetClock("2026-01-09T20:00:00Z");
        ComeBack();
    }
    // Restarts the game as if the player had been away for the given time. Without an argument no
    // time passes, which tests only what is saved and loaded.
    void ComeBack(host::TimeSpan away = {})
    {
        Restart(away);
        Run(1);
    }
    void Enter()
    {
        // An event panel may have opened by itself after a restart, so it's closed before
        // entering.
        TryCloseCurrentEventPanel(ui());
        EnterEvent(contexts(), story());
        Run(1.5f);
    }
    void StartStoryBattle()
    {
        // A failed ASSERT in a helper leaves only the helper. The test itself goes on, so later
        // failures may just follow from this one.
        ASSERT_TRUE(TryStartABattle(contexts(), GameMode::EventStory));
        Run(0.1f);
    }
    // Needs a running battle. The reward view is removed and the rewards are collected by direct
    // calls instead of taps, and this has to come before going home.
    void WinBattle()
    {
        Fell(false);
        Run(4);
        TryDestroyUniqueView(ui(), "BattleRewardUiView");
        CollectBattleRewards(game());
        GoHome();
    }
    // Needs a running battle in which the victory will leave exactly two banners up. The count is
    // asserted first, since the loop would otherwise pass with no banner to compare.
    void ExpectVictoryInSight()
    {
        Fell(false);
        Run(1.5f);
        const std::vector<EventRewardVisual*> banners = ui().safeAreaParent()->findAll<EventRewardVisual>();
        ASSERT_EQ(banners.size(), 2u);
        const host::Rect victory = Object("BattleOutcomeUiView/Victory").worldRect();
        for (const EventRewardVisual* banner : banners) EXPECT_FALSE(banner->object().worldRect().Overlaps(victory));
    }
    /// As when a battle earns them.
    void ReceiveCoins(double amount)
    {
        // This entity reports a receipt but doesn't raise the balance: one test reports 5000 Coins
        // in the main game and still expects to own 777. Callers have to run a frame or more
        // before quests can count it.
        GameEntity& coins = game().CreateEntity();
        coins.AddCurrencyReceived(amount);
        coins.AddCurrencyType(CurrencyType::Coins);
    }
    // Enters the story, lets the given time pass while the game is closed, then completes the
    // quests. The time decides about prestige: after 29 minutes a request for it succeeds, after
    // 31 it doesn't.
    void Finish(host::TimeSpan after)
    {
        Enter();
        ComeBack(after);
        Enter();
        Do("story-quests");
        Run(5);
    }

    // Looked up anew on each call, so it also works after a restart. It dereferences without a
    // check and therefore needs a story event to exist.
    GameEntity& story() { return *TryGetStoryEventEntity(game()); }
    // Gives the index() of each quest whose reward was collected, in the order of StoryQuestsOf. A
    // quest that is complete but not yet collected doesn't appear.
    std::vector<int32_t> collected()
    {
        std::vector<int32_t> places;
        for (const GameEntity* quest : StoryQuestsOf(story()))
            if (quest->isApply()) places.push_back(quest->index());
        return places;
    }
    double gems() { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); }
    double enemyDamage() { return GetTotalMultiplier(game(), OfUnit(StatType::UnitDamageMultiplier, 0, false)); }
    // Call it only after the player has left the story, as the mode must be Normal. An enemy
    // damage of 1 means that no multiplier is left over; a Hard run has 1.5.
    void ExpectMainGameUntouched()
    {
        EXPECT_EQ(game().gameMode(), GameMode::Normal);
        EXPECT_EQ(std::tuple(game().currentTimeLine(), game().currentAge(), game().maxBattle()), std::tuple(2, 2, 3));
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 777);
        EXPECT_EQ(game().GetEntityWithUpgradeStat(StatType::FoodProduction)->level(), 40);
        EXPECT_FALSE(game().GetEntityWithUnitProxy(2)->isLocked());
        EXPECT_EQ(enemyDamage(), 1);
    }
    /// In the frame in which the player begins a battle, it turns out that the story isn't running at this time.
    void ExpectNoBattleAt(const char* utc)
    {
        Enter();
        // The clock changes during a pause and no time is run after it, so the battle is requested
        // before the game has had a chance to react to the new time.
        engine().Pause(true);
        SetClock(utc);
        engine().Pause(false);
        // The request itself is accepted even though the story isn't on. The refusal comes later:
        // for two seconds no battle may begin, and the player must end up in the main game.
        ASSERT_TRUE(TryStartABattle(contexts(), GameMode::EventStory));
        EXPECT_FALSE(RunUntil(2, [&] { return game().isBattleSession(); }));
        ASSERT_TRUE(IsGameMode(game(), GameMode::Normal));
    }
};

/// It began while the clock was ahead.
TEST_F(StoryTest, AStoryThatHasNotBegunAfterAllBeginsNoBattle) { ExpectNoBattleAt("2026-01-01T06:00:00Z"); }

/// Else the player would stay in a story that refuses each battle.
TEST_F(StoryTest, AClockThatIsSetEndsAStoryOfflineToo)
{
    Enter();
    // Comes before the change of the clock, so the story has to end without a connection.
    Do("offline");
    SetClock("2026-01-12T06:00:00Z");
    EXPECT_TRUE(RunUntil(2, [&] { return IsGameMode(game(), GameMode::Normal); }));
}

TEST_F(StoryTest, AStoryThatHasEndedBeginsNoBattle)
{
    ExpectNoBattleAt("2026-01-12T06:00:00Z");
    // The player is back in the main game by now, and a request made from there must not lead to a
    // battle either.
    ASSERT_TRUE(TryStartABattle(contexts(), GameMode::EventStory)) << "a request that has waited too long";
    Run(0.1f);
    EXPECT_FALSE(game().isBattleSession());
}

/// For example a message, or the result of a race.
TEST_F(StoryTest, NoBattleBeginsUnderAPopupThatJustOpened)
{
    for (const bool isInStory : {false, true}) {
        isInStory ? Enter() : TryCloseCurrentEventPanel(ui());
        Run(0.5f);
        // Measured before the popup opens, so that both rounds of taps hit the same spot.
        const host::Vec2 place = PlaceOf("StartMatchButton");
        OpenUniqueView(ui(), "SettingsMenuView");
        // A single frame, so the taps arrive while the popup has only just opened.
        Step();
        TapBoth(place, place);
        Run(0.5f);
        EXPECT_FALSE(game().isBattleSession()) << isInStory;
        Tap("SettingsMenuView/CloseButton");
        Run(0.5f);
        // The same taps must work once the popup is closed. This shows that the popup stopped them
        // before, not a wrong place.
        TapBoth(place, place);
        Run(0.1f);
        ASSERT_TRUE(game().isBattleSession()) << isInStory;
        Fell(true);
        GoHome();
    }
}

TEST_F(StoryTest, NothingOfTheMainGameCountsForItsQuests)
{
    ReceiveCoins(5000);
    // Lets the receipt be handled while the main game is still on; only then does the player enter
    // the story.
    Step();
    Enter();
    ExitEvent(contexts(), &story());
    Run(1.5f);
    EXPECT_EQ(collected(), std::vector<int32_t>{});
    ExpectMainGameUntouched();
}

TEST_F(StoryTest, ItsUpgradesOpenThoughTheMainGameCanTravel)
{
    // Moves the main game beyond the fixture's age 2 and battle 3 before entering, because its
    // progress must not decide which tab opens in the story.
    Do("age 5");
    Do("battle 6");
    Enter();
    OpenUpgradeTab(ui());
    EXPECT_EQ(ui().upgradeTabType(), UpgradeTabType::Upgrades);
}

TEST_F(StoryTest, SeasonBegunDuringAStoryCanGiveRings)
{
    Do("timeline 30");
    Step();
    Enter();
    // Asked inside the story, yet the answer has to follow timeline 30 of the main game.
    EXPECT_TRUE(IsRewardTypeUnlocked(*CreateReward(contexts(), {"companionitem-copper_ring", 1})));
}

TEST_F(StoryTest, DayBegunDuringAStorySetsMainGameTargets)
{
    const auto beginDay = [&] {
        game().GetEntityWithFeature(Features::Tasks)->isNewDay(true);
        Run(0.1f);
    };
    // Takes the first task as a sample, and 0 if there is none.
    const auto target = [&] {
        const GameEntity* task = game().GetGroup(GameMatcher::Task()).first();
        return task ? task->taskMaxProgress() : 0;
    };
    beginDay();
    const double atHome = target();
    Enter();
    // This day begins inside the story but is read after leaving it, and must give the same target
    // as the day begun at home.
    beginDay();
    ExitEvent(contexts(), &story());
    Run(1.5f);
    EXPECT_EQ(target(), atHome);
}

TEST_F(StoryTest, VictoryDoesNotCountAgainInTheMainGame)
{
    Enter();
    StartStoryBattle();
    WinBattle();
    ExitEvent(contexts(), &story());
    Run(1.5f);
    EXPECT_FALSE(GetUniqueView(ui(), "AccountPopupUiView")) << "a counted victory would open its reminder";
}

TEST_F(StoryTest, ItsBattlesHaveWavesUnitsAndAnEnd)
{
    Enter();
    StartStoryBattle();
    // The explicit auto& returns the group itself; a plain lambda would deduce a value and copy
    // it.
    const auto units = [&](const ecs::Matcher& side) -> auto&
    {
        return game().GetGroup(ecs::AllOf(GameMatcher::UnitConfig(), GameMatcher::Unit(), side));
    };
    // A unit can be requested only when there is enough food, which takes a while to gather.
    ASSERT_TRUE(RunUntil(30, [&] { return game().GetEntityWithUnitSpawnProxy(0)->isEnoughFood(); }));
    game().GetEntityWithUnitSpawnProxy(0)->isTrySpawn(true);
    Run(0.1f);
    // Compared by address below, which proves that the unit comes from the story's own timeline
    // and not from that of the main game.
    const UnitConfig* first = StoryConfigOf(story()).TimeLineConfig.Ages[0]->Units[0].get();
    ASSERT_EQ(units(GameMatcher::Player()).size(), 1u);
    EXPECT_EQ((*units(GameMatcher::Player()).begin()).unitConfig(), first);
    ASSERT_GE(units(GameMatcher::Enemy()).size(), 1u);
    EXPECT_EQ((*units(GameMatcher::Enemy()).begin()).reward()->rewardAmount(), 12);
    WinBattle();
    // Still read inside the story: its first victory brings its own progress to 1, while the main
    // game stands at 3.
    EXPECT_EQ(game().maxBattle(), 1);
    EXPECT_EQ(collected(), std::vector{3});
    EXPECT_EQ(GetDescription(story(), *StoryQuestsOf(story())[0]), "Send out units 1/6");
}

TEST_F(StoryTest, EveryStoryHasItsIconsAndItsWheel)
{
    for (const std::string_view story : EventNames::EventStories) {
        const std::string name(story);
        Do("event " + name + " 30");
        TryCloseCurrentEventPanel(ui());
        Do("open WeeklyBattleEventPanelUiView");
        // Each story needs two sprites, one with its name and one with "Food" appended to it.
        for (const std::string& icon : {name, name + "Food"})
            EXPECT_TRUE(host::FindIcon("sprite", icon)) << "icons.tsv lacks the sprite " << icon;
        EXPECT_TRUE(std::ranges::count(game().fortuneWheelConfig()->EventWheelsConfigs, name, &WheelConfig::EventName))
            << "FortuneWheelConfig lacks " << name;
    }
}

TEST_F(StoryTest, AQuestPaysOnceAndProgressSurvivesARestart)
{
    double due = gems();
    // Works out the expected gems before anything is paid. It relies on the first reward of these
    // three quests being gems.
    for (const size_t quest : {1, 2, 4}) due += StoryQuestsOf(story())[quest]->rewards().front()->rewardAmount();
    Enter();
    // Two receipts must add up: 1000 + 240 = 1240, shown below as 1.24k of 2k.
    ReceiveCoins(1000);
    ReceiveCoins(240);
    Run(0.2f);
    game().GetEntityWithUpgradeStat(StatType::FoodProduction)->ReplaceLevel(9);
    game().GetEntityWithUnitProxy(1)->isClaim(true);
    Run(0.2f);
    EXPECT_EQ(collected(), (std::vector{1, 2, 4}));
    ComeBack();
    Enter();
    // Equality catches both a reward that is paid again after the restart and one that is lost.
    EXPECT_EQ(gems(), due);
    EXPECT_EQ(story().count(), 3);
    EXPECT_EQ(GetDescription(story(), *StoryQuestsOf(story())[5]), "Collect 1.24k/2k Sweets");
}

TEST_F(StoryTest, TheBannerOfTheLastQuestIsNotHiddenByThatForAll)
{
    Enter();
    const std::vector<GameEntity*> quests = StoryQuestsOf(story());
    // Leaves the last two quests open: the last ordinary one and the one for completing all. With
    // 16 quests, i would run from 0 to 13. Adding to i also avoids an unsigned underflow in size()
    // - 2.
    for (size_t i = 0; i + 2 < quests.size(); ++i) quests[i]->isComplete(true);
    // Time for the earlier banners to go, so that just the last two are counted below.
    Run(5);
    quests[quests.size() - 2]->isComplete(true);
    Run(1);
    std::vector<host::Rect> banners;
    for (const EventRewardVisual* banner : ui().safeAreaParent()->findAll<EventRewardVisual>())
        banners.push_back(banner->object().worldRect());
    ASSERT_EQ(banners.size(), 2u);
    EXPECT_FALSE(banners[0].Overlaps(banners[1]));
}

TEST_F(StoryTest, TheBannerOfAQuestDoesNotFollowThePlayerOutOfTheStory)
{
    Enter();
    StoryQuestsOf(story())[0]->isComplete(true);
    Run(0.2f);
    // Makes sure there is a banner to lose; without it the check at the end would prove nothing.
    ASSERT_TRUE(ui().safeAreaParent()->find<EventRewardVisual>());
    Do("leave");
    Run(1);
    ASSERT_TRUE(IsGameMode(game(), GameMode::Normal));
    EXPECT_FALSE(ui().safeAreaParent()->find<EventRewardVisual>());
}

TEST_F(StoryTest, ABannerRightBeforeAVictoryLeavesItInSight)
{
    Enter();
    StartStoryBattle();
    // This banner and the one for the quest that the victory completes are the two that
    // ExpectVictoryInSight counts.
    StoryQuestsOf(story())[0]->isComplete(true);
    Run(1);
    ExpectVictoryInSight();
}

TEST_F(StoryTest, TheLastVictoryIsNotHiddenByTheBannerForAllQuests)
{
    Enter();
    StartStoryBattle();
    for (GameEntity* quest : StoryQuestsOf(story())) {
        // The quest for the base of the current battle stays open, as does the one for all quests.
        // Felling the enemy then completes both at once. The battle must already be running,
        // because currentBattle() is read here.
        const bool isVictory = quest->eventQuestType() == EventQuestType::DestroyBase &&
                               quest->eventQuestConfig()->AgeIdx == game().currentBattle();
        if (!isVictory && quest->eventQuestType() != EventQuestType::CompleteAllQuests) quest->isComplete(true);
    }
    Run(5);
    ExpectVictoryInSight();
}

TEST_F(StoryTest, ItsPanelShowsTheFirstQuestEvenWhenDone)
{
    constexpr size_t kCollected = 9;
    const std::vector<GameEntity*> quests = StoryQuestsOf(story());
    for (size_t i = 0; i < kCollected; ++i) {
        // Marked as collected before it is marked as complete, so the quest is never complete with
        // its reward still due.
        quests[i]->isApply(true);
        quests[i]->isComplete(true);
    }
    Run(0.1f);
    TryCloseCurrentEventPanel(ui());
    Run(0.1f);
    AwaitTurn(OpenEventPanel(ui(), story()), 0.5f);
    Run(1.5f);
    const host::Object& list = Object("WeeklyBattleEventPanelUiView/EventRewardsOverview");
    const std::vector<EventRewardVisual*> rows = list.findAll<EventRewardVisual>();
    EXPECT_TRUE(IsFullyInsideRectTransform(rows.front()->object(), list));
}

TEST_F(StoryTest, OnATallScreenEnterLiesBelowTheBattleButton)
{
    TryCloseCurrentEventPanel(ui());
    host::engine().SetScreenSize(540, 1170);
    Run(0.5f);
    // Taken after the new screen size has settled but before the panel opens. On screen y grows
    // downwards, so "below" means a larger y.
    const host::Rect battle = RectOnScreen(Object("StartMatchButton"));
    OpenEventPanel(ui(), story());
    Run(1);
    EXPECT_GE(RectOnScreen(Object("WeeklyBattleEventPanelUiView/EventEnterButton")).y, battle.y + battle.h);
}

TEST_F(StoryTest, ItsPanelOpensAtOnceWhenNoResultIsDue)
{
    // Not ComeBack, which would run another second and hide a delay of the panel.
    Restart();
    Run(0.3f);
    EXPECT_TRUE(IsVisible("WeeklyBattleEventPanelUiView/CloseButton"));
}

TEST_F(StoryTest, RewardsGrowWithPrestigeAndStayRound)
{
    const EventQuestConfig& fiftyGemsAndAChest = StoryConfigOf(story()).Quests[13];
    // Multiplier, gems, chests. Gems come in steps of 5: 50 * 1.28 = 64 gives 65. Halves go to the
    // even step: 50 * 0.25 = 12.5 is 2.5 steps and gives 10, while 50 * 0.35 = 17.5 is 3.5 steps
    // and gives 20. Chests are rounded to whole ones, so 1.6 gives 2 and 0.35 gives none.
    const std::array<double, 3> cases[]{{1, 50, 1}, {1.28, 65, 1}, {1.6, 80, 2}, {0.25, 10, 0}, {0.35, 20, 0}};
    for (const auto& [multiplier, gems, chests] : cases) {
        const GameEntity& quest = CreateQuest(game(), fiftyGemsAndAChest, story(), multiplier);
        EXPECT_EQ(quest.rewards()[0]->rewardAmount(), gems) << multiplier;
        EXPECT_EQ(quest.rewards()[1]->rewardAmount(), chests) << multiplier;
    }
}

TEST_F(StoryTest, AStoryThatEndsDuringItsBattleLeavesNothingBehind)
{
    // Of these 15 seconds, coming back takes 1, entering 1.5 and starting the battle 0.1. The
    // story thus ends about 12 seconds into the 20 that the battle is left to run.
    SetClock(host::DateTime(story().endTimeRef().EndTimeUtc - host::TimeSpan::Seconds(15)).text());
    ComeBack();
    Enter();
    StartStoryBattle();
    Run(20);
    ExpectMainGameUntouched();
    EXPECT_FALSE(game().isBattleSession());
    EXPECT_EQ(game().GetGroup(GameMatcher::EventQuest()).size(), 0u);
    EXPECT_TRUE(contexts().service.contentTrackingService()->Save().SavedContentData.empty());
}

TEST_F(StoryTest, AHarderRunThatEndsWhilePlayedLeavesNoStrongerEnemies)
{
    Finish(host::TimeSpan::Minutes(29));
    story().isTryPrestige(true);
    Run(3);
    Enter();
    const auto enemyCriticals = [&] {
        return GetStatChance(game(), {StatType::CriticalChance, StatLayerType::All, 1});
    };
    // Shows that the harder run does strengthen the enemies, so that the 0 at the end means
    // something.
    ASSERT_GT(enemyCriticals(), 0);
    engine().Pause(true);
    SetClock("2026-01-13T10:00:00Z");
    engine().Pause(false);
    Run(2);
    ExpectMainGameUntouched();
    EXPECT_EQ(enemyCriticals(), 0);
}

TEST_F(StoryTest, AStoryThatEndsAsItsLastQuestIsCollectedKeepsItsBadge)
{
    Enter();
    Do("story-quests");
    ASSERT_TRUE(RunUntil(5, [&] { return story().isComplete(); }));
    // Stops the event as soon as the story is complete, leaving no extra time to record the win.
    // The restart below then checks that it was saved.
    StopEvent(story());
    Run(2);
    ComeBack();
    EXPECT_TRUE(GetBestStoryEventWin(game(), EventNames::Candy));
}

TEST_F(StoryTest, WhoLeavesForDaysAsTheLastQuestIsDoneHasTheBadgeAtOnce)
{
    const auto bonus = [&] { return GetTotalMultiplier(game(), {StatType::StrongholdHealth}); };
    const double before = bonus();
    Enter();
    Do("story-quests");
    // No time is run between completing the quests and the jump past the end of the story, so the
    // badge must be granted on return.
    engine().Pause(true);
    SetClock("2026-01-13T10:00:00Z");
    engine().Pause(false);
    Run(2);
    EXPECT_DOUBLE_EQ(bonus(), before + 0.05);
}

TEST_F(StoryTest, ASlowRunShowsPrestigeButDoesNotAllowIt)
{
    Finish(host::TimeSpan::Minutes(31));
    // Prestige is shown as unlocked although the run was too slow. Only the request below tells
    // the two apart, by changing nothing.
    EXPECT_TRUE(story().isComplete() && story().isPrestigeUnlocked());
    story().isTryPrestige(true);
    Run(2);
    EXPECT_EQ(story().prestige(), Prestige::Normal);
}

TEST_F(StoryTest, AFinishedRunStillShowsItsModifiers)
{
    story().ReplacePrestige(Prestige::Hard);
    story().isComplete(true);
    OpenEventPanel(ui(), story());
    Run(1);
    EXPECT_TRUE(IsVisible("WeeklyBattleEventPanelUiView/Modifiers"));
}

TEST_F(StoryTest, TappingTougherOnDoesntGiveTheRunUp)
{
    Finish(host::TimeSpan::Minutes(29));
    OpenEventPanel(ui(), story());
    Run(1);
    // Measured once, so the second tap lands on the same spot although the preview has opened in
    // the meantime. The preview must still be open after it.
    const host::Rect button = RectOnScreen(Object("PrestigeButton"));
    for (int tap = 0; tap < 2; ++tap) {
        Touch(button.center() + host::Vec2{button.w / 4, 0}, 1, {});
        Run(0.5f);
    }
    EXPECT_TRUE(IsOpen("StoryEventPrestigePreviewPanelUiView"));
}

TEST_F(StoryTest, PrestigeBeginsAHarderRunWithTheSameEndTime)
{
    Finish(host::TimeSpan::Minutes(29));
    // Kept from before the request, since the harder run must neither prolong the story nor change
    // the gems.
    const host::DateTime end = story().endTimeRef().EndTimeUtc;
    const double before = gems();
    story().isTryPrestige(true);
    Run(3);
    EXPECT_TRUE(IsOpen(EventPanels::Story));
    ExpectMainGameUntouched();
    const PastEventSavegame& firstRun = *GetAllPastSavegamesForEvent(game(), story().eventName()).front();
    EXPECT_EQ(FormatBadgeDate(firstRun), "January 9th 2026") << "not the last day of the story";

    ComeBack();
    Enter();
    EXPECT_EQ(story().prestige(), Prestige::Hard);
    EXPECT_EQ(story().endTimeRef().EndTimeUtc, end);
    EXPECT_EQ(collected(), std::vector<int32_t>{});
    EXPECT_EQ(gems(), before);
    EXPECT_EQ(enemyDamage(), 1.5);
    ExitEvent(contexts(), &story());
    Run(1.5f);
    ExpectMainGameUntouched();

    // Four weeks later the story must still be at Hard, with prestige unlocked, so neither may be
    // lost along with the finished run.
    ComeBack(host::TimeSpan::Days(28));
    EXPECT_EQ(story().prestige(), Prestige::Hard);
    EXPECT_TRUE(story().isPrestigeUnlocked());
}

} // namespace
