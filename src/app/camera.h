// The eye on the battlefield.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"
#include "host/scene/tween.h"

/// Lands a blow: the picture trembles, less and less. Another one replaces it.
host::Tween CameraShake(GameContext& game, float intensity, float duration);

/// Shows twenty world units across, whatever the shape of the screen.
class CameraSizeSystem final : public ecs::ReactiveSystem<AppEntity>, public ecs::InitializeSystem {
public:
    explicit CameraSizeSystem(Contexts& contexts);

private:
    void Initialize() override { Fit(); }
    void Execute(std::span<AppEntity* const>) override { Fit(); }
    void Fit();

    GameContext& game_;
};
