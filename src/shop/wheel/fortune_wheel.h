// Fortune wheel: a free spin a day and a few more for videos, which come back one by one. The main game has a wheel,
// and each story event its own. A wheel's `Rewards` are its slots; `Activate` asks for a spin, and it is `Pending`
// while it turns towards the slot flagged `ChosenReward`.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameContext;
class GameEntity;
struct WheelConfig;

inline constexpr char kFortuneWheelView[] = "FortuneWheelUiView";

/// The wheel of the present game mode; nullptr where there is none.
GameEntity* TryGetCurrentWheel(const GameContext& game);
const WheelConfig& WheelConfigOf(const GameEntity& wheel);
int32_t SpinsLeft(const GameEntity& wheel);
/// Gives the prize at once when the player closes the wheel's screen, or the game.
void EndSpins(GameContext& game);

class FortuneWheelFeature final : public ecs::Feature {
public:
    explicit FortuneWheelFeature(Contexts& contexts);
};
