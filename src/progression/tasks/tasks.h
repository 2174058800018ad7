// Daily tasks: one small goal at a time for the main battles, up to five a day. The home screen shows it, and once it
// is `Complete`, a tap there brings gems. Its `Index` is its place in the configuration.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameEntity;

std::string GetTaskDescription(const GameEntity& task);

/// Renews the open task: its progress and target come from the savegame, a missing target is computed from what the
/// player can do now.
void RefreshDailyTasks(Contexts& contexts);

/// On the home screen, for tasks that have no row yet.
void TryCreateTaskEntryUiViews(Contexts& contexts);

class TaskFeature final : public ecs::Feature {
public:
    explicit TaskFeature(Contexts& contexts);
};
