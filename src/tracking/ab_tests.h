// A/B tests: the experiments in the running game.
#pragma once

#include "ecs/bases.h"

/// Reports the player's experiments, once for each start.
struct TrackActiveExperimentsSystem final : AppReaction {
    explicit TrackActiveExperimentsSystem(Contexts& all);
    bool Accepts(const AppEntity&) const override { return app.hasSavegame(); }
    void Execute(AppEntities) override;
};

/// Changes a player's variants when asked to, and what the experiments change in the game.
class ABTestsFeature final : public ecs::Feature {
public:
    explicit ABTestsFeature(Contexts& contexts);
};
