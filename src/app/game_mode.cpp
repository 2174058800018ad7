/*
 * The mode is a component on a single entity, which may also hold a reference to the event being
 * played. The queries read that entity or search the active events. Of the two systems, one sets
 * the normal mode at the start and the other takes back a special mode that has no active event.
 */
#include "app/game_mode.h"

#include "app/event_names.h"
#include "ecs/bases.h"

bool IsGameMode(const GameContext& game, GameMode mode) { return game.hasGameMode(mode); }
bool IsGameMode(const GameEntity& entity, GameMode mode) { return entity.hasGameMode(mode); }

GameEntity* TryGetGameModeEventEntity(const GameContext& game)
{
    const GameEntity* mode = game.gameModeEntity();
    // Both a missing mode entity and a missing reference end in nullptr, so callers need one
    // check.
    return mode ? mode->eventRefOr(nullptr).get() : nullptr;
}

GameEntity* TryGetGameModeEventEntity(const GameContext& game, GameMode mode)
{
    return IsGameMode(game, mode) ? TryGetGameModeEventEntity(game) : nullptr;
}

GameEntity* TryGetStoryEventEntity(GameContext& game)
{
    // Active events of other kinds, such as a race, are passed over; the first story found is
    // returned.
    for (GameEntity& event : game.GetGroup(ecs::AllOf(GameMatcher::ActiveEvent(), GameMatcher::EventName())))
        if (EventNames::IsEventStory(event.eventName())) return &event;
    return nullptr;
}

namespace {

struct GameModeInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { game.SetGameMode(GameMode::Normal); }
};

struct GameModeCorrectionSystem final : GameReaction {
    explicit GameModeCorrectionSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    // Also keeps the correction from answering itself, since it sets the normal mode.
    bool Accepts(const GameEntity& entity) const override { return entity.gameMode() != GameMode::Normal; }
    void Execute(GameEntities) override
    {
        // One active event of whatever kind is enough to keep the mode.
        if (!activeEvents_.isEmpty()) return;
        game.ReplaceGameMode(GameMode::Normal);
        GameEntity& mode = *game.gameModeEntity();
        // Otherwise TryGetGameModeEventEntity would still return an event in normal mode.
        if (mode.hasEventRef()) mode.RemoveEventRef();
    }

    ecs::Group<GameEntity>& activeEvents_ =
        game.GetGroup(ecs::AllOf(GameMatcher::EventName(), GameMatcher::ActiveEvent()));
};

} // namespace

GameModeFeature::GameModeFeature(Contexts& contexts)
{
    Add<GameModeInitializeSystem>(contexts);
    Add<GameModeCorrectionSystem>(contexts);
}
