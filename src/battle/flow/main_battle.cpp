#include "battle/flow/main_battle.h"

#include "app/game_mode.h"
#include "home/navigation.h"
#include "progression/ages/age_config.h"
#include "progression/ages/ages.h"
#include "savegame/records/savegame.h"

namespace {

class CurrentBattleInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit CurrentBattleInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        AgesSavegame& ages = game_.gameSavegame()->AgesSavegame;
        game_.SetMaxBattleInTimeline(ages.MaxBattleInCurrentTimeline);
        AgeSavegame& record = ages.CurrentAge;
        const int32_t last = int32_t(GetCurrentTimeLineConfig(game_).Ages.size()) - 1;
        record.MaxBattle = std::clamp(record.MaxBattle, 0, last);
        game_.SetMaxBattle(record.MaxBattle);
        GameEntity& battle = game_.SetCurrentBattle(record.MaxBattle);
        battle.isMaxed(!HasNextBattle(game_) && record.AllBattlesWon);
    }
    GameContext& game_;
};

class CurrentBattleTitleSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit CurrentBattleTitleSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::CurrentBattle()),
                         ecs::Added(GameMatcher::CurrentAge())),
          ui_(contexts.ui)
    {}

private:
    bool Filter(const GameEntity&) const override { return IsMainScreenTypeOpen(ui_, MainScreenType::Home); }
    void Execute(std::span<GameEntity* const>) override { SetBattleTitle(ui_); }
    UiContext& ui_;
};

class BattleCountInitSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit BattleCountInitSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        game_.SetBattlesCompletedCount(game_.gameSavegame()->BattleStatisticsSavegame.BattlesCompleted);
    }
    GameContext& game_;
};

class MaxBattleSavegameSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MaxBattleSavegameSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::MaxBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.hasMaxBattle(); }
    void Execute(std::span<GameEntity* const>) override { GetCurrentAgeSavegame(game_).MaxBattle = game_.maxBattle(); }
    GameContext& game_;
};

class MaxBattleInTimelineSavegameSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MaxBattleInTimelineSavegameSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::MaxBattleInTimeline())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasMaxBattleInTimeline() && IsGameMode(game_, GameMode::Normal);
    }
    void Execute(std::span<GameEntity* const>) override
    {
        game_.gameSavegame()->AgesSavegame.MaxBattleInCurrentTimeline = game_.maxBattleInTimeline();
    }
    GameContext& game_;
};

class BattlesPlayedInAgeSavegameSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattlesPlayedInAgeSavegameSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Destroyed())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isBattleSession() && entity.isMainGameBattle();
    }
    void Execute(std::span<GameEntity* const>) override
    {
        AgeSavegame& age = GetCurrentAgeSavegame(game_);
        ++age.BattlesPlayedInPlayerAge;
        ++age.BattlesPlayedInEnemyAge;
    }
    GameContext& game_;
};

} // namespace

MainBattleFeature::MainBattleFeature(Contexts& contexts)
{
    Add<CurrentBattleInitializeSystem>(contexts);
    Add<CurrentBattleTitleSystem>(contexts);
    Add<BattleCountInitSystem>(contexts);
    Add<MaxBattleSavegameSystem>(contexts);
    Add<MaxBattleInTimelineSavegameSystem>(contexts);
    Add<BattlesPlayedInAgeSavegameSystem>(contexts);
}
