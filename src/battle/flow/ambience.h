// Ambience and music follow the game: a normal battle sounds like its age, a story event always does.
#pragma once

#include "ecs/system.h"

class Contexts;

class GameAudioFeature final : public ecs::Feature {
public:
    explicit GameAudioFeature(Contexts& contexts);
};
