/*
 * Answers which timeline, age and waves apply now, and where the progress through them is saved. A
 * running story event replaces the timeline of the main game, and the lookups of the current age
 * and battle build on that choice. The savegame is chosen separately, because a race event has its
 * own ages too. The functions return references or pointers into the configuration and the
 * savegame, not copies.
 */
#include "ages/ages.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/lists.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "config/world_config.h"
#include "savegame/records/savegame.h"

const TimeLineConfig& GetTimeLineConfig(const GameContext& game, int32_t timeline)
{
    // During a story event `timeline` is ignored: each number gives the event's own timeline.
    if (const GameEntity* event = TryGetGameModeEventEntity(game, GameMode::EventStory))
        return StoryConfigOf(*event).TimeLineConfig;
    return GetAtIndexWrapped(game.worldConfig()->TimeLines, timeline);
}

const TimeLineConfig& GetCurrentTimeLineConfig(const GameContext& game)
{
    return GetTimeLineConfig(game, game.currentTimeLine());
}

int32_t CurrentAgeCount(const GameContext& game) { return int32_t(GetCurrentTimeLineConfig(game).Ages.size()); }
// Ages count from 0: with 6 ages, age 4 has a next one and age 5 doesn't.
bool HasNextAge(const GameContext& game) { return game.currentAge() + 1 < CurrentAgeCount(game); }
// Battles are measured against the number of ages, since each battle takes its configuration from
// the age with the same index.
bool HasNextBattle(const GameContext& game) { return game.currentBattle() + 1 < CurrentAgeCount(game); }
bool AllMainGameBattlesWon(const GameContext& game)
{
    const GameEntity* timeline = game.currentTimeLineEntity();
    return timeline && timeline->isComplete();
}

const AgeConfig& GetCurrentPlayerAgeConfig(const GameContext& game)
{
    // at() throws for an age outside the timeline.
    return *GetCurrentTimeLineConfig(game).Ages.at(size_t(game.currentAge()));
}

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
    // Ages count from 0, so this is the third one. It has its own entry and doesn't read the list
    // at index 2.
    return age == 2 ? *world.Wave3 : *GetAtIndexWrapped(world.Waves, age);
}

AgeSavegame* EventAgeSavegame(const GameContext& game)
{
    // Null in the normal mode, without an event, without a savegame for it, or when that holds
    // neither a story nor a race. The story is looked at first.
    const GameEntity* event = IsGameMode(game, GameMode::Normal) ? nullptr : TryGetGameModeEventEntity(game);
    EventSavegame* savegame = event ? GetEventSavegameUntilStopped(*event) : nullptr;
    if (!savegame) return nullptr;
    if (savegame->EventStorySavegame) return &savegame->EventStorySavegame->AgeSavegame;
    if (savegame->EventRaceSavegame) return &savegame->EventRaceSavegame->AgesSavegame.CurrentAge;
    return nullptr;
}

AgeSavegame& GetCurrentAgeSavegame(const GameContext& game)
{
    AgeSavegame* event = EventAgeSavegame(game);
    // A reference to the live record, so what a caller writes goes to the event's progress or to
    // the main game's, whichever is being played.
    return event ? *event : game.gameSavegame()->AgesSavegame.CurrentAge;
}

void RefuseNewAge(GameContext& game)
{
    // The request can sit on the evolve feature or on the timeline, so the flags are cleared on
    // both.
    for (GameEntity* asked : {game.GetEntityWithFeature(Features::Evolve), game.currentTimeLineEntity()}) {
        asked->isTryBuy(false);
        asked->isClaim(false);
        asked->isSkip(false);
    }
}
