// Game mode: whether the player fights through the ages, plays a story event or races others.
#pragma once

#include "ecs/enums.h"
#include "ecs/system.h"

class Contexts;
class GameContext;
class GameEntity;

bool IsGameMode(const GameContext& game, GameMode mode);
/// For filters of systems that watch the mode.
bool IsGameMode(const GameEntity& entity, GameMode mode);

/// The event that is being played; nullptr in the normal game.
GameEntity* TryGetGameModeEventEntity(const GameContext& game);
/// The same, but only in this mode.
GameEntity* TryGetGameModeEventEntity(const GameContext& game, GameMode mode);
/// The story that runs, whether or not it is being played; nullptr without one.
GameEntity* TryGetStoryEventEntity(GameContext& game);

/// The game starts in its normal mode, and returns there when no event is left to be played.
class GameModeFeature final : public ecs::Feature {
public:
    explicit GameModeFeature(Contexts& contexts);
};
