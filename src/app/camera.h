// Camera: the eye on the battlefield.
#pragma once

#include "ecs/bases.h"
#include "host/scene/tween.h"

/// Lands a blow: the picture trembles, less and less. Another one replaces it.
host::Tween CameraShake(GameContext& game, float intensity, float duration);

/// Beside the world, compared with a phone: on a wide screen the world grows and the interface doesn't.
float interfaceSize(const GameContext& game);

/// All eyes on who decides a battle with his fall: glides towards him, so near that he fills the room below the ribbon
/// of victory or defeat.
void WatchFall(GameContext& game, float x, float height);
/// Back at once, for when nobody sees it.
void WatchField(GameContext& game);

/// Shows twenty world units across, whatever the shape of the screen.
struct CameraSizeSystem final : AppReaction, ecs::InitializeSystem {
    explicit CameraSizeSystem(Contexts& all);
    void Initialize() override { Fit(); }
    void Execute(AppEntities) override { Fit(); }
    void Fit();
};
