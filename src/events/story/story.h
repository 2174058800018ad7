// Story events: a small game of three ages with its own coins, waves and quests. Its battles are those of the main game
// with other numbers (event_battle_balancing.h).
#pragma once

#include "ecs/contexts.h"

struct EventStoryConfig;
struct EventStorySavegame;

const EventStoryConfig& storyConfigOf(const GameEntity& event);
EventStorySavegame* TryGetStoryEventSavegame(const GameEntity& event);

/// Of the present run; none until it is finished.
std::optional<host::TimeSpan> TryGetStoryEventCompletionTime(const GameEntity& event);
/// Of all runs of this story, in whatever week.
std::optional<host::TimeSpan> TryGetFastestStoryEventCompletionTime(const GameContext& game,
                                                                    std::string_view eventName);

/// Of the story that is being played, as strong as its age and the stats make it.
GameEntity& SpawnStoryUnit(Contexts& contexts, host::Vec2 position, int32_t unitIdx, bool isPlayer);
