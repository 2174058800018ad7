// Event lifecycle: the calendar announces an event, it runs, and it is over.
#pragma once

#include "ecs/contexts.h"
#include "host/scene/task.h"

/// Brings records and entities in line with the calendar. It waits only for the final score of an online event that is
/// over. Several refreshes may run at once.
host::Task<> RefreshEvent(Contexts& contexts);

/// Ends one that runs, with its `ChildRefs`; a player who is inside returns to the normal game. A later refresh removes
/// its record.
void StopEvent(GameEntity& event);

/// The systems that announce, begin and end events, for EventFeature.
void AddEventLifecycleSystems(ecs::Feature& feature, Contexts& contexts);
