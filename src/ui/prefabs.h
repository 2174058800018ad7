// Prefabs: entities get their objects in the scene. Add an entity's components first: its views read them while they
// are set up.
#pragma once

#include "ecs/contexts.h"
#include "host/math.h"

/// A new object of the template, or one that waits in its pool when the entity is flagged `Pooled`.
host::Object& AddPrefab(GameEntity& entity, std::string_view templateId, host::Vec2 position = {}, float degrees = 0,
                        host::Object* parent = nullptr);
host::Object& AddPrefab(GameEntity& entity, const host::Template& made, host::Vec2 position = {}, float degrees = 0,
                        host::Object* parent = nullptr);

/// Under the safe area unless a parent is given.
host::Object& AddPrefab(UiEntity& entity, std::string_view templateId, host::Object* parent = nullptr);
host::Object& AddPrefab(UiEntity& entity, const host::Template& made, host::Object* parent = nullptr);

/// The second entity belongs to the first one's interface and ends with it.
void AttachSubUi(UiEntity& entity, UiEntity& part);
