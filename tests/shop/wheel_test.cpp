/*
 * Turns the wheel of fortune with scripted random draws and checks slots, prizes, spin counts and
 * the wheels of stories. A turn has two halves: Spin activates the wheel, sits through the video
 * if the spin isn't free, and returns while the wheel is still turning; Land waits until it has
 * stopped. Tests that interrupt a turn leave out Land and close the view, end the game or end the
 * story in between. A prize must then be paid once, or the spin must still be there.
 */
#include "config/fortune_wheel_config.h"
#include "host/engine.h"
#include "host/random.h"
#include "shop/wheel/fortune_wheel.h"
#include "shopping.h"

namespace {

struct Wheel : Shopping {
    Wheel()
    {
        Do("timeline 1");
        Run(0.2f);
    }
    // Looked up on every call, because restarts and stories change which wheel is the current one.
    // There must be one, as the result is dereferenced unchecked.
    GameEntity& wheel() { return *TryGetCurrentWheel(game()); }
    /// The main wheel's weights add up to 100; the slots from 26 to 48 and from 98 on give gems.
    void Spin(float draw)
    {
        // Read before the activation, which may use up the free spin and so change the answer.
        const bool isFree = wheel().freeSpinsLeft() > 0;
        wheel().isActivate(true);
        if (!isFree) {
            ASSERT_TRUE(RunUntil(1, [&] { return game().isVideoAdPlaying(); }));
        }
        // Scripted after the video has begun, so that no random draw made until then can use it
        // up.
        host::random().Script({draw});
        ASSERT_TRUE(RunUntil(4, [&] { return wheel().isPending(); }));
    }
    void Land()
    {
        ASSERT_TRUE(RunUntil(5, [&] { return !wheel().isPending(); }));
        Run(0.3f);
    }
    void SpinToTheLast()
    {
        // The number of spins is read once, free and video spins together. A draw of 0 picks slot
        // 0, which gives no gems on the main wheel.
        for (int left = SpinsLeft(wheel()); left > 0; --left) {
            Spin(0);
            Land();
        }
    }
};

TEST_F(Wheel, HasNoCardsWhenAllAreMaxed)
{
    const auto hasCards = [&] {
        OpenUniqueView(ui(), kFortuneWheelView);
        Run(0.3f);
        Tap("FortuneWheelUiView/CloseButton");
        Run(0.5f);
        return std::ranges::any_of(wheel().rewards(),
                                   [](auto& slot) { return slot->rewardType() == RewardType::Cards; });
    };
    EXPECT_TRUE(hasCards()) << "the player owns no cards yet";
    Do("cards most");
    EXPECT_FALSE(hasCards());
}

TEST_F(Wheel, GivesTheSlotThatTheWeightsPickAndThePointerShows)
{
    OpenUniqueView(ui(), kFortuneWheelView);
    Run(0.3f);
    struct Case {
        float draw;
        size_t slot;
        bool hasGems;
    };
    // The draws lie just beside the borders of the slots: 25.5 of 100 is still slot 0 and 26.5 is
    // slot 1, while 97.5 is slot 6 and 98.5 is slot 7.
    for (const Case c : {Case{0.255f, 0, false}, {0.265f, 1, true}, {0.975f, 6, false}, {0.985f, 7, true}}) {
        SCOPED_TRACE(c.slot);
        EXPECT_EQ(IsVisible("FortuneWheelUiView/Spin/Video"), c.slot != 0) << "only the first is free";
        const double before = gems();
        Spin(c.draw);
        wheel().isActivate(true); // a second tap changes nothing
        Land();
        EXPECT_EQ(gems(), before + (c.hasGems ? wheel().rewards()[c.slot]->rewardAmount() : 0));
        // Eight slots of 45 degrees each. Adding 8 before the second remainder handles negative
        // angles: -45 gives -1, then 7.
        EXPECT_EQ((std::lround(Object("FortuneWheelUiView/Disc").rotation() / 45) % 8 + 8) % 8, int(c.slot));
    }
    SpinToTheLast();
    EXPECT_EQ(SpinsLeft(wheel()), 0);
    wheel().isActivate(true);
    Run(0.2f);
    EXPECT_FALSE(wheel().isPending() || game().isVideoAdPlaying());
}

TEST_F(Wheel, TappingOnWhileItTurnsStartsNoVideo)
{
    OpenUniqueView(ui(), kFortuneWheelView);
    Run(1);
    const host::Vec2 finger = PlaceOf("FortuneWheelUiView/Spin");
    constexpr float kPace = 0.5f;
    // The first tap starts the free spin, and the others keep coming every half second for as long
    // as the wheel turns.
    do {
        TapAt(finger, kPace);
    } while (wheel().isPending());
    TapAt(finger, kPace);
    EXPECT_FALSE(game().isVideoAdPlaying()) << "the wheel has only just stopped";
    for (int taps = 0; taps < 2; ++taps) TapAt(finger, kPace);
    EXPECT_TRUE(game().isVideoAdPlaying()) << "now the player means it, also without a pause";
}

TEST_F(Wheel, AdSpinsReturnOneByOneTheFreeOneDaily)
{
    SpinToTheLast();
    // A copy, so it stays usable through the restarts below.
    const WheelConfig config = WheelConfigOf(wheel());
    const double pause = config.AdSpinCooldownMinutes / 60.;
    const auto spinsAfter = [&](double hours) {
        Restart(host::TimeSpan::Hours(hours));
        Run(0.5f);
        return std::pair(wheel().freeSpinsLeft(), wheel().adSpinsLeft());
    };
    EXPECT_EQ(spinsAfter(pause - 0.1), std::pair(0, 0));
    // The two waits add up to 0.1 hours more than the pause, so one spin is back and the next is
    // already 0.1 hours under way.
    EXPECT_EQ(spinsAfter(0.2), std::pair(0, 1));
    nextFrameSeconds = [] { return 2 * kFrameSeconds; }; // as while a game starts: the timer will be a frame early
    // With those 0.1 hours, the second spin is now 0.02 hours or 72 seconds away, which is why it
    // must return within the 90 seconds of play below.
    EXPECT_EQ(spinsAfter(pause - 0.12), std::pair(0, 1));
    nextFrameSeconds = [] { return kFrameSeconds; };
    EXPECT_TRUE(RunUntil(90, [&] { return wheel().adSpinsLeft() == 2; })) << "while the game runs, too";
    EXPECT_EQ(spinsAfter(72), std::pair(config.DailyFreeSpins, config.DailyAdSpins));
}

TEST_F(Wheel, AStoryHasItsOwnWheel)
{
    Do("timeline 2");
    Do("event Candy 5");
    Do("enter Candy");
    Run(3);
    EXPECT_EQ(WheelConfigOf(wheel()).EventName, "Candy");
    Spin(0);
    Land();
    EXPECT_GT(coins(), 0);
    Restart();
    Run(1);
    EXPECT_EQ(wheel().freeSpinsLeft(), 1) << "the main wheel keeps its spin";
    Do("enter Candy");
    Run(3);
    // Entering the story again must show its own spin as still used, though the main wheel has
    // kept one.
    EXPECT_EQ(wheel().freeSpinsLeft(), 0);

    Do("leave");
    Run(3);
    Do("event Chess 5");
    Run(0.2f);
    const std::vector<GameEntityRef>& wheels = game().GetEntityWithFeature("FortuneWheel")->wheels().EventWheels;
    ASSERT_EQ(wheels.size(), 1u) << "a wheel ends with its story";
    EXPECT_EQ(WheelConfigOf(*wheels.front().get()).EventName, "Chess");
}

TEST_F(Wheel, LeavingWhileItTurnsLosesNothing)
{
    Restart(); // what the fixture has set up is on the disk
    Spin(0.99f);
    Kill();
    // The kill came before the turn was saved, so the spin is back and nothing has been lost.
    EXPECT_EQ(wheel().freeSpinsLeft(), 1);
    const double before = gems(), prize = wheel().rewards().back()->rewardAmount();

    OpenUniqueView(ui(), kFortuneWheelView);
    Run(1);
    Spin(0.99f);
    Tap("FortuneWheelUiView/CloseButton");
    Run(0.2f);
    // Closing the view in mid-turn must pay at once, without waiting for the wheel to stop.
    EXPECT_EQ(gems(), before + prize);
    EXPECT_EQ(savegame().FortuneWheelSavegame->FreeSpinsRemaining, 0);

    Spin(0.99f); // for a video
    // A proper restart pays the turning wheel's prize, unlike the kill above, so the video spin
    // counts as used.
    Restart();
    EXPECT_EQ(gems(), before + 2 * prize);
    EXPECT_EQ(wheel().adSpinsLeft(), WheelConfigOf(wheel()).DailyAdSpins - 1);
}

TEST_F(Wheel, PaysThePrizeOfASpinWhenItsStoryEnds)
{
    Do("timeline 2");
    Do("event Candy 5");
    Do("enter Candy");
    Run(3);
    const double before = gems(), prize = wheel().rewards()[1]->rewardAmount();
    Spin(0.4f);
    // Another story starts while the wheel still turns, which ends the first one together with its
    // wheel.
    Do("event Chess 5");
    Run(0.5f);
    EXPECT_EQ(gems(), before + prize);

    Do("enter Chess");
    Run(3);
    Spin(0.999f);
    Do("event Candy 5");
    Run(0.5f);
    // The prize of this draw is a relic chest, so the chests in the savegame are counted instead
    // of gems.
    EXPECT_EQ(savegame().RelicCollectionSavegame.RelicChests.size(), 1u);

    Do("enter Candy");
    Run(3);
    Spin(0.999f);
    Do("event Chess 5");
    host::engine().Pause(true); // in the frame in which the story ends
    Restart();
    EXPECT_EQ(savegame().RelicCollectionSavegame.RelicChests.size(), 2u) << "one for each spin";
}

TEST_F(Wheel, PaysASpinThatBeginsInTheFrameInWhichItsStoryEnds)
{
    Do("timeline 2");
    Do("event Candy 5");
    Do("enter Candy");
    Run(3);
    OpenUniqueView(ui(), kFortuneWheelView);
    Run(1);
    const double before = gems(), prize = wheel().rewards()[1]->rewardAmount();
    // The draw is scripted by hand because Spin would run frames of its own, whereas here the tap
    // and the story's end must meet in one frame.
    host::random().Script({0.4f});
    SetClock("2026-01-04T10:00:00Z"); // before the story's start
    Tap("FortuneWheelUiView/Spin");
    Run(1);
    EXPECT_EQ(game().gameMode(), GameMode::Normal);
    EXPECT_EQ(gems(), before + prize);
}

} // namespace
