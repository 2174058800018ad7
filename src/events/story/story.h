// Story events: a small game of three ages with its own coins, waves and quests. Its battles are those of the main game
// with other numbers (event_battle_balancing.h).
#pragma once

#include "ecs/contexts.h"

struct EventStorySavegame;

EventStorySavegame* TryGetStoryEventSavegame(const GameEntity& event);

/// The time of the present run; nothing until it is finished.
std::optional<host::TimeSpan> TryGetStoryEventCompletionTime(const GameEntity& event);
/// The best time of all runs of this story, in any week.
std::optional<host::TimeSpan> TryGetFastestStoryEventCompletionTime(const GameContext& game,
                                                                    std::string_view eventName);
