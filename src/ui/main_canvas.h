// Main canvas: fits the interface to the screen: its scale, its notches, and the room for a banner.
#pragma once

#include "ecs/system.h"
#include "host/data/record.h"

class Contexts;

struct MainCanvasConfig {
    host::Vec2 ReferenceResolution;
    void Describe(auto& f) { f("ReferenceResolution", ReferenceResolution); }
};

class MainCanvasFeature final : public ecs::Feature {
public:
    explicit MainCanvasFeature(Contexts& contexts);
};
