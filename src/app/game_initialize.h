// Game initialization: it begins once the app around it is ready.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Starts the game when advertising is ready, or after two seconds. Also keeps `DynamicScreenSize`.
class GameInitializeFeature final : public ecs::Feature {
public:
    /// `makeGame` builds the feature that holds the whole game.
    GameInitializeFeature(Contexts& contexts, std::function<std::shared_ptr<ecs::Feature>()> makeGame);
};
