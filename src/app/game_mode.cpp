#include "app/game_mode.h"

#include "ecs/contexts.h"

bool IsGameMode(const GameContext& game, GameMode mode) { return game.hasGameMode() && game.gameMode() == mode; }
bool IsGameMode(const GameEntity& entity, GameMode mode) { return entity.hasGameMode() && entity.gameMode() == mode; }

GameEntity* TryGetGameModeEventEntity(const GameContext& game)
{
    const GameEntity* mode = game.gameModeEntity();
    return mode && mode->hasEventRef() ? mode->eventRef().get() : nullptr;
}

GameEntity* TryGetGameModeEventEntity(const GameContext& game, GameMode mode)
{
    return IsGameMode(game, mode) ? TryGetGameModeEventEntity(game) : nullptr;
}

namespace {

class GameModeInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit GameModeInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override { game_.SetGameMode(GameMode::Normal); }
    GameContext& game_;
};

class GameModeCorrectionSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit GameModeCorrectionSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::GameMode())),
          game_(contexts.game),
          activeEvents_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::EventName(), GameMatcher::ActiveEvent())))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasGameMode() && entity.gameMode() != GameMode::Normal;
    }
    void Execute(std::span<GameEntity* const>) override
    {
        if (!activeEvents_.isEmpty()) return;
        game_.ReplaceGameMode(GameMode::Normal);
        GameEntity& mode = *game_.gameModeEntity();
        if (mode.hasEventRef()) mode.RemoveEventRef();
    }

    GameContext& game_;
    ecs::Group<GameEntity>& activeEvents_;
};

} // namespace

GameModeFeature::GameModeFeature(Contexts& contexts)
{
    Add<GameModeInitializeSystem>(contexts);
    Add<GameModeCorrectionSystem>(contexts);
}
