/*
 * Runs the daily tasks from choice to reward, with the savegame as the lasting record and one task
 * entity as its live copy. Trackers turn what happens in the game into a progress increment, which
 * is added up to the target, and reaching the target marks the task complete. A claim, set by the
 * row on the home screen, records the task as done, raises the day's count and draws the next one.
 * Progress and target are saved along the way, so a task can be rebuilt after a restart. Tasks and
 * rows are flagged as destroyed rather than removed at once, so searches for live tasks have to
 * leave out the flagged ones.
 */
#include "progression/tasks/tasks.h"

#include "ages/balancing.h"
#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/lists.h"
#include "app/translate.h"
#include "battle/flow/battle.h"
#include "config/tasks_config.h"
#include "config/unit_config.h"
#include "currency/currencies.h"
#include "events/story/quest_tracking.h"
#include "home/home_screen.h"
#include "host/data/enum_names.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

// Becomes the feature's maximum count, at which TryCreateNextDailyTask stops.
constexpr int32_t kTasksADay = 5;

GameEntity* GetTasksFeature(const GameContext& game) { return game.GetEntityWithFeature(Features::Tasks); }
TasksSavegame& GetTasksSavegame(const GameContext& game) { return game.gameSavegame()->TasksSavegame; }

const TaskConfig& GetTaskConfig(const TasksConfig& config, int32_t index)
{
    // The index comes from the savegame and may not fit the present configuration. A negative one
    // turns into a huge unsigned number, so this test catches it as well; the lookup below is
    // clamped.
    if (size_t(index) >= config.Tasks.size())
        host::log().Warning("TaskConfig index out of bounds: " + std::to_string(index));
    return GetAtIndexClamped(config.Tasks, index);
}

/// Chosen so that the task takes every player about the same time, weak or strong.
double GetTaskTarget(GameContext& game, const TaskConfig& task)
{
    const int32_t age = game.currentAge();
    const int32_t timeline = game.currentTimeLine();
    // The cost of unit 0 in the present age and timeline is the yardstick for the targets below.
    const int unitCost = Balancing::UnitFoodCost(0, age, timeline);
    // How many such units the food production pays for in one unit of time: production 4 at cost
    // 20 gives 0.2, and a multiplier of 100 then makes a target of 20 units.
    const double units = GetStatValue(game, {StatType::FoodProduction, StatLayerType::All, 0}) / unitCost;
    switch (task.TaskType) {
    case TaskType::CollectCoins: {
        const double coins = Balancing::GetCoinsPerKill(0, age) * units * task.ValueMultiplier;
        // Each timeline adds one percent on top of the last: timeline 10 raises the amount by
        // about 10.5 percent. Rounded up, and at least 1.
        return std::ceil(std::max(1.0, std::pow(1.01, timeline) * coins));
    }
    case TaskType::KillUnits:
    case TaskType::SpawnUnits:
        // Fractions are cut off, so 37.9 becomes 37, and 0.7 is lifted from 0 to 1. MaxTarget must
        // be at least 1, as std::clamp needs its bounds in order.
        return std::clamp(std::trunc(units * task.ValueMultiplier), 1.0, double(task.MaxTarget));
    case TaskType::ProduceFood:
        // Reckoned from the cost alone, without the production. With the usual rounding mode a
        // half goes to the even number: 0.5 times 25 is 12.5 and gives 12.
        return std::max(1.0, double(std::nearbyint(task.ValueMultiplier * float(unitCost))));
    }
    return 1;
}

GameEntity& CreateTask(GameContext& game, const TaskConfig& config)
{
    GameEntity& reward =
        CreateCurrencyReward(game, CurrencyType::Gems, config.GemRewardAmount, CurrencySources::GemSources::TaskReward);
    reward.isParticlesSpawn(true);

    GameEntity& task = game.CreateEntity();
    task.AddTaskType(config.TaskType);
    task.AddTaskMaxProgress(GetTaskTarget(game, config));
    // A negative index in the configuration leaves the component out, and then units of every kind
    // count.
    if (config.TaskType == TaskType::SpawnUnits && config.UnitIdx >= 0) task.AddUnitIdx(config.UnitIdx);
    task.AddReward(reward);
    task.isTask(true);
    return task;
}

/// First the tasks that every player gets, then a random one that wasn't done today.
int32_t GetRandomTask(const GameContext& game)
{
    const TasksConfig& config = *game.tasksConfig();
    const TasksSavegame& savegame = GetTasksSavegame(game);
    // The total goes on over the days, so the fixed tasks come once: with three of them, totals 0,
    // 1 and 2 pick them in order, and from 3 on the choice is random.
    if (size_t(savegame.TotalCompletedTasks) < config.SeededTasks.size())
        return config.SeededTasks[size_t(savegame.TotalCompletedTasks)];

    // From here on the daily record must exist; callers create it or have it already.
    const std::vector<int32_t>& completed = savegame.DailyTasksSavegame->CompletedTasks;
    std::vector<int32_t> available;
    for (int32_t index = 0; index < int32_t(config.Tasks.size()); ++index)
        if (std::ranges::count(completed, index) == 0) available.push_back(index);
    host::log().Info("Available tasks: " + std::to_string(available.size()) + " / " +
                     std::to_string(config.Tasks.size()) + " Completed tasks: " + std::to_string(completed.size()));
    // When all tasks were done today, the draw is from the whole list and one comes up again.
    return available.empty() ? host::random().Range(0, int32_t(config.Tasks.size())) : GetRandomElement(available);
}

/// Only in the main game: in a live event, the age and the food upgrades are those of the event, and while that ends,
/// what makes the player stronger isn't added up yet.
void TryCreateNextDailyTask(GameContext& game)
{
    const GameEntity* feature = GetTasksFeature(game);
    const auto& daily = GetTasksSavegame(game).DailyTasksSavegame;
    // Nothing is created before the feature exists and is unlocked, once the day's count is full,
    // or without a daily record to read from.
    if (!feature || feature->isLocked() || feature->count() >= feature->maxCount() || !daily) return;
    if (!IsGameMode(game, GameMode::Normal) || game.gameModeEntity()->isPending()) return;
    GameEntity& task = CreateTask(game, GetTaskConfig(*game.tasksConfig(), daily->CurrentTaskIdx));
    // Kept on the entity so that a claim can note which task was done.
    task.AddIndex(daily->CurrentTaskIdx);
    // A saved target wins over the one just computed, so a task that has begun keeps its goal even
    // if the player has grown stronger since. Zero means that none is saved yet.
    if (daily->TaskMaxProgress > 0) task.ReplaceTaskMaxProgress(daily->TaskMaxProgress);
    // Being complete isn't saved as such: a task stored at 20 of 20 gets its progress here, and
    // TaskCompleteSystem marks it complete again.
    task.AddTaskProgress(daily->ProgressOnTask);
}

// Begins the day's record anew. The feature entity must exist, because its count goes back to 0.
void ResetDailyTaskSavegame(GameContext& game)
{
    auto& daily = GetTasksSavegame(game).DailyTasksSavegame;
    // The fresh record has an empty list of completed tasks. It has to be in place before
    // GetRandomTask, which reads that list and would otherwise leave out what was done the day
    // before.
    daily.emplace().LastTimeGenerated = DateTimeProvider::Now();
    daily->CurrentTaskIdx = GetRandomTask(game);
    GetTasksFeature(game)->ReplaceCount(0);
}

/// The rows that show a task. One whose task was collected has lost its reference, and fades out.
ecs::Group<UiEntity>& RowsWithTask(UiContext& ui)
{
    return ui.GetGroup(ecs::AllOf(UiMatcher::TaskEntryUi(), UiMatcher::GameEntityRef()));
}

void CleanupTasks(Contexts& contexts)
{
    for (GameEntity& task : contexts.game.GetGroup(GameMatcher::Task())) task.isDestroyed(true);
    // Rows that are fading out have no reference any more and finish by themselves.
    for (UiEntity& row : RowsWithTask(contexts.ui)) row.isDestroyed(true);
}

} // namespace

std::string GetTaskDescription(const GameEntity& task)
{
    if (task.taskType() != TaskType::SpawnUnits)
        return Translate("General", "Task" + std::string(host::EnumName(task.taskType())));
    if (!task.hasUnitIdx()) return Translate("General", "TaskSpawnUnits");
    // The unit may not be found, and then the text is filled with an empty name.
    const GameEntity* unit = GameOf(task).GetEntityWithUnitProxy(task.unitIdx());
    return Translate("General", "TaskSpawnUnitX", unit ? unit->unitConfig()->UnitName.Text() : "");
}

// Safe to repeat: old tasks and their rows are flagged first, even if the feature is locked, and
// the new task is then built from the record.
void RefreshDailyTasks(Contexts& contexts)
{
    GameContext& game = contexts.game;
    CleanupTasks(contexts);
    if (!IsFeatureUnlocked(game, Features::Tasks)) return;
    // Only a missing record is filled here. An existing one is kept, whatever its day, so a new
    // day has to reset it before calling this.
    if (!GetTasksSavegame(game).DailyTasksSavegame) ResetDailyTaskSavegame(game);
    TryCreateNextDailyTask(game);
    TryCreateTaskEntryUiViews(contexts);
}

void TryCreateTaskEntryUiViews(Contexts& contexts)
{
    // Rows hang below the panel, so without it nothing is created; the home screen calls again
    // once the panel is there.
    const UiEntity* panel = GetUniqueView(contexts.ui, "TasksUiView");
    if (!panel || !IsGameMode(contexts.game, GameMode::Normal)) return;
    host::Object& parent = panel->gameObjectLink()->GetChild("DailyTasksParent");
    // Several callers can ask for the same task, such as the home screen and a row that has just
    // faded out. This keeps it to one row for each task.
    const auto hasRow = [&](const GameEntity& task) {
        for (const UiEntity& row : RowsWithTask(contexts.ui))
            if (row.gameEntityRef() == task) return true;
        return false;
    };
    for (GameEntity& task :
         contexts.game.GetGroup(ecs::AllOf(GameMatcher::Task(), GameMatcher::TaskType(), GameMatcher::Reward())
                                    .NoneOf(GameMatcher::Destroyed()))) {
        if (hasRow(task)) continue;
        UiEntity& row = contexts.ui.CreateEntity();
        // Comes before the prefab because the row's Setup() reads the task through this reference.
        row.AddGameEntityRef(task);
        row.isTaskEntryUi(true);
        AddPrefab(row, "TaskEntryUiView", &parent);
    }
}

namespace {

// Rows without a task aren't found here; they are left to the panel's Cleanup(), which goes
// through all rows.
void TryDestroyTaskUiViews(Contexts& contexts)
{
    for (UiEntity& row : RowsWithTask(contexts.ui)) row.isDestroyed(true);
    TryDestroyUniqueView(contexts.ui, "TasksUiView");
}

struct TaskFeatureCreateSystem final : GameReaction {
    explicit TaskFeatureCreateSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrentAge())) {}
    // The age can change many times, but the feature is created once.
    bool Accepts(const GameEntity&) const override { return !GetTasksFeature(game); }
    void Execute(GameEntities) override
    {
        const auto& daily = GetTasksSavegame(game).DailyTasksSavegame;
        GameEntity& feature =
            CreateFeature(game, Features::Tasks, &GameEntity::AddBattleCountUnlock, BattleCountUnlocks::Tasks);
        // The length of the saved list restores the day's count: after a restart with three tasks
        // done, the feature begins at 3 of 5.
        feature.AddCount(daily ? int32_t(daily->CompletedTasks.size()) : 0);
        feature.AddMaxCount(kTasksADay);
        feature.isResetDaily(true);
    }
};

struct TaskUiDestroyOnMainScreenSwitchSystem final : UiReaction {
    explicit TaskUiDestroyOnMainScreenSwitchSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::MainScreenType()))
    {}
    bool Accepts(const UiEntity& entity) const override { return entity.mainScreenType() != MainScreenType::Home; }
    void Execute(UiEntities) override { TryDestroyTaskUiViews(contexts); }
};

/// Counts what the player does in a battle for the open task of one kind. Of several amounts in a frame the last one
/// counts.
struct TaskTracking : GameReaction {
    // The group leaves out complete and destroyed tasks, so nothing is counted for a task that
    // waits to be collected.
    TaskTracking(Contexts& all, TaskType type, const ecs::Trigger& trigger)
        : GameReaction(all, trigger),
          tasks_(game.GetGroup(ecs::AllOf(GameMatcher::Task(), GameMatcher::TaskType())
                                   .NoneOf(GameMatcher::Complete(), GameMatcher::Destroyed()))),
          type_(type)
    {}
    /// `unitIdx`: tasks for other units stay as they are.
    void Increase(double amount, std::optional<int32_t> unitIdx = {})
    {
        for (GameEntity& task : tasks_)
            if (task.taskType() == type_ && (!task.hasUnitIdx() || task.unitIdx() == unitIdx))
                task.ReplaceTaskProgressIncrement(amount);
    }

    ecs::Group<GameEntity>& tasks_;
    const TaskType type_;
};

struct CoinTaskTracking final : TaskTracking {
    explicit CoinTaskTracking(Contexts& all)
        : TaskTracking(all, TaskType::CollectCoins, ecs::Gained(GameMatcher::CurrencyReceived()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Coins count anywhere in the main game, while the other trackers ask for a main game
        // battle.
        return entity.hasCurrencyType(CurrencyType::Coins) && IsGameMode(game, GameMode::Normal);
    }
    void Execute(GameEntities received) override
    {
        for (const GameEntity* coins : received) Increase(coins->currencyReceived());
    }
};

struct KillUnitTaskTracking final : TaskTracking {
    explicit KillUnitTaskTracking(Contexts& all)
        : TaskTracking(all, TaskType::KillUnits, ecs::Added(GameMatcher::Destroyed()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.isUnit() && entity.isEnemy() && IsMainGameBattle(game);
    }
    // The kills of one step go in as a single amount, because a second call would replace the
    // first: three kills are one increase by 3.
    void Execute(GameEntities killed) override { Increase(double(killed.size())); }
};

// The loss of the timer on an endless food entity is the sign that food was produced, and each
// reaction adds 1.
struct ProduceFoodTaskTracking final : TaskTracking {
    explicit ProduceFoodTaskTracking(Contexts& all)
        : TaskTracking(all, TaskType::ProduceFood, ecs::Lost(GameMatcher::Timer()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // The end of a fight takes the timer away, too: then it isn't endless any more.
        return entity.hasFood() && entity.isEndless() && IsMainGameBattle(game);
    }
    void Execute(GameEntities) override { Increase(1); }
};

struct SpawnUnitTaskTracking final : TaskTracking {
    explicit SpawnUnitTaskTracking(Contexts& all)
        : TaskTracking(all, TaskType::SpawnUnits, ecs::Gained(GameMatcher::Unit()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // The index is required because Execute hands it on, to be compared with the unit a task
        // may name. Decoys don't count.
        return entity.isPlayer() && entity.hasUnitIdx() && entity.hasUnitType() &&
               entity.unitType() != UnitType::Decoy && IsMainGameBattle(game);
    }
    void Execute(GameEntities units) override
    {
        for (const GameEntity* unit : units) Increase(1, unit->unitIdx());
    }
};

class TaskTrackingFeature final : public ecs::Feature {
public:
    explicit TaskTrackingFeature(Contexts& contexts)
    {
        Add<CoinTaskTracking>(contexts);
        Add<KillUnitTaskTracking>(contexts);
        Add<ProduceFoodTaskTracking>(contexts);
        Add<SpawnUnitTaskTracking>(contexts);
    }
};

struct TasksOnUnlockSystem final : GameReaction {
    explicit TasksOnUnlockSystem(Contexts& all) : GameReaction(all, Removed(GameMatcher::Locked())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Tasks); }
    // The first unlock finds no daily record, so the refresh creates it along with the first task.
    void Execute(GameEntities) override { RefreshDailyTasks(contexts); }
};

struct TasksOnNewDaySystem final : GameReaction {
    explicit TasksOnNewDaySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::NewDay())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Tasks); }
    void Execute(GameEntities feature) override
    {
        // Has to come first: the refresh would keep the existing record, with its old progress and
        // completed tasks.
        ResetDailyTaskSavegame(game);
        RefreshDailyTasks(contexts);
        // The flag is taken back so that the next day can set it again and trigger this system.
        feature.front()->isNewDay(false);
    }
};

/// A new age has higher targets: the task begins again, unless it only waits to be collected.
struct TaskResetOnTimelineOrEvolveClaimSystem final : GameReaction {
    explicit TaskResetOnTimelineOrEvolveClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return (entity.hasCurrentTimeLine() || IsFeature(entity, Features::Evolve)) &&
               IsGameMode(game, GameMode::Normal);
    }
    void Execute(GameEntities) override
    {
        // A complete task keeps its progress and its reward, and nothing is refreshed.
        if (!complete_.isEmpty()) return;
        if (auto& daily = GetTasksSavegame(game).DailyTasksSavegame) {
            // A task at 12 of 40 goes back to 0, and the zero target makes TryCreateNextDailyTask
            // keep the newly computed one. The index stays, so it is the same task with another
            // goal.
            daily->ProgressOnTask = 0;
            daily->TaskMaxProgress = 0;
        }
        RefreshDailyTasks(contexts);
    }
    ecs::Group<GameEntity>& complete_ =
        game.GetGroup(ecs::AllOf(GameMatcher::Task(), GameMatcher::Complete()).NoneOf(GameMatcher::Destroyed()));
};

struct TaskProgressSavegameWriteSystem final : GameReaction {
    // A new task is a trigger too, so that its computed target is saved before any progress is
    // made.
    explicit TaskProgressSavegameWriteSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Task()), Added(GameMatcher::TaskProgress()), Added(GameMatcher::Claim()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Event quests also carry progress but aren't daily tasks. The record is tested because
        // Execute reads it unchecked.
        return entity.isTask() && entity.hasTaskType() && entity.hasTaskProgress() &&
               GetTasksSavegame(game).DailyTasksSavegame;
    }
    void Execute(GameEntities tasks) override
    {
        TasksSavegame& savegame = GetTasksSavegame(game);
        for (const GameEntity* task : tasks) {
            savegame.DailyTasksSavegame->ProgressOnTask = task->taskProgress();
            savegame.DailyTasksSavegame->TaskMaxProgress = task->taskMaxProgress();
            // Up to here progress and target are stored for any task; what follows happens once it
            // is collected.
            if (!task->isClaim()) continue;
            // This list keeps the task out of today's draws, and its length gives the day's count
            // after a restart.
            savegame.DailyTasksSavegame->CompletedTasks.push_back(task->index());
            ++savegame.TotalCompletedTasks;
        }
    }
};

struct TaskProgressIncrementSystem final : GameReaction {
    explicit TaskProgressIncrementSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::TaskProgressIncrement()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Event quests share this step with daily tasks, and each kind advances only in its own
        // game mode.
        return entity.hasTaskProgress() && entity.hasTaskMaxProgress() && !entity.isComplete() &&
               IsGameMode(game, entity.isEventQuest() ? GameMode::EventStory : GameMode::Normal);
    }
    void Execute(GameEntities tasks) override
    {
        for (GameEntity* task : tasks)
            task->ReplaceTaskProgress(
                std::min(task->taskProgress() + task->taskProgressIncrement(), task->taskMaxProgress()));
    }
};

struct TaskCompleteSystem final : GameReaction {
    explicit TaskCompleteSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::TaskProgress())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return !entity.isComplete() && entity.hasTaskMaxProgress();
    }
    void Execute(GameEntities tasks) override
    {
        for (GameEntity* task : tasks) {
            // Reaching the target exactly is enough.
            if (task->taskProgress() < task->taskMaxProgress()) continue;
            // Progress can also come from elsewhere than the capped increment, such as the
            // savegame, so it is cut to the target here as well.
            if (task->taskProgress() > task->taskMaxProgress()) task->ReplaceTaskProgress(task->taskMaxProgress());
            task->isComplete(true);
        }
    }
};

struct TaskCompleteTrackingSystem final : GameReaction {
    explicit TaskCompleteTrackingSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Complete())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isTask() && GetTasksFeature(game); }
    void Execute(GameEntities) override
    {
        // The count doesn't include this task yet, as it rises only on collection: the first task
        // of the day is reported as 0.
        contexts.service.trackingService()->TrackDailyTaskComplete(GetTasksFeature(game)->count());
    }
};

struct TaskClaimSystem final : GameReaction {
    explicit TaskClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isTask(); }
    void Execute(GameEntities tasks) override
    {
        // The flag also tells the row to let go of the task and fade out.
        for (GameEntity* task : tasks) task->isDestroyed(true);
        GameEntity& feature = *GetTasksFeature(game);
        // At 4 of 5 the count becomes 5, and the last call below then creates nothing: the day is
        // over.
        feature.ReplaceCount(std::min(feature.count() + 1, feature.maxCount()));
        DailyTasksSavegame& daily = *GetTasksSavegame(game).DailyTasksSavegame;
        // Cleared before the next task is created, or it would start with the old task's progress
        // and target.
        daily.ProgressOnTask = 0;
        daily.TaskMaxProgress = 0;
        // Drawn after the day's last task, too. That index stays unused, because the next day's
        // reset draws again.
        daily.CurrentTaskIdx = GetRandomTask(game);
        TryCreateNextDailyTask(game);
    }
};

/// The first task that a player ever completes gets a pointer until it is collected.
struct TaskTutorialSystem final : GameReaction {
    explicit TaskTutorialSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Task()), Added(GameMatcher::Complete()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isTask() && GetTasksFeature(game); }
    void Execute(GameEntities tasks) override
    {
        // Worked out anew for each added or completed task. Collecting the first one raises the
        // total to 1, so the arrival of the next task switches the pointer off.
        GetTasksFeature(game)->isTutorial(GetTasksSavegame(game).TotalCompletedTasks < 1 && tasks.back()->isComplete());
    }
};

/// Battles and live events have no room for tasks.
struct TaskUiDestroyOnGameModeChangeSystem final : GameReaction {
    explicit TaskUiDestroyOnGameModeChangeSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::GameMode()), Added(GameMatcher::StartBattle()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // A battle start is enough by itself; a change of game mode counts only if it leads away
        // from the normal one.
        return entity.isStartBattle() || (entity.hasGameMode() && !IsGameMode(entity, GameMode::Normal));
    }
    void Execute(GameEntities) override { TryDestroyTaskUiViews(contexts); }
};

struct TaskUiCreateSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        if (tasks_.isEmpty()) TryCreateNextDailyTask(game); // after a start, or a day that began in a live event
        // The panel comes first, since TryCreateTaskEntryUiViews does nothing without it.
        GetOrCreateUniqueView(ui, "TasksUiView");
        TryCreateTaskEntryUiViews(contexts);
    }
    ecs::Group<GameEntity>& tasks_ = game.GetGroup(GameMatcher::Task());
};

} // namespace

TaskFeature::TaskFeature(Contexts& contexts)
{
    Add<TaskFeatureCreateSystem>(contexts);
    Add<TaskUiDestroyOnMainScreenSwitchSystem>(contexts);
    Add<TaskTrackingFeature>(contexts);
    Add<QuestTrackingFeature>(contexts);
    Add<TasksOnUnlockSystem>(contexts);
    Add<TasksOnNewDaySystem>(contexts);
    Add<TaskResetOnTimelineOrEvolveClaimSystem>(contexts);
    // Stands ahead of TaskClaimSystem, as both react to a claim. The finished task must be in the
    // completed list, and the total raised, before the next one is drawn; the other way round, the
    // old progress would also be written over the cleared record.
    Add<TaskProgressSavegameWriteSystem>(contexts);
    Add<TaskProgressIncrementSystem>(contexts);
    Add<TaskCompleteSystem>(contexts);
    Add<TaskCompleteTrackingSystem>(contexts);
    Add<TaskClaimSystem>(contexts);
    Add<TaskTutorialSystem>(contexts);
    // The systems that remove or create the panel for a game mode or the home screen go into this
    // barrier instead of the feature's own list.
    Barrier& afterGame = *contexts.app.afterGameBarrier();
    afterGame.Add<TaskUiDestroyOnGameModeChangeSystem>(contexts);
    afterGame.Add<TaskUiCreateSystem>(contexts);
}
