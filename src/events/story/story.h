// Story events: a small game of three ages with its own coins, waves and quests. Its battles are those of the main game
// with other numbers (event_battle_balancing.h).
#pragma once

#include "ecs/contexts.h"

struct EventStorySavegame;

EventStorySavegame* TryGetStoryEventSavegame(const GameEntity& event);

/// Of the present run; none until it is finished.
std::optional<host::TimeSpan> TryGetStoryEventCompletionTime(const GameEntity& event);
/// Of all runs of this story, in whatever week.
std::optional<host::TimeSpan> TryGetFastestStoryEventCompletionTime(const GameContext& game,
                                                                    std::string_view eventName);
