/*
 * Finds the story part of an event's save record and looks up how long its runs took, for the
 * present run from the entity's own record and for the best one from the past records under the
 * event's name.
 */
#include "events/story/story.h"

#include "calendar/events.h"
#include "calendar/records.h"

EventStorySavegame* TryGetStoryEventSavegame(const GameEntity& event)
{
    EventSavegame* record = GetEventSavegameUntilStopped(event);
    return record && record->EventStorySavegame ? &*record->EventStorySavegame : nullptr;
}

std::optional<host::TimeSpan> TryGetStoryEventCompletionTime(const GameEntity& event)
{
    const EventStorySavegame* story = TryGetStoryEventSavegame(event);
    return story ? TryGetStoryEventCompletionTime(story->EventStoryCompletionSavegame) : std::nullopt;
}

std::optional<host::TimeSpan> TryGetFastestStoryEventCompletionTime(const GameContext& game, std::string_view eventName)
{
    std::optional<host::TimeSpan> fastest;
    for (const PastEventSavegame* run : GetAllPastSavegamesForEvent(game, eventName)) {
        const auto time = TryGetStoryEventCompletionTime(run->EventStoryCompletionSavegame);
        // Unfinished runs have no time and are passed over; runs of 50 and 28 minutes give 28.
        if (time && (!fastest || time < fastest)) fastest = time;
    }
    return fastest;
}
