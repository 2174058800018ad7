#include "progression/tasks/tasks.h"

#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/lists.h"
#include "app/translate.h"
#include "battle/flow/balancing.h"
#include "battle/flow/battle.h"
#include "battle/units/unit_config.h"
#include "currency/currencies.h"
#include "host/data/enum_names.h"
#include "host/log.h"
#include "pilot/pilot.h"
#include "progression/stats/stat_tree.h"
#include "progression/tasks/tasks_config.h"
#include "progression/unlocks/unlocks.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"

namespace {

constexpr int32_t kTasksADay = 5;

GameEntity* tasksFeature(const GameContext& game) { return game.GetEntityWithFeature(Features::Tasks); }
TasksSavegame& tasksSavegame(const GameContext& game) { return game.gameSavegame()->TasksSavegame; }

const TaskConfig& GetTaskConfig(const TasksConfig& config, int32_t index)
{
    if (size_t(index) >= config.Tasks.size())
        host::log().Warning("TaskConfig index out of bounds: " + std::to_string(index));
    return GetAtIndexClamped(config.Tasks, index);
}

/// So much that the work takes every player about the same time, however strong he has become.
double GetTaskTarget(GameContext& game, const TaskConfig& task)
{
    const int32_t age = game.currentAge();
    const int32_t timeline = game.currentTimeLine();
    const int unitCost = Balancing::UnitFoodCost(0, age, timeline);
    const double units = GetStatValue(game, {StatType::FoodProduction, StatLayerType::All, 0}) / unitCost;
    switch (task.TaskType) {
    case TaskType::CollectCoins: {
        const double coins = Balancing::GetCoinsPerKill(0, age) * units * task.ValueMultiplier;
        return std::ceil(std::max(1.0, std::pow(1.01, timeline) * coins));
    }
    case TaskType::KillUnits:
    case TaskType::SpawnUnits:
        return std::max(1.0, std::trunc(units * task.ValueMultiplier));
    case TaskType::ProduceFood:
        return std::max(1.0, double(std::nearbyint(task.ValueMultiplier * float(unitCost))));
    }
    return 1;
}

GameEntity& CreateTask(GameContext& game, const TaskConfig& config)
{
    GameEntity& reward = game.CreateEntity();
    reward.AddRewardType(RewardType::Currency);
    reward.AddRewardAmount(config.GemRewardAmount);
    reward.AddCurrencyType(CurrencyType::Gems);
    reward.AddCurrencySource(CurrencySources::GemSources::TaskReward);
    reward.isParticlesSpawn(true);

    GameEntity& task = game.CreateEntity();
    task.AddTaskType(config.TaskType);
    task.AddTaskMaxProgress(GetTaskTarget(game, config));
    if (config.TaskType == TaskType::SpawnUnits && config.UnitIdx >= 0) task.AddUnitIdx(config.UnitIdx);
    task.AddReward(reward);
    task.isTask(true);
    return task;
}

/// First those that every player gets, then any that wasn't done today.
int32_t GetRandomTask(const GameContext& game)
{
    const TasksConfig& config = *game.tasksConfig();
    const TasksSavegame& savegame = tasksSavegame(game);
    if (size_t(savegame.TotalCompletedTasks) < config.SeededTasks.size())
        return config.SeededTasks[size_t(savegame.TotalCompletedTasks)];

    const std::vector<int32_t>& completed = savegame.DailyTasksSavegame->CompletedTasks;
    std::vector<int32_t> available;
    for (int32_t index = 0; index < int32_t(config.Tasks.size()); ++index)
        if (std::ranges::count(completed, index) == 0) available.push_back(index);
    host::log().Info("Available tasks: " + std::to_string(available.size()) + " / " +
                     std::to_string(config.Tasks.size()) + " Completed tasks: " + std::to_string(completed.size()));
    return available.empty() ? host::random().Range(0, int32_t(config.Tasks.size())) : GetRandomElement(available);
}

void TryCreateNextDailyTask(GameContext& game)
{
    const GameEntity* feature = tasksFeature(game);
    const auto& daily = tasksSavegame(game).DailyTasksSavegame;
    if (!feature || feature->isLocked() || feature->count() >= feature->maxCount() || !daily) return;
    GameEntity& task = CreateTask(game, GetTaskConfig(*game.tasksConfig(), daily->CurrentTaskIdx));
    task.AddIndex(daily->CurrentTaskIdx);
    if (daily->TaskMaxProgress > 0) task.ReplaceTaskMaxProgress(daily->TaskMaxProgress);
    task.AddTaskProgress(daily->ProgressOnTask);
}

void ResetDailyTaskSavegame(GameContext& game)
{
    auto& daily = tasksSavegame(game).DailyTasksSavegame;
    daily.emplace().LastTimeGenerated = DateTimeProvider::Now();
    daily->CurrentTaskIdx = GetRandomTask(game);
    tasksFeature(game)->ReplaceCount(0);
}

void CleanupTasks(Contexts& contexts)
{
    for (GameEntity& task : contexts.game.GetGroup(GameMatcher::Task())) task.isDestroyed(true);
    for (UiEntity& row : contexts.ui.GetGroup(ecs::AllOf(UiMatcher::TaskEntryUi(), UiMatcher::GameEntityRef())))
        row.isDestroyed(true);
}

} // namespace

std::string GetTaskDescription(const GameEntity& task)
{
    if (task.taskType() != TaskType::SpawnUnits)
        return Translate("General", "Task" + std::string(host::enumName(task.taskType())));
    if (!task.hasUnitIdx()) return Translate("General", "TaskSpawnUnits");
    const GameEntity* unit = task.context().contexts().game.GetEntityWithUnitProxy(task.unitIdx());
    return Translate("General", "TaskSpawnUnitX", unit ? unit->unitConfig()->UnitName.text() : "");
}

void RefreshDailyTasks(Contexts& contexts)
{
    GameContext& game = contexts.game;
    CleanupTasks(contexts);
    if (!IsFeatureUnlocked(game, Features::Tasks)) return;
    if (!tasksSavegame(game).DailyTasksSavegame) ResetDailyTaskSavegame(game);
    TryCreateNextDailyTask(game);
    TryCreateTaskEntryUiViews(contexts);
}

void TryCreateTaskEntryUiViews(Contexts& contexts)
{
    const UiEntity* panel = GetUniqueView(contexts.ui, "TasksUiView");
    if (!panel || !IsGameMode(contexts.game, GameMode::Normal)) return;
    host::Object* parent = panel->gameObjectLink()->findChild("DailyTasksParent");
    auto& rows = contexts.ui.GetGroup(ecs::AllOf(UiMatcher::TaskEntryUi(), UiMatcher::GameEntityRef()));
    const auto hasRow = [&](const GameEntity& task) {
        for (const UiEntity& row : rows)
            if (row.gameEntityRef() == task) return true;
        return false;
    };
    for (GameEntity& task :
         contexts.game.GetGroup(ecs::AllOf(GameMatcher::Task(), GameMatcher::TaskType(), GameMatcher::Reward())
                                    .NoneOf(GameMatcher::Destroyed()))) {
        if (hasRow(task)) continue;
        UiEntity& row = contexts.ui.CreateEntity();
        row.AddGameEntityRef(task);
        row.isTaskEntryUi(true);
        AddPrefab(row, "TaskEntryUiView", parent);
    }
}

void TryDestroyTaskUiViews(Contexts& contexts)
{
    for (UiEntity& row : contexts.ui.GetGroup(ecs::AllOf(UiMatcher::TaskEntryUi(), UiMatcher::GameEntityRef())))
        row.isDestroyed(true);
    TryDestroyUniqueView(contexts.ui, "TasksUiView");
}

namespace {

class TaskFeatureCreateSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskFeatureCreateSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::CurrentAge())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.hasCurrentAge() && !tasksFeature(game_); }
    void Execute(std::span<GameEntity* const>) override
    {
        const auto& daily = tasksSavegame(game_).DailyTasksSavegame;
        GameEntity& feature = game_.CreateEntity();
        feature.AddFeature(Features::Tasks);
        feature.AddBattleCountUnlock(BattleCountUnlocks::Tasks);
        feature.isLocked(!Unlocks::ShouldBeUnlocked(feature));
        feature.AddCount(daily ? int32_t(daily->CompletedTasks.size()) : 0);
        feature.AddMaxCount(kTasksADay);
        feature.isResetDaily(true);
        TryCreateNextDailyTask(game_);
    }
    GameContext& game_;
};

class TaskUiDestroyOnMainScreenSwitchSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit TaskUiDestroyOnMainScreenSwitchSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::MainScreenType())),
          contexts_(contexts)
    {}

private:
    bool Filter(const UiEntity& entity) const override
    {
        return entity.hasMainScreenType() && entity.mainScreenType() != MainScreenType::Home;
    }
    void Execute(std::span<UiEntity* const>) override { TryDestroyTaskUiViews(contexts_); }
    Contexts& contexts_;
};

/// What the player does in a battle moves the open task of one kind. Of several amounts in a frame the last one counts.
class TaskTracking : public ecs::ReactiveSystem<GameEntity> {
protected:
    TaskTracking(Contexts& contexts, TaskType type, const ecs::Trigger& trigger)
        : ReactiveSystem(contexts.game, trigger),
          game_(contexts.game),
          tasks_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::Task(), GameMatcher::TaskType())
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

    GameContext& game_;

private:
    ecs::Group<GameEntity>& tasks_;
    const TaskType type_;
};

class CoinTaskTracking final : public TaskTracking {
public:
    explicit CoinTaskTracking(Contexts& contexts)
        : TaskTracking(contexts, TaskType::CollectCoins, ecs::Added(GameMatcher::CurrencyReceived()))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasCurrencyReceived() && entity.hasCurrencyType() &&
               entity.currencyType() == CurrencyType::Coins && IsGameMode(game_, GameMode::Normal);
    }
    void Execute(std::span<GameEntity* const> received) override
    {
        for (const GameEntity* coins : received) Increase(coins->currencyReceived());
    }
};

class KillUnitTaskTracking final : public TaskTracking {
public:
    explicit KillUnitTaskTracking(Contexts& contexts)
        : TaskTracking(contexts, TaskType::KillUnits, ecs::Added(GameMatcher::Destroyed()))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isUnit() && entity.isEnemy() && IsMainGameBattle(game_);
    }
    void Execute(std::span<GameEntity* const> killed) override { Increase(double(killed.size())); }
};

class ProduceFoodTaskTracking final : public TaskTracking {
public:
    explicit ProduceFoodTaskTracking(Contexts& contexts)
        : TaskTracking(contexts, TaskType::ProduceFood, ecs::Removed(GameMatcher::Timer()))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasFood() && !entity.hasTimer() && IsMainGameBattle(game_);
    }
    void Execute(std::span<GameEntity* const>) override { Increase(1); }
};

class SpawnUnitTaskTracking final : public TaskTracking {
public:
    explicit SpawnUnitTaskTracking(Contexts& contexts)
        : TaskTracking(contexts, TaskType::SpawnUnits, ecs::Added(GameMatcher::Unit()))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isUnit() && entity.isPlayer() && entity.hasUnitIdx() && entity.hasUnitType() &&
               entity.unitType() != UnitType::Decoy && IsMainGameBattle(game_);
    }
    void Execute(std::span<GameEntity* const> units) override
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

class TasksOnUnlockSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TasksOnUnlockSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Locked())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return IsFeature(entity, Features::Tasks); }
    void Execute(std::span<GameEntity* const>) override { RefreshDailyTasks(contexts_); }
    Contexts& contexts_;
};

class TasksOnNewDaySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TasksOnNewDaySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::NewDay())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isNewDay() && IsFeature(entity, Features::Tasks);
    }
    void Execute(std::span<GameEntity* const> feature) override
    {
        ResetDailyTaskSavegame(contexts_.game);
        RefreshDailyTasks(contexts_);
        feature.front()->isNewDay(false);
    }
    Contexts& contexts_;
};

/// A new age asks for more: the task begins again, unless it only waits to be collected.
class TaskResetOnTimelineOrEvolveClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskResetOnTimelineOrEvolveClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          contexts_(contexts),
          complete_(contexts.game.GetGroup(
              ecs::AllOf(GameMatcher::Task(), GameMatcher::Complete()).NoneOf(GameMatcher::Destroyed())))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isClaim() && (entity.hasCurrentTimeLine() || IsFeature(entity, Features::Evolve)) &&
               IsGameMode(contexts_.game, GameMode::Normal);
    }
    void Execute(std::span<GameEntity* const>) override
    {
        if (!complete_.isEmpty()) return;
        if (auto& daily = tasksSavegame(contexts_.game).DailyTasksSavegame) {
            daily->ProgressOnTask = 0;
            daily->TaskMaxProgress = 0;
        }
        RefreshDailyTasks(contexts_);
    }
    Contexts& contexts_;
    ecs::Group<GameEntity>& complete_;
};

class TaskProgressSavegameWriteSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskProgressSavegameWriteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Task()), ecs::Added(GameMatcher::TaskProgress()),
                         ecs::Added(GameMatcher::Claim())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isTask() && entity.hasTaskType() && entity.hasTaskProgress() &&
               tasksSavegame(game_).DailyTasksSavegame;
    }
    void Execute(std::span<GameEntity* const> tasks) override
    {
        TasksSavegame& savegame = tasksSavegame(game_);
        for (const GameEntity* task : tasks) {
            savegame.DailyTasksSavegame->ProgressOnTask = task->taskProgress();
            savegame.DailyTasksSavegame->TaskMaxProgress = task->taskMaxProgress();
            if (!task->isClaim()) continue;
            savegame.DailyTasksSavegame->CompletedTasks.push_back(task->index());
            ++savegame.TotalCompletedTasks;
        }
    }
    GameContext& game_;
};

class TaskProgressIncrementSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskProgressIncrementSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::TaskProgressIncrement())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasTaskProgressIncrement() && entity.hasTaskProgress() && entity.hasTaskMaxProgress() &&
               !entity.isComplete() && IsGameMode(game_, GameMode::Normal);
    }
    void Execute(std::span<GameEntity* const> tasks) override
    {
        for (GameEntity* task : tasks)
            task->ReplaceTaskProgress(
                std::min(task->taskProgress() + task->taskProgressIncrement(), task->taskMaxProgress()));
    }
    GameContext& game_;
};

class TaskCompleteSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskCompleteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::TaskProgress()))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return !entity.isComplete() && entity.hasTaskProgress() && entity.hasTaskMaxProgress();
    }
    void Execute(std::span<GameEntity* const> tasks) override
    {
        for (GameEntity* task : tasks) {
            if (task->taskProgress() < task->taskMaxProgress()) continue;
            if (task->taskProgress() > task->taskMaxProgress()) task->ReplaceTaskProgress(task->taskMaxProgress());
            task->isComplete(true);
        }
    }
};

class TaskCompleteTrackingSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskCompleteTrackingSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Complete())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isTask() && entity.isComplete() && tasksFeature(contexts_.game);
    }
    void Execute(std::span<GameEntity* const>) override
    {
        contexts_.service.trackingService()->TrackDailyTaskComplete(tasksFeature(contexts_.game)->count());
    }
    Contexts& contexts_;
};

class TaskClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isTask() && entity.isClaim(); }
    void Execute(std::span<GameEntity* const> tasks) override
    {
        for (GameEntity* task : tasks) task->isDestroyed(true);
        GameEntity& feature = *tasksFeature(game_);
        feature.ReplaceCount(std::min(feature.count() + 1, feature.maxCount()));
        DailyTasksSavegame& daily = *tasksSavegame(game_).DailyTasksSavegame;
        daily.ProgressOnTask = 0;
        daily.TaskMaxProgress = 0;
        daily.CurrentTaskIdx = GetRandomTask(game_);
        TryCreateNextDailyTask(game_);
    }
    GameContext& game_;
};

/// The very first one that a player has done waits with a pointer at it.
class TaskTutorialSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskTutorialSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Task()), ecs::Added(GameMatcher::Complete())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isTask() && tasksFeature(game_); }
    void Execute(std::span<GameEntity* const> tasks) override
    {
        tasksFeature(game_)->isTutorial(tasksSavegame(game_).TotalCompletedTasks < 1 && tasks.back()->isComplete());
    }
    GameContext& game_;
};

/// Battles and live events have no room for tasks.
class TaskUiDestroyOnGameModeChangeSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TaskUiDestroyOnGameModeChangeSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::GameMode()), ecs::Added(GameMatcher::StartBattle())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isStartBattle() || (entity.hasGameMode() && !IsGameMode(entity, GameMode::Normal));
    }
    void Execute(std::span<GameEntity* const>) override { TryDestroyTaskUiViews(contexts_); }
    Contexts& contexts_;
};

class TaskUiCreateSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit TaskUiCreateSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::MainScreenType())),
          contexts_(contexts)
    {}

private:
    bool Filter(const UiEntity& entity) const override
    {
        return entity.hasMainScreenType() && entity.mainScreenType() == MainScreenType::Home;
    }
    void Execute(std::span<UiEntity* const>) override
    {
        GetOrCreateUniqueView(contexts_.ui, "TasksUiView");
        TryCreateTaskEntryUiViews(contexts_);
    }
    Contexts& contexts_;
};

const PilotCommand progress{"task AMOUNT", [](Contexts& contexts, const PilotCommand::Words& words) {
                                for (GameEntity& task : contexts.game.GetGroup(GameMatcher::Task()))
                                    task.ReplaceTaskProgressIncrement(std::stod(words[0]));
                            }};

} // namespace

TaskFeature::TaskFeature(Contexts& contexts)
{
    Add<TaskFeatureCreateSystem>(contexts);
    Add<TaskUiDestroyOnMainScreenSwitchSystem>(contexts);
    Add<TaskTrackingFeature>(contexts);
    Add<TasksOnUnlockSystem>(contexts);
    Add<TasksOnNewDaySystem>(contexts);
    Add<TaskResetOnTimelineOrEvolveClaimSystem>(contexts);
    Add<TaskProgressSavegameWriteSystem>(contexts);
    Add<TaskProgressIncrementSystem>(contexts);
    Add<TaskCompleteSystem>(contexts);
    Add<TaskCompleteTrackingSystem>(contexts);
    Add<TaskClaimSystem>(contexts);
    Add<TaskTutorialSystem>(contexts);
    Barrier& afterGame = *contexts.app.afterGameBarrier();
    afterGame.Add<TaskUiDestroyOnGameModeChangeSystem>(contexts);
    afterGame.Add<TaskUiCreateSystem>(contexts);
}
