// The way out of a battle that is going badly. The fight goes on behind the panel.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

class PauseFeatureInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit PauseFeatureInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override;
    GameContext& game_;
};

class PauseButtonUiCreateSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit PauseButtonUiCreateSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& start) const override;
    void Execute(std::span<GameEntity* const>) override;
    Contexts& contexts_;
};
