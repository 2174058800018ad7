// Event lifecycle: the calendar announces an event, it runs, and it is over.
#pragma once

#include "ecs/contexts.h"
#include "host/scene/task.h"

/// Brings records and entities in line with the calendar, and gives the entities that it made. It waits only for the
/// last standing of an online event that is over; any number of refreshes may be under way.
host::Task<std::vector<GameEntityRef>> RefreshEvent(Contexts& contexts);

/// Ends one that runs, with its `ChildRefs`; a player who is inside is sent home. Its record goes with a later refresh.
void StopEvent(GameEntity& event);

/// What announces, begins and ends events, for EventFeature.
void AddEventLifecycleSystems(ecs::Feature& feature, Contexts& contexts);
