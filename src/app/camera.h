// The eye on the battlefield.
#pragma once

#include "ecs/bases.h"
#include "host/scene/tween.h"

/// Lands a blow: the picture trembles, less and less. Another one replaces it.
host::Tween CameraShake(GameContext& game, float intensity, float duration);

/// Shows twenty world units across, whatever the shape of the screen.
struct CameraSizeSystem final : AppReaction, ecs::InitializeSystem {
    explicit CameraSizeSystem(Contexts& all);
    void Initialize() override { Fit(); }
    void Execute(AppEntities) override { Fit(); }
    void Fit();
};
