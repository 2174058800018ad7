/*
 * Tests when progress is reported and which moment its values belong to. The tests on Progress
 * call the feature by hand on bare contexts and run the dispatcher's queue themselves, so they can
 * change the game between the two. The last two tests play the whole game, because they depend on
 * pausing, quitting and leaving an event. In all of them a listener on the tracking service
 * gathers what is sent.
 */
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/threads.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "support/event_game.h"
#include "tracking/progress_tracking.h"

#include <gtest/gtest.h>

namespace {

class Progress : public testing::Test {
protected:
    Progress()
    {
        contexts_.app.SetSavegame(std::make_shared<Savegame>());
        contexts_.service.SetTrackingService(std::make_shared<TrackingService>());
        // Queued actions wait here until a test calls RunQueuedActions, as no engine does it.
        contexts_.app.SetMainThreadDispatcher(std::make_shared<Dispatcher>());
        tracking().TrackProgression.Listen([this](const ProgressEventData& data) { snapshots_.push_back(data); });
        tracking().TrackEvolve.Listen([this](int32_t, int32_t) { ++evolves_; });
    }
    TrackingService& tracking() { return *contexts_.service.trackingService(); }

    Contexts contexts_;
    std::vector<ProgressEventData> snapshots_;
    int evolves_ = 0;
};

TEST_F(Progress, IsReportedInTheNormalGameOnly)
{
    AllowError("No stat node found"); // this test has only one stat node
    GameContext& game = contexts_.game;
    // The 59 seconds are cut off, not rounded up: the report below ends in minute 05.
    contexts_.app.savegame()->Data.InstallSavegame->FirstOpenUtc = host::DateTime::Utc(2024, 3, 7, 9, 5, 59);
    // Types 0 and 2 get the levels 3 and 1. The report lists levels by type, with 0 for a card
    // that the player lacks, hence "3,0,1,0," at its start.
    for (const auto& [type, level] : {std::pair{CardType(0), 3}, {CardType(2), 1}}) {
        GameEntity& card = game.CreateEntity();
        card.isCard(true);
        card.AddCardType(type);
        card.AddLevel(level);
    }
    GameEntity& node = game.CreateEntity();
    node.AddStatId(StatId{StatType::UnitDamageMultiplier});
    node.isStatNode(true);
    node.AddTotalMultiplier(2.5);
    game.SetGameMode(GameMode::Normal);
    game.SetCurrentAge(2);
    game.SetCurrentTimeLine(1);
    game.SetMaxBattleInTimeline(4);

    ProgressTrackingFeature feature(contexts_);
    // Set after the feature exists, so that it sees the change, and after the other values, so
    // that the snapshot has them.
    game.SetMaxBattle(3);
    feature.Execute();
    // The mode and the age change after Execute but before the queue runs. The snapshot must still
    // have age 2, so its values have to be read during Execute.
    game.ReplaceGameMode(GameMode::EventStory); // before the next frame's systems
    game.ReplaceCurrentAge(3);
    contexts_.app.mainThreadDispatcher()->RunQueuedActions();
    ASSERT_EQ(snapshots_.size(), 1u);
    const ProgressEventData& data = snapshots_[0];
    EXPECT_EQ(data.FirstOpenUtc, "2024-03-07-09-05");
    EXPECT_EQ(data.CardProgress.substr(0, 8), "3,0,1,0,");
    // The number of commas fixes the length of the list, however few cards the player owns.
    EXPECT_EQ(std::ranges::count(data.CardProgress, ','), 30);
    EXPECT_EQ(data.DungeonProgress, "0,0,0");
    EXPECT_EQ(data.DamageMultiplier, 2.5);
    // The battle is MaxBattle, 3, and not MaxBattleInTimeline, which is 4 here.
    EXPECT_EQ(std::pair(data.Age, data.Battle), std::pair(2, 3));
    EXPECT_TRUE(contexts_.app.isCloudSavegameWrite());

    // This frame is in the story mode with a new age, and no second snapshot may come of it.
    feature.Execute();
    contexts_.app.mainThreadDispatcher()->RunQueuedActions();
    EXPECT_EQ(snapshots_.size(), 1u);
}

TEST_F(Progress, AnEvolveIsReportedOnce)
{
    contexts_.game.SetGameMode(GameMode::Normal);
    contexts_.game.SetCurrentAge(2);
    contexts_.game.SetCurrentTimeLine(1);
    ProgressTrackingFeature feature(contexts_);
    GameEntity& evolve = contexts_.game.CreateEntity();
    evolve.AddFeature(Features::Evolve);
    evolve.isClaim(true);
    // The timeline's entity exists since SetCurrentTimeLine. It is claimed in the same frame as
    // the evolve feature, and the two must count as one evolve. The third claim must not count at
    // all.
    contexts_.game.currentTimeLineEntity()->isClaim(true);
    contexts_.game.CreateEntity().isClaim(true); // something else
    feature.Execute();
    EXPECT_EQ(evolves_, 1);
}

TEST_F(RunningGame, AVictoryIsReportedWhenTheMinimisedGameIsClosed)
{
    std::vector<int32_t> battles;
    contexts().service.trackingService()->TrackProgression.Listen(
        [&](const ProgressEventData& data) { battles.push_back(data.Battle); });
    StartBattle();
    // Fells the enemy's stronghold, which makes it a victory.
    Fell(false);
    Run(3);
    engine().Pause(true);
    Quit();
    // Compares the whole list: the victory is reported once, neither lost by quitting nor sent
    // again.
    EXPECT_EQ(battles, std::vector{1});
}

/// Cards count again from the frame on in which the player leaves a story.
TEST_F(EventGame, ProgressHasTheMultipliersOfTheMainGame)
{
    Do("cards 3");
    Do("event Candy 5");
    Step();
    Enter("Candy");
    double damage = 0;
    // Added only after entering the story, so earlier reports don't count. Each report overwrites
    // the value, and the last one stays.
    contexts().service.trackingService()->TrackProgression.Listen(
        [&](const ProgressEventData& data) { damage = data.DamageMultiplier; });
    Leave();
    // The total is read after leaving, when the main game's multipliers apply again. A report
    // still made with the story's multipliers would differ from it.
    EXPECT_EQ(damage, GetTotalMultiplier(game(), {StatType::UnitDamageMultiplier}));
}

} // namespace
