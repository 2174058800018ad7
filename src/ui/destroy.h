// Destroy: the end of entities.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameEntity;

/// Flags the entity and its children `Destroyed`.
void DestroyWithChildren(GameEntity& entity);

/// The only place where entities flagged `Destroyed` are destroyed, once a frame, after everybody has seen them. When
/// the game quits, all others are, too.
class DestroyFeature final : public ecs::Feature {
public:
    explicit DestroyFeature(Contexts& contexts);
};

/// Debug builds report and remove entities that somebody forgot: those without any component but an id.
class SanityCheckFeature final : public ecs::Feature {
public:
    explicit SanityCheckFeature(Contexts& contexts);
};
