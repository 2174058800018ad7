// The daily tasks, from the first one on.

#include "battle/earnings/earnings.h"
#include "battle/flow/battle.h"
#include "config/tasks_config.h"
#include "currency/currencies.h"
#include "currency/flying_coins.h"
#include "progression/tasks/tasks.h"
#include "support/event_game.h"
#include "support/progress_test.h"
#include "support/running_game.h"

namespace {

class TasksTest : public ProgressTest {
protected:
    TasksTest() { Feature(Features::Tasks); }

    // Runs a frame before it looks, so changes made just before the call have taken effect. Each
    // call therefore moves the game on by one Step. Gives null when no task is open.
    GameEntity* task()
    {
        Step();
        for (GameEntity& entity : game().GetGroup(GameMatcher::Task())) return &entity;
        return nullptr;
    }
    // A reference into the savegame itself. The tests write an index or target here and then call
    // RefreshDailyTasks to get a task made from it.
    DailyTasksSavegame& daily() { return *savegame().TasksSavegame.DailyTasksSavegame; }
    void FinishAndClaim()
    {
        GameEntity& open = *task();
        // Overshoots the target by 5 to show that progress stops at the maximum. A task must be
        // open, as the result of task() is used unchecked.
        open.ReplaceTaskProgressIncrement(open.taskMaxProgress() + 5);
        Step();
        ASSERT_TRUE(open.isComplete());
        ASSERT_EQ(open.taskProgress(), open.taskMaxProgress());
        open.isClaim(true);
        Run(0.05f);
    }
};

TEST_F(TasksTest, FiveADayFirstInOrderThenAtRandom)
{
    TasksConfig config = *game().tasksConfig();
    // The two seeded tasks come first, in this order; the remaining three of the day are drawn at
    // random. CurrentTaskIdx is set to the first of them, so that the task made by the refresh
    // agrees with the changed config.
    config.SeededTasks = {3, 0};
    game().ReplaceTasksConfig(&config);
    daily().CurrentTaskIdx = 3;
    RefreshDailyTasks(contexts());

    std::vector<int32_t> given;
    const double gems = GetCurrencyAmountOwned(game(), CurrencyType::Gems);
    double reward = 0;
    for (int day = 0; day < 5; ++day) {
        ASSERT_TRUE(task());
        EXPECT_EQ(std::ranges::count(given, task()->index()), 0) << "never twice";
        EXPECT_EQ(task()->taskProgress(), 0);
        given.push_back(task()->index());
        // Summed from the config for whichever task was drawn, so the total of gems can be checked
        // although the last three are random.
        reward += config.Tasks[size_t(given.back())].GemRewardAmount;
        FinishAndClaim();
    }
    EXPECT_EQ(given[0], 3);
    EXPECT_EQ(given[1], 0);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), gems + reward);
    // The fifth claim uses up the day, and nothing is offered until a new day begins.
    EXPECT_FALSE(task());
    EXPECT_EQ(daily().CompletedTasks, given);
    EXPECT_EQ(savegame().TasksSavegame.TotalCompletedTasks, 5);

    // The flag takes effect in the Step that the following task() runs, which is why the count and
    // the list are read after it.
    game().GetEntityWithFeature(Features::Tasks)->isNewDay(true);
    EXPECT_TRUE(task());
    EXPECT_EQ(game().GetEntityWithFeature(Features::Tasks)->count(), 0);
    EXPECT_TRUE(daily().CompletedTasks.empty());
}

TEST_F(TasksTest, ARestartKeepsProgressAndTarget)
{
    savegame().BattleStatisticsSavegame.BattlesCompleted = 9;
    // Set by hand to an odd number, so that a target worked out again on loading would be noticed.
    task()->ReplaceTaskMaxProgress(123);
    task()->ReplaceTaskProgressIncrement(7);
    // Gives the increment time to become progress and reach the savegame before the restart.
    Run(0.05f);
    Restart();
    ASSERT_TRUE(task());
    EXPECT_EQ(task()->taskProgress(), 7);
    EXPECT_EQ(task()->taskMaxProgress(), 123);
}

/// A laptop slept with the game open in a story.
TEST_F(EventGame, TheTaskOfADayThatBeginsAsAStoryEndsIsAsLongAsAnyOther)
{
    Do("cards 7");
    Do("rune all most");
    Do("event Candy 5");
    Step();
    Enter("Candy");
    SetClock("2026-01-06T10:00:00Z");
    Run(3);
    DailyTasksSavegame& daily = *savegame().TasksSavegame.DailyTasksSavegame;
    // Takes the target made when the day changed and clears the stored one. The refresh below must
    // then work out its own, so the comparison can't succeed on a number merely left in place.
    const double target = std::exchange(daily.TaskMaxProgress, 0);
    RefreshDailyTasks(contexts());
    Step();
    EXPECT_EQ(target, daily.TaskMaxProgress);
}

TEST_F(TasksTest, ANewAgeRenewsTheTaskUnlessItIsDone)
{
    const auto evolve = [&] {
        game().GetEntityWithFeature(Features::Evolve)->isClaim(true);
        Run(0.05f);
    };
    const int32_t index = task()->index();
    // Far above what a task normally asks for, so a smaller target after evolving proves that it
    // was worked out again, though the index stays the same.
    task()->ReplaceTaskMaxProgress(1e6);
    task()->ReplaceTaskProgressIncrement(3);
    Run(0.05f);
    evolve();
    EXPECT_EQ(task()->index(), index);
    EXPECT_EQ(task()->taskProgress(), 0);
    EXPECT_LT(task()->taskMaxProgress(), 1e6);

    task()->ReplaceTaskProgressIncrement(1e6);
    Run(0.05f);
    GameEntity* complete = task();
    evolve();
    // Compares addresses: the finished task must be the same entity and not an equal one made
    // anew, or its uncollected reward would be lost.
    EXPECT_EQ(task(), complete);
    EXPECT_TRUE(complete->isComplete());
    EXPECT_TRUE(game().GetEntityWithFeature(Features::Tasks)->isTutorial()) << "no task was ever collected";
}

TEST_F(TasksTest, NoTaskAsksForMoreKillsThanABattleHas)
{
    // Food is boosted enormously so that the 10 expected below holds even for a player who is far
    // stronger than usual.
    Do("boost FoodProduction 10000");
    daily().CurrentTaskIdx = 1;
    // Clears the stored target, so the one read below comes from the refresh.
    daily().TaskMaxProgress = 0;
    RefreshDailyTasks(contexts());
    EXPECT_EQ(task()->taskType(), TaskType::KillUnits);
    EXPECT_EQ(task()->taskMaxProgress(), 10);
}

TEST_F(TasksTest, OnlyWhatTheTaskAsksForCounts)
{
    // Replaces whatever task is open with a bare one of the given type. The old one is gone after
    // the Step, so it can't take part in the counting. Without a unitIdx the task isn't tied to
    // one kind of unit.
    const auto open = [&](TaskType type, int32_t unitIdx = -1) -> GameEntity& {
        for (GameEntity& old : game().GetGroup(GameMatcher::Task())) old.isDestroyed(true);
        Step();
        GameEntity& task = game().CreateEntity();
        task.AddTaskType(type);
        task.AddTaskMaxProgress(100);
        task.AddTaskProgress(0);
        task.AddReward(game().CreateEntity());
        task.AddIndex(0);
        if (unitIdx >= 0) task.AddUnitIdx(unitIdx);
        // Raised last, so that whoever reacts to the flag finds the other components in place.
        task.isTask(true);
        return task;
    };
    const auto receive = [&](double coins) {
        GameEntity& received = game().CreateEntity();
        received.AddCurrencyType(CurrencyType::Coins);
        received.AddCurrencyReceived(coins);
    };
    GameEntity& coins = open(TaskType::CollectCoins);
    receive(5);
    receive(8);
    Step();
    EXPECT_EQ(coins.taskProgress(), 8) << "only the last amount of a frame counts";

    game().isBattleSession(true);
    game().battleSessionEntity()->isMainGameBattle(true);
    const auto unit = [&](bool isPlayer, int32_t index, UnitType type = UnitType::Melee) -> GameEntity& {
        GameEntity& made = game().CreateEntity();
        made.AddUnitIdx(index);
        made.AddUnitType(type);
        isPlayer ? made.isPlayer(true) : made.isEnemy(true);
        made.isUnit(true);
        return made;
    };
    GameEntity& spawn = open(TaskType::SpawnUnits, 1);
    // Each of these misses by one thing: index 0, index 2, an enemy with the right index, and a
    // decoy with the right index. Only the melee unit of the player made after them fits in full.
    unit(true, 0), unit(true, 2), unit(false, 1), unit(true, 1, UnitType::Decoy);
    Step();
    EXPECT_EQ(spawn.taskProgress(), 0);
    unit(true, 1);
    Step();
    EXPECT_EQ(spawn.taskProgress(), 1);

    GameEntity& kill = open(TaskType::KillUnits);
    // Two enemies and one unit of the player go in the same frame, and the count is 2.
    unit(false, 0).isDestroyed(true), unit(false, 1).isDestroyed(true), unit(true, 0).isDestroyed(true);
    Step();
    EXPECT_EQ(kill.taskProgress(), 2);
}

TEST_F(TasksTest, CoinsCountAsSoonAsABattleEarnsThem)
{
    GameEntity& open = *task();
    open.ReplaceTaskType(TaskType::CollectCoins);
    open.ReplaceTaskMaxProgress(100);
    StartBattle();
    // The cache holds the running total of the battle, so progress goes to 30 and then to 50, not
    // to 80. Skulls, put in afterwards, leave it at 50.
    for (const double earned : {30, 50}) {
        FindBattleCache(game(), CurrencyType::Coins)->ReplaceCurrencyCache(earned);
        Run(0.05f);
        EXPECT_EQ(open.taskProgress(), earned);
    }
    FindBattleCache(game(), CurrencyType::Skulls)->ReplaceCurrencyCache(70);
    Run(0.05f);
    EXPECT_EQ(open.taskProgress(), 50);
}

TEST_F(TasksTest, TheEndOfAFightProducesNoFood)
{
    GameEntity& open = *task();
    open.ReplaceTaskType(TaskType::ProduceFood);
    open.ReplaceTaskMaxProgress(100);
    StartBattle();
    // Stops at exactly 2 food, so anything that the end of the fight added would show in the
    // progress.
    ASSERT_TRUE(RunUntil(20, [&] { return game().food() == 2; }));
    Fell(true);
    Run(0.1f);
    EXPECT_EQ(open.taskProgress(), 2);
}

TEST_F(TasksTest, TheHomeScreenShowsTheTask)
{
    ASSERT_TRUE(task());
    EXPECT_EQ(GetTaskDescription(*task()), "Send out units");
    const auto rows = [&] {
        Run(1.5f);
        return contexts().ui.GetGroup(UiMatcher::TaskEntryUi()).size();
    };
    EXPECT_EQ(rows(), 1);
    FinishAndClaim();
    // Rows that still belong to a task. The group is live: it is empty right after the claim and
    // fills again while RunUntil waits.
    const auto& open = contexts().ui.GetGroup(ecs::AllOf(UiMatcher::TaskEntryUi(), UiMatcher::GameEntityRef()));
    EXPECT_TRUE(open.isEmpty());
    EXPECT_TRUE(RunUntil(2, [&] { return !open.isEmpty(); })) << "the next one takes its place";
    // Read in the very frame in which the row got its task, before it can have grown to full size.
    EXPECT_LT(Object("TaskEntryUiView").scale().x, 0.8f) << "and grows from its first frame on";
    TryStartABattle(contexts(), GameMode::Normal);
    EXPECT_EQ(rows(), 0);
}

TEST_F(TasksTest, WhoeverIsToBeSentOutStandsBesideIt)
{
    Run(1);
    EXPECT_TRUE(Object("TaskEntryUiView/Icon").isActive());
    daily().CurrentTaskIdx = 4; // for the first unit
    // The row shows either an icon or a unit, and the refresh has to switch from one to the other.
    RefreshDailyTasks(contexts());
    Run(1);
    EXPECT_FALSE(Object("TaskEntryUiView/Icon").isActive());
    EXPECT_TRUE(Object("TaskEntryUiView/Unit").isActive());
}

TEST_F(TasksTest, ItsGemsBurstOutOfItsRow)
{
    task()->ReplaceTaskProgressIncrement(task()->taskMaxProgress());
    Run(3);
    // Measured before the tap, because claiming changes the row.
    const host::Rect row = Object("TaskEntryUiView").worldRect();
    Tap("TaskEntryUiView");
    const auto gems = [&] { return Object("OverlayParent").findAll<CurrencyUiParticleView>(); };
    // Stops in the first frame that has gems, while they are still close to where they started.
    ASSERT_TRUE(RunUntil(1, [&] { return !gems().empty(); }));
    EXPECT_TRUE(row.Contains(gems().back()->object().worldPosition()));
}

using FinishedTask = RunningGame;

TEST_F(FinishedTask, PulsesWithoutShrinking)
{
    Do("timeline 2");
    Do("task 100000");
    // Leaves the home screen and comes back, so that the pulse is also tested on a row that was
    // shown again.
    for (const char* tab : {"Shop", "Home"}) {
        Run(1);
        Tap(std::string("BottomUiView/") + tab);
    }
    Run(0.3f);
    // RunUntil gives false when the condition never held, so this watches the scale in every frame
    // of the 5 seconds.
    EXPECT_FALSE(RunUntil(5, [&] { return Object("TaskEntryUiView").scale().x < 0.99f; }));
}

} // namespace
