/*
 * Finds the configuration and the saved record that belong to the player's present timeline, age
 * and battle. Almost everything goes through `GetTimeLineConfig`, where a running story event
 * takes the place of the world's timelines. The player's age and the battle's age are separate
 * indices into the same list of ages. The functions keep no state of their own and read it all
 * from the game context.
 */
#include "progression/ages.h"

#include "app/collections.h"
#include "app/game_mode.h"
#include "ecs/contexts.h"
#include "events/event_configs.h"
#include "progression/world_config.h"
#include "savegame/records/savegame.h"

const TimeLineConfig& GetTimeLineConfig(const GameContext& game, int32_t timeline)
{
    // During a story event `timeline` is ignored, since the story brings a single timeline of its
    // own.
    if (const GameEntity* event = TryGetGameModeEventEntity(game, GameMode::EventStory))
        return game.eventConfigs()->GetStory(event->eventName()).TimeLineConfig;
    return GetAtIndexWrapped(game.worldConfig()->TimeLines, timeline);
}

const TimeLineConfig& GetCurrentTimeLineConfig(const GameContext& game)
{
    return GetTimeLineConfig(game, game.currentTimeLine());
}

const AgeConfig& GetCurrentPlayerAgeConfig(const GameContext& game)
{
    // The index is checked and not clamped: an age outside the timeline throws. `GetAgeConfig` is
    // the lenient way.
    return *GetCurrentTimeLineConfig(game).Ages.at(size_t(game.currentAge()));
}

// Uses the battle's index, which may differ from the player's age, for instance when an older
// battle is replayed.
const AgeConfig& GetCurrentBattleAgeConfig(const GameContext& game)
{
    return *GetCurrentTimeLineConfig(game).Ages.at(size_t(game.currentBattle()));
}

const AgeConfig& GetAgeConfig(const GameContext& game, int32_t timeline, int32_t age)
{
    return *GetAtIndexClamped(GetTimeLineConfig(game, timeline).Ages, age);
}

const WavesConfig& GetWaveConfig(const GameContext& game, int32_t age)
{
    const WorldConfig& world = *game.worldConfig();
    // Ages count from zero, so the third one has its own waves; other ages take theirs from the
    // list, starting again when it runs out.
    return age == 2 ? *world.Wave3 : *GetAtIndexWrapped(world.Waves, age);
}

bool HasNextAge(const GameContext& game)
{
    // With six ages, age 4 has a next one (5 < 6), but age 5 does not (6 < 6 is false).
    return size_t(game.currentAge() + 1) < GetCurrentTimeLineConfig(game).Ages.size();
}

bool AllMainGameBattlesWon(const GameContext& game)
{
    const GameEntity* timeline = game.currentTimeLineEntity();
    return timeline && timeline->isComplete();
}

// Gives a reference into the savegame itself, so what callers write there is kept. An event
// without a matching active record falls back to the main game's record.
AgeSavegame& GetCurrentAgeSavegame(const GameContext& game)
{
    VanguardsSavegame& savegame = *game.gameSavegame();
    if (const GameEntity* event = TryGetGameModeEventEntity(game))
        for (const auto& active : savegame.EventsSavegame.ActiveEvents) {
            // Active events are told apart by name. In a match the story's record is preferred,
            // then the race's; if it has neither, the search goes on.
            if (active->EventName != event->eventName()) continue;
            if (active->EventStorySavegame) return active->EventStorySavegame->AgeSavegame;
            if (active->EventRaceSavegame) return active->EventRaceSavegame->AgesSavegame.CurrentAge;
        }
    return savegame.AgesSavegame.CurrentAge;
}
