// The experiments in the running game.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Reports the player's experiments, once for each start.
class TrackActiveExperimentsSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit TrackActiveExperimentsSystem(Contexts& contexts);

private:
    bool Filter(const AppEntity&) const override { return contexts_.app.hasSavegame(); }
    void Execute(std::span<AppEntity* const>) override;
    Contexts& contexts_;
};

/// Changes a player's variants when asked to, and what the experiments change in the game.
class ABTestsFeature final : public ecs::Feature {
public:
    explicit ABTestsFeature(Contexts& contexts);
};
