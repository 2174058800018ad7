// Camera: what the player sees of the battlefield.
#pragma once

#include "ecs/bases.h"
#include "host/scene/tween.h"

/// Shakes the picture as after a blow, less and less. A new shake replaces the last one.
host::Tween CameraShake(GameContext& game, float intensity, float duration);

/// How large the interface is compared with the world, 1 on a phone: on a wide screen only the world grows.
float InterfaceSize(const GameContext& game);

/// Moves the camera to the unit or stronghold whose fall decides the battle, so near that it fills the room below the
/// ribbon of victory or defeat.
void WatchFall(GameContext& game, float x, float height);
/// Moves the camera back at once, for when nobody sees it.
void WatchField(GameContext& game);

/// Shows twenty world units across, whatever the shape of the screen.
struct CameraSizeSystem final : AppReaction, ecs::InitializeSystem {
    explicit CameraSizeSystem(Contexts& all);
    void Initialize() override { Fit(); }
    void Execute(AppEntities) override { Fit(); }
    void Fit();
};
