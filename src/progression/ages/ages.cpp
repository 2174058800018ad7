/*
 * Looks up the configuration and saved record of the present timeline, age and battle, and keeps
 * that record in step with the age. At start the saved age is put into the game context; later
 * changes of age or timeline wake the `AgeSavegameSystem` of the mode being played, which replaces
 * a record that no longer fits. Lookups go through `GetTimeLineConfig`, where a story event stands
 * in for the world's timelines. The timeline must be set before the age is restored, because it
 * decides how many ages there are.
 */
#include "progression/ages/ages.h"

#include "app/game_mode.h"
#include "app/lists.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "config/world_config.h"
#include "ecs/bases.h"
#include "progression/evolve/evolve.h"
#include "savegame/records/savegame.h"

const TimeLineConfig& GetTimeLineConfig(const GameContext& game, int32_t timeline)
{
    // A story has just one timeline, so the requested number matters only outside it, where it
    // wraps round the world's list.
    if (const GameEntity* event = TryGetGameModeEventEntity(game, GameMode::EventStory))
        return game.eventConfigs()->GetStory(event->eventName()).TimeLineConfig;
    return GetAtIndexWrapped(game.worldConfig()->TimeLines, timeline);
}

const TimeLineConfig& GetCurrentTimeLineConfig(const GameContext& game)
{
    return GetTimeLineConfig(game, game.currentTimeLine());
}

// Signed, so that it can be compared with the age and battle numbers and be used in `count - 1`.
int32_t currentAgeCount(const GameContext& game) { return int32_t(GetCurrentTimeLineConfig(game).Ages.size()); }
bool HasNextAge(const GameContext& game) { return game.currentAge() + 1 < currentAgeCount(game); }
// A timeline has one battle for each age, so the number of ages limits both. With six ages, battle
// 5 is the last.
bool HasNextBattle(const GameContext& game) { return game.currentBattle() + 1 < currentAgeCount(game); }
bool AllMainGameBattlesWon(const GameContext& game)
{
    const GameEntity* timeline = game.currentTimeLineEntity();
    return timeline && timeline->isComplete();
}

const AgeConfig& GetCurrentPlayerAgeConfig(const GameContext& game)
{
    // Throws for an age outside the timeline, unlike `GetAgeConfig`, which takes the nearest valid
    // one.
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
    // Age 2 is the third, counted from zero, and bypasses the list of waves.
    return age == 2 ? *world.Wave3 : *GetAtIndexWrapped(world.Waves, age);
}

namespace {

/// Of the live event that is being played; nullptr in the normal game.
AgeSavegame* eventAgeSavegame(const GameContext& game)
{
    // The normal game is ruled out first, so an event that is merely live cannot lend it its
    // record.
    const GameEntity* event = IsGameMode(game, GameMode::Normal) ? nullptr : TryGetGameModeEventEntity(game);
    EventSavegame* savegame = event ? GetEventSavegameUntilStopped(*event) : nullptr;
    if (!savegame) return nullptr;
    if (savegame->EventStorySavegame) return &savegame->EventStorySavegame->AgeSavegame;
    if (savegame->EventRaceSavegame) return &savegame->EventRaceSavegame->AgesSavegame.CurrentAge;
    return nullptr;
}

} // namespace

// The reference points into the savegame. Don't keep it across a change of mode, after which
// another record may be the current one.
AgeSavegame& GetCurrentAgeSavegame(const GameContext& game)
{
    AgeSavegame* event = eventAgeSavegame(game);
    return event ? *event : game.gameSavegame()->AgesSavegame.CurrentAge;
}

namespace {

struct AgeInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const int32_t age = game.gameSavegame()->AgesSavegame.CurrentAge.AgeId;
        // A saved age may lie beyond a timeline that has become shorter: with six ages, a saved 7
        // becomes 5. The timeline needs at least one age, or the upper bound would be below the
        // lower one.
        game.SetCurrentAge(std::clamp(age, 0, currentAgeCount(game) - 1));
    }
};

/// A new age has its own coins, upgrades and unlocked units: they begin from nothing, and the old ones are dropped.
struct AgeSavegameSystem final : GameReaction {
    // Added once per mode, and each instance handles only its own. Both triggers are needed, since
    // a new timeline needs a new record even if the age number stays the same.
    AgeSavegameSystem(Contexts& all, GameMode mode)
        : GameReaction(all, Added(GameMatcher::CurrentAge()), Added(GameMatcher::CurrentTimeLine())),
          mode_(mode)
    {}
    bool Accepts(const GameEntity&) const override
    {
        // `Execute` reads age, timeline and highest battle without asking, so all three must exist
        // first.
        return game.hasCurrentAge() && game.hasCurrentTimeLine() && game.hasMaxBattle() && IsGameMode(game, mode_);
    }
    void Execute(GameEntities) override
    {
        AgeSavegame* record =
            mode_ == GameMode::Normal ? &game.gameSavegame()->AgesSavegame.CurrentAge : eventAgeSavegame(game);
        const int32_t age = game.currentAge();
        const int32_t timeline = game.currentTimeLine();
        // A record that already fits is kept. Without this test, setting the saved age at start
        // would wipe the player's progress; a record for age 2 is replaced only when age or
        // timeline differs.
        if (!record || (record->AgeId == age && record->TimelineId == timeline)) return;
        *record = CreateAgeSavegame(record->WorldId, timeline, age);
        // In a story the value set by `CreateAgeSavegame` stays.
        if (mode_ != GameMode::EventStory) record->MaxBattle = game.maxBattle();
    }

    const GameMode mode_;
};

} // namespace

AgeFeature::AgeFeature(Contexts& contexts)
{
    Add<AgeInitializeSystem>(contexts);
    Add<EvolveClaimSystem>(contexts);
    Add<AgeSavegameSystem>(contexts, GameMode::Normal);
    // One type serves several modes, so the event instances get names of their own to tell them
    // apart.
    AddNamed<AgeSavegameSystem>("EventStoryAgeSavegameSystem", contexts, GameMode::EventStory);
    AddNamed<AgeSavegameSystem>("EventRaceAgeSavegameSystem", contexts, GameMode::EventRace);
}
