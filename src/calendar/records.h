// Event records: one in `ActiveEvents` while an event runs, and one in `PastEvents` from the moment the player takes
// part. Name, start and end together tell which event is meant.
#pragma once

#include "savegame/records/events.h"

class GameContext;
struct EventInfo;

/// Compares any two: entries of the calendar, running records, past records.
bool AreTheSame(const auto& a, const auto& b)
{
    return a.EventName == b.EventName && a.StartDateUtc == b.StartDateUtc && a.EndDateUtc == b.EndDateUtc;
}

/// The record isn't in any list yet. A story begins at the difficulty that the player has reached in it.
std::shared_ptr<EventSavegame> CreateEventSavegame(const GameContext& game, const EventInfo& event);

/// Only the first time. From then on the calendar never begins this event again.
void AddToPastEvents(const GameContext& game, const EventSavegame& event);
/// nullptr before the player has taken part.
PastEventSavegame* GetPastEventSavegame(const GameContext& game, const EventSavegame& event);
/// In the order in which they were added.
std::vector<const PastEventSavegame*> GetAllPastSavegamesForEvent(const GameContext& game, std::string_view eventName);

/// What a player keeps of a season: the tiers that were reached and not claimed. None for any other event.
std::optional<PastEventSlayerSeasonSavegame> CreatePastEventSlayerSeasonSavegame(const GameContext& game,
                                                                                 const EventSavegame& event);

/// From the first entry to the last quest; nothing for a run that isn't finished.
std::optional<host::TimeSpan> TryGetStoryEventCompletionTime(const std::optional<EventStoryCompletionSavegame>& run);
/// The fastest of the runs with a badge at the highest difficulty; nullptr without any.
const PastEventSavegame* GetBestStoryEventWin(const GameContext& game, std::string_view eventName);
/// The best badge in the highest league in which there was one; nullptr without any.
const PastEventSavegame* GetBestLeagueWin(const GameContext& game);
