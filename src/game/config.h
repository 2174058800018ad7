// Configuration: every value that a designer may change, for all features.
#pragma once

#include "ecs/bases.h"

/// Reads the files of assets/config once, before any other feature begins.
struct ConfigInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};

/// Starts the game with the world as its file has it now.
class WorldFeature final : public ecs::Feature {
public:
    explicit WorldFeature(Contexts& contexts);
};
