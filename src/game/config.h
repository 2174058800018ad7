// Everything that a designer may turn, at hand for all features.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Reads the files of assets/config once, before any other feature begins.
class ConfigInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit ConfigInitializeSystem(Contexts& contexts) : contexts_(contexts) {}

private:
    void Initialize() override;
    Contexts& contexts_;
};

/// Starts the game with the world as its file has it now.
class WorldFeature final : public ecs::Feature {
public:
    explicit WorldFeature(Contexts& contexts);
};
