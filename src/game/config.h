// Configuration: every value that a designer may change, for all features.
#pragma once

#include "ecs/bases.h"

/// Reads the files of assets/config once, before any other feature begins.
struct ConfigInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};

/// Sets the world once more when the game begins. Files are read only once, so it is the same record.
class WorldFeature final : public ecs::Feature {
public:
    explicit WorldFeature(Contexts& contexts);
};
