// A session's borders: what may begin it, and what mustn't happen while it lasts or after it.

#include "app/camera.h"
#include "app/feature_names.h"
#include "battle/combat/combat.h"
#include "battle/combat/hit_points.h"
#include "battle/earnings/earnings.h"
#include "battle/field/map.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "currency/currencies.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "support/running_game.h"

namespace {

class BattleSession : public RunningGame {
protected:
    int Count(const ecs::Matcher& kind) { return int(game().GetGroup(kind).size()); }
    /// Wins and returns home, with five seconds until the next battle.
    void WinWithAutoBattle()
    {
        Run(1);
        Do("timeline 1");
        Run(1);
        Tap("StartMatchButton");
        Run(1);
        Tap("ToggleAutoBattleButton");
        // The argument names the side whose stronghold falls: false is the enemy's, a victory, and
        // true is the player's, a defeat.
        Fell(false);
        GoHome();
        Run(1);
    }
};

TEST_F(BattleSession, BattleRequestedInTheFirstFrameAtHomeBegins)
{
    StartBattle();
    Fell(false);
    // The wait ends in the very frame in which the session does, and the next line asks for a
    // battle without a step between them. A Run() here would miss the case.
    ASSERT_TRUE(RunUntil(6, [&] { return !game().isBattleSession(); }));
    ASSERT_TRUE(TryStartABattle(contexts(), GameMode::Normal));
    Run(0.5f);
    ASSERT_TRUE(game().isActiveBattle());
    // The enemy's stronghold must stand again, which shows that clearing up the last battle didn't
    // take the new one with it.
    ASSERT_TRUE(TryGetBase(game(), false));
    Fell(false);
    GoHome();
}

/// A siege brings thousands of such hits.
TEST_F(BattleSession, StrongholdHitsPayByLostHealthAndLeaveNoEntities)
{
    StartBattle();
    const GameEntity& cache = *FindBattleCache(game(), CurrencyType::Coins);
    GameEntity &unit = SpawnMainBattleUnit(contexts(), {-8, 0}, 0, true), &base = *TryGetBase(game(), false);
    // Deals one hit, lets one frame handle it and returns by how much the battle's coins grew.
    // Entities with a reward amount are counted before and after, so a hit that leaves one behind
    // fails here.
    const auto coinsFor = [&](double damage) {
        const double before = cache.currencyCache();
        const int rewards = Count(GameMatcher::RewardAmount());
        CreateInstantImpactEntity(unit, base, {8, 0}, damage);
        Step();
        EXPECT_EQ(Count(GameMatcher::RewardAmount()), rewards);
        return cache.currencyCache() - before;
    };
    base.ReplaceHp(1000);
    const double coins = coinsFor(200);
    EXPECT_GT(coins, 0);
    // Only 200 health is left for a hit of 500, so it must pay as much as the 200 taken from 1000
    // before. Paying by damage would give two and a half times as much.
    base.ReplaceHp(200);
    EXPECT_DOUBLE_EQ(coinsFor(500), coins);
}

TEST_F(BattleSession, ExplosionsOfASiegeLeaveNoEntities)
{
    using M = GameMatcher;
    // Units are left out, so that only what their attacks leave on the field is counted.
    const ecs::Matcher blasts = ecs::AnyOf(M::AttackRadius(), M::Explode()).NoneOf(M::Unit());
    for (const int32_t age : {3, 4}) { // explosions of bombs, then of attacks at close range
        Do("age " + std::to_string(age));
        Do("battle " + std::to_string(age));
        StartBattle();
        // With so much health the stronghold outlasts twenty attackers for all 20 seconds, and the
        // battle can't end before the count.
        TryGetBase(game(), false)->ReplaceHp(1e12);
        for (int i = 0; i < 20; ++i) SpawnMainBattleUnit(contexts(), {5, 0}, 2, true);
        Run(20);
        EXPECT_EQ(Count(blasts), 0);
        Fell(false);
        GoHome();
    }
}

TEST_F(BattleSession, ClosingTheGameKeepsEarningsAndVictory)
{
    // Puts 100 coins into the battle's own cache without a fight, so the sums below are exact.
    const auto earn = [this] {
        StartBattle();
        FindBattleCache(game(), CurrencyType::Coins)->ReplaceCurrencyCache(100);
    };
    earn();
    // Closed in the middle of the battle: the 100 coins reach the player, but the battle isn't
    // counted as completed.
    Restart();
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 100);
    EXPECT_EQ(game().battlesCompletedCount(), 0) << "nothing was decided";

    SetBattlesCompleted(2);
    earn();
    Fell(false);
    Run(5);
    ASSERT_TRUE(IsOpen("BattleRewardUiView"));
    // Closed while the reward popup is still open, before anything is collected. The second 100
    // coins make 200, and the victory raises the count from 2 to 3, each exactly once.
    Restart();
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 200);
    EXPECT_EQ(game().battlesCompletedCount(), 3);
    EXPECT_EQ(game().maxBattle(), 1);
}

TEST_F(BattleSession, TapsDuringTheFadeToHomeStartNoBattle)
{
    // Taken while the button can still be seen. Touch() later goes to this bare place, whatever
    // lies there by then.
    const host::Vec2 place = PlaceOf("StartMatchButton");
    StartBattle();
    Fell(true);
    GoHome();
    // The first touch falls into the fade and must do nothing. The second, 0.6 seconds later,
    // starts a battle from the same place, which proves that the first one was aimed correctly.
    for (const bool isLight : {false, true}) {
        Touch(place, 1, {});
        Run(0.6f);
        EXPECT_EQ(game().isBattleSession(), isLight);
    }
}

/// So that a tap by habit doesn't start a video.
TEST_F(BattleSession, CollectButtonIsAlwaysInTheSamePlace)
{
    std::vector<host::Rect> places;
    // First a victory with three currencies, then a defeat with coins alone: two popups with
    // different contents, whose buttons must still match.
    for (const bool isRich : {true, false}) {
        SetBattlesCompleted(2);
        StartBattle();
        for (const CurrencyType type : {CurrencyType::Coins, CurrencyType::RelicShards, CurrencyType::Skulls})
            FindBattleCache(game(), type)->ReplaceCurrencyCache(isRich || type == CurrencyType::Coins ? 100 : 0);
        Fell(!isRich); // a defeat also shows some advice
        Run(5);
        places.push_back(RectOnScreen(Object("BattleRewardUiView/ExitButton")));
        Tap("BattleRewardUiView/ExitButton");
        GoHome();
    }
    EXPECT_EQ(places.front(), places.back());
}

TEST_F(BattleSession, ClosingTheGameOnADungeonsPopupKeepsTheVictory)
{
    // Looked up at every call, because Restart() comes between the uses and an entity from before
    // it mustn't be read afterwards.
    const auto dungeon = [this]() -> GameEntity& { return *game().GetEntityWithDungeonProxy(DungeonType::Stories); };
    for (const bool hasLeftPopup : {false, true}) {
        const int32_t level = dungeon().level(), keys = dungeon().count();
        StartBattle(DungeonType::Stories);
        // The outcome is set before the battle is stopped, so that whatever reacts to the stop
        // already finds a victory.
        game().isBattleWon(true);
        game().isActiveBattle(false);
        ASSERT_TRUE(RunUntil(5, [this] { return IsOpen("DungeonEndUiView"); }));
        // In the second pass the popup is closed but no frame follows, so the game ends between
        // the popup and home.
        if (hasLeftPopup) GetUniqueView(ui(), "DungeonEndUiView")->isOpen(false);
        Restart();
        EXPECT_EQ(dungeon().level(), level + 1);
        EXPECT_NE(dungeon().count(), keys);
    }
}

/// A phone may end a game that is in the background.
TEST_F(BattleSession, AKillOnADungeonsPopupKeepsTheVictory)
{
    for (const DungeonType type : {DungeonType::ZombieRush, DungeonType::Stories, DungeonType::Bosses}) {
        const auto dungeon = [&]() -> GameEntity& { return *game().GetEntityWithDungeonProxy(type); };
        const int32_t keys = dungeon().count();
        StartBattle(type);
        game().isBattleWon(true);
        game().isActiveBattle(false);
        ASSERT_TRUE(RunUntil(5, [this] { return IsOpen("DungeonEndUiView"); }));
        // The second kill checks that the victory isn't paid twice: after both starts the level is
        // 2 and one key is gone, not level 3 and two keys.
        for (int starts = 0; starts < 2; ++starts) {
            engine().Pause(true);
            Kill();
            Run(1);
            EXPECT_EQ(dungeon().level(), 2);
            EXPECT_EQ(dungeon().count(), keys - 1);
        }
    }
    EXPECT_FALSE(game().GetGroup(GameMatcher::CompanionItem()).isEmpty()) << "the boss's treasure";
}

TEST_F(BattleSession, AVictoryThatIsPaidOnTheNextDayCostsNoneOfItsKeys)
{
    const auto dungeon = [&]() -> GameEntity& { return *game().GetEntityWithDungeonProxy(DungeonType::Stories); };
    const int32_t keys = dungeon().count();
    StartBattle(DungeonType::Stories);
    game().isBattleWon(true);
    game().isActiveBattle(false);
    ASSERT_TRUE(RunUntil(5, [this] { return IsOpen("DungeonEndUiView"); }));
    engine().Pause(true);
    // The game comes back a day later. The victory still raises the level to 2, but the count must
    // equal the one from before the battle, so the key isn't taken from the new day's.
    Kill(host::TimeSpan::Days(1));
    Run(1);
    EXPECT_EQ(dungeon().level(), 2);
    EXPECT_EQ(dungeon().count(), keys);
}

/// A slow store may bring a bundle when the next battle has begun.
TEST_F(BattleSession, CardsThatArriveInABattleAreRevealedAfterIt)
{
    StartBattle();
    Do("reward card-angrygoose 1");
    // A whole second passes in battle, so the card is really held back and not just a frame late.
    Run(1);
    EXPECT_FALSE(IsVisible("SummonAnimationUiView"));
    Fell(false);
    GoHome();
    Run(0.1f);
    EXPECT_TRUE(IsVisible("SummonAnimationUiView"));
}

TEST_F(BattleSession, TheCameraShowsTheFallingStronghold)
{
    // The world place of the screen's far corner. Its x is the right edge of the view, which moves
    // from 10 at home to 11.7 when the stronghold falls.
    const auto seen = [this] { return game().mainCamera()->ToWorld(host::scene().screenSize()); };
    const host::Vec2 atHome = seen();
    EXPECT_NEAR(atHome.x, 10, 1e-3f);
    StartBattle();
    Fell(false);
    Run(0.3f);
    // The shake starts while the camera is on its way. Once it is over, the view must stand
    // exactly at its goal, without a leftover offset.
    CameraShake(game(), 0.2f, 0.2f);
    Run(1.5f);
    EXPECT_NEAR(seen().x, 11.7f, 1e-3f) << "all of it, and nothing beyond the field";
    GoHome();
    EXPECT_LT(host::Distance(seen(), atHome), 1e-3f);
}

TEST_F(BattleSession, OnATabletTheRibbonDoesntCoverTheStronghold)
{
    constexpr host::Vec2 kRoof{8, 5.6f};
    host::engine().SetScreenSize(1536, 2048);
    StartBattle();
    Fell(false);
    Run(0.9f);
    const host::Canvas& canvas = *ui().mainCanvasEntity()->gameObjectLink()->get<host::Canvas>();
    // The roof is a place in the world and the ribbon lies on the canvas, so the roof goes through
    // the screen to the canvas before they are compared. An overlap of up to ten units is allowed.
    EXPECT_LT(canvas.ToCanvas(game().mainCamera()->ToScreen(kRoof)).y, Object("Victory").worldRect().y + 10);
}

TEST_F(BattleSession, AWideWindowShowsTheRuin)
{
    constexpr host::Vec2 kFoot{8, -2.2f};
    host::engine().SetScreenSize(1400, 560);
    StartBattle();
    Fell(false);
    Run(0.9f);
    // The screen's y grows downwards, so a value under the height of 560 means that the foot of
    // the ruin is above the lower edge.
    EXPECT_LT(game().mainCamera()->ToScreen(kFoot).y, 560);
}

TEST_F(BattleSession, DungeonEnteredInTwoSuccessiveFramesStartsOnce)
{
    Do("dungeon Bosses 1");
    // The claim is set again in the next frame, when the first one has been handled but the battle
    // may not have begun. A second start would show as a second boss or stronghold.
    for (int frame = 0; frame < 2; ++frame) {
        game().GetEntityWithDungeonProxy(DungeonType::Bosses)->isClaim(true);
        Step();
    }
    Run(0.5f);
    EXPECT_EQ(Count(GameMatcher::Boss()), 1);
    EXPECT_EQ(Count(GameMatcher::Base()), 1);
    Fell(true);
    GoHome();
}

TEST_F(BattleSession, DungeonCardsAreRemovedWhenABattleStarts)
{
    Do("dungeon Bosses 1");
    OpenMainScreen(ui(), MainScreenType::Dungeons);
    Run(0.5f);
    // Without this the check after the start would pass even if the cards had never been made.
    ASSERT_FALSE(ui().GetGroup(UiMatcher::DungeonUi()).isEmpty());
    StartBattle();
    EXPECT_TRUE(ui().GetGroup(UiMatcher::DungeonUi()).isEmpty());
    Fell(true);
    GoHome();
    // The cards must also come back, so their removal for the battle can't be final.
    OpenMainScreen(ui(), MainScreenType::Dungeons);
    Run(0.5f);
    EXPECT_TRUE(IsVisible("BossesEnterUiView"));
}

TEST_F(BattleSession, EvolvingAndTimeTravelAreBlockedInBattle)
{
    // With a million coins the price is no obstacle, so only the battle can stop the purchase.
    Do("currency Coins 1000000");
    Step();
    GameEntity& evolve = *game().GetEntityWithFeature(Features::Evolve);
    ASSERT_TRUE(evolve.isAffordable());
    StartBattle();
    evolve.isTryBuy(true);
    Step();
    // A purchase has two stages, the attempt and the claim, and both are tried. The timeline is
    // then tried by claim and by skip. Afterwards age, timeline and coins must be as before, and
    // the price must still be there.
    evolve.isClaim(true);
    game().currentTimeLineEntity()->isClaim(true);
    Step();
    game().currentTimeLineEntity()->isSkip(true);
    Run(0.1f);
    EXPECT_EQ(game().currentAge(), 0);
    EXPECT_EQ(game().currentTimeLine(), 0);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 1000000);
    EXPECT_TRUE(evolve.hasPrice());
}

/// Auto battle may start it in the frame after the player's tap on "Evolve".
TEST_F(BattleSession, ABattleThatBeginsWithANewAgeHasItsFirstUnit)
{
    // No step follows the change of age, so the battle is requested before the units of the new
    // age have had a frame to appear.
    game().ReplaceCurrentAge(1);
    ASSERT_TRUE(TryStartABattle(contexts(), GameMode::Normal));
    Run(0.5f);
    EXPECT_TRUE(game().GetEntityWithUnitSpawnProxy(0));
}

TEST_F(BattleSession, PreviewDoesntRestartTheWaves)
{
    StartBattle();
    Run(3);
    const GameEntity* waves = game().GetEntityWithFeature(Features::Waves);
    const double left = waves->timer();
    CreatePlayerBase(game(), true);
    Run(0.1f);
    // The waves are looked up again, because a restart might have replaced their entity. A timer
    // below the earlier value has gone on counting down, while a restarted one would have jumped
    // back up.
    EXPECT_LT(game().GetEntityWithFeature(Features::Waves)->timer(), left);
}

TEST_F(BattleSession, PopupStopsTheCountdownOfAutoBattle)
{
    WinWithAutoBattle();
    OpenUniqueView(ui(), "EvolvePopupUiView");
    // Eight seconds are well over the five of the countdown, so without the popup a battle would
    // have begun.
    Run(8);
    EXPECT_FALSE(game().isBattleSession());
    Tap("EvolvePopupUiView/CloseButton");
    EXPECT_TRUE(RunUntil(6, [&] { return game().isActiveBattle(); }));
}

TEST_F(BattleSession, PopupInTheLastFrameStopsAutoBattleToo)
{
    WinWithAutoBattle();
    int frames = 0;
    // Measures how many frames the countdown takes from here. The round is then repeated in the
    // same way up to this point, so the count holds for it too.
    for (; !game().isBattleSession() && frames < 600; ++frames) Step();
    Run(1);
    Fell(false);
    GoHome();
    Run(1);
    // Stops two steps short: if the battle came after 240 frames, this makes 238. The popup then
    // opens at the last moment.
    for (int i = 2; i < frames; ++i) Step();
    OpenUniqueView(ui(), "SettingsMenuView");
    Run(0.5f);
    EXPECT_FALSE(game().isBattleSession());
    Tap("SettingsMenuView/CloseButton");
    // Two seconds are enough only if the countdown goes on from where it stopped; a new one would
    // take five.
    EXPECT_TRUE(RunUntil(2, [&] { return game().isActiveBattle(); }));
}

TEST_F(BattleSession, SwitchAtHomeStopsAndStartsTheCountdown)
{
    EXPECT_FALSE(IsVisible("HomeScreenUiView/ToggleAutoBattleButton"));
    WinWithAutoBattle();
    Tap("HomeScreenUiView/ToggleAutoBattleButton");
    Run(8);
    EXPECT_FALSE(game().isBattleSession());
    Tap("BottomUiView/UpgradeTab");
    Run(1);
    Tap("BottomUiView/Home");
    Run(1);
    Tap("HomeScreenUiView/ToggleAutoBattleButton");
    // Switched on by hand, it must start a battle sooner than the five seconds that follow a
    // victory.
    EXPECT_TRUE(RunUntil(2.5f, [&] { return game().isActiveBattle(); }));
}

/// With all buttons that a player can have there.
TEST_F(BattleSession, NoButtonAtTheLeftOfHomeLiesOnAnother)
{
    // The lines up to the loop bring out all six buttons at once; each of them needs a condition
    // of its own.
    Do("experiment EvolveOnHomeV2 1");
    Do("chest BattleChest");
    savegame().BattleSpeedSavegame.PermanentSpeedId = 1;
    WinWithAutoBattle();
    Do("currency Coins 1000000");
    Run(1);
    std::string above;
    for (const std::string button : {"SpeedBoostButton", "RelicChestBubble", "HomeScreenUiView/ToggleAutoBattleButton",
                                     "LeftStack/Fund", "LeftStack/Wheel", "LeftStack/Evolve/Button"}) {
        // A hidden button would make the comparison meaningless, so it fails here first.
        ASSERT_TRUE(IsVisible(button)) << button;
        if (!above.empty()) {
            // Each button is compared only with the one before it, so the list has to follow their
            // order on the screen.
            EXPECT_FALSE(RectOnScreen(Object(button)).Overlaps(RectOnScreen(Object(above)))) << button;
        }
        above = button;
    }
}

/// The offer of extra food appears there.
TEST_F(BattleSession, WhoClaimsATaskWhenAutoBattleBeginsStartsNoVideo)
{
    Run(1);
    Do("timeline 1");
    SetBattlesCompleted(2);
    Run(1);
    Do("task 1000");
    Run(0.5f);
    // The place has to be remembered now, because the battle will put other things there.
    const host::Vec2 claim = PlaceOf("TasksUiView/Claim");
    game().autoBattleEntity()->isActive(true);
    ASSERT_TRUE(RunUntil(3, [&] { return game().isActiveBattle(); }));
    Run(0.2f);
    // Makes sure that the video button really lies under the thumb. If the layout changes, this
    // fails instead of the test passing for nothing.
    ASSERT_TRUE(RectOnScreen(Object("FoodBoostUiView/RewardedAdUiButton")).Contains(claim));
    // About 0.2 seconds after the battle's start the touch is ignored; the same touch 0.2 seconds
    // later starts the video.
    Touch(claim, 1, {});
    Run(0.2f);
    EXPECT_FALSE(game().isVideoAdPlaying()) << "the battle had only just begun";
    Touch(claim, 1, {});
    EXPECT_TRUE(RunUntil(1, [&] { return game().isVideoAdPlaying(); }));
}

TEST_F(BattleSession, OpeningAnotherScreenCancelsAutoBattle)
{
    WinWithAutoBattle();
    Tap("BottomUiView/UpgradeTab");
    Run(1);
    Tap("BottomUiView/Home");
    Run(8);
    EXPECT_FALSE(game().isBattleSession());
    EXPECT_EQ(TextOf("HomeScreenUiView/ToggleAutoBattleButton"), "Auto") << "the player sees that it is off";
    Tap("HomeScreenUiView/ToggleAutoBattleButton");
    EXPECT_TRUE(RunUntil(2.5f, [&] { return game().isActiveBattle(); }));
}

TEST_F(BattleSession, SpeedChosenAfterABattleAtNormalSpeedCountsOnce)
{
    while (IsBattleSpeedApplied(game())) StepToNextSpeed(game());
    StartBattle();
    Fell(true);
    GoHome();
    // The loop above went round to normal speed, so this step picks a faster one, after a battle
    // that was fought without it.
    StepToNextSpeed(game());
    Step();
    const double speed = GetCurrentBattleSpeed(game());
    EXPECT_EQ(GetBattleSpeed(game()), speed);
    StartBattle(DungeonType::Bosses);
    Run(0.2f);
    // The boss must have the speed once. Applied twice, a speed of 1.5 would come out as 2.25.
    EXPECT_NEAR(game().GetGroup(GameMatcher::Boss()).GetSingle(game())->attackSpeedMultiplier(), speed, 1e-6);
}

TEST_F(BattleSession, WinnersStrongholdTakesNoLateHits)
{
    StartBattle();
    Fell(false);
    Step();
    GameEntity& own = *TryGetBase(game(), true);
    // Far more damage than any health, dealt after the victory; the untouched stronghold must stay
    // at its full health.
    HitEntity(own, 1e9, nullptr);
    Step();
    EXPECT_EQ(own.hp(), own.maxHp());
}

TEST_F(BattleSession, RibbonTellsTheOutcomeUnlessThePlayerGaveUp)
{
    for (const bool isLost : {false, true}) {
        StartBattle();
        Fell(isLost);
        Run(1.5f);
        EXPECT_EQ(IsVisible("BattleOutcomeUiView/Victory"), !isLost);
        EXPECT_EQ(IsVisible("BattleOutcomeUiView/Defeat"), isLost);
        GoHome();
        Run(1);
        // Also gone at home, so that the next pass can't find the ribbon of the last one.
        EXPECT_FALSE(Find("BattleOutcomeUiView"));
    }
    StartBattle();
    OpenUniqueView(ui(), "PauseMenuiUiView");
    Run(0.5f);
    // Giving up ends the battle without a stronghold falling, and then no ribbon may appear.
    Tap("PauseMenuiUiView/Container/Button");
    Run(0.1f);
    EXPECT_FALSE(Find("BattleOutcomeUiView"));
}

TEST_F(BattleSession, AThumbThatBuysUnitsDoesNotGiveUp)
{
    Run(1);
    Do("timeline 1");
    Run(1);
    Tap("StartMatchButton");
    Run(1);
    Tap("PauseButtonUiView/Button");
    Run(0.2f);
    const host::Vec2 giveUp = PlaceOf("PauseMenuiUiView/Container/Button");
    // The button to give up lies over the unit buttons, so a thumb tapping there for units would
    // hit it. Without the overlap the test would prove nothing.
    ASSERT_TRUE(RectOnScreen(Object("BattleUiView/Units")).Contains(giveUp));
    // Only 0.2 seconds after the panel opened the touch is ignored; at 0.6 seconds the same touch
    // ends the battle.
    Touch(giveUp, 1, {});
    EXPECT_TRUE(game().isActiveBattle()) << "the panel had only just come";
    Run(0.4f);
    Touch(giveUp, 1, {});
    EXPECT_FALSE(game().isActiveBattle());
}

TEST_F(BattleSession, SplattersAreRemovedWithIt)
{
    StartBattle();
    Do("spawn player clay-0 0 0");
    Fell(true);
    Run(0.1f);
    // There must be a splatter first, or finding none at home would mean nothing.
    ASSERT_TRUE(Find("splatter"));
    GoHome();
    Step();
    EXPECT_FALSE(Find("splatter"));
}

} // namespace
