// Slayer season: a live event of two weeks that runs beside the normal game. Enemies and quests bring skulls, and the
// skulls open the tiers of two reward tracks. The running season has its number, counted from 0, as its `Count`. Once
// all tiers are open, it is `Maxed` and `Complete`.
#pragma once

#include "ecs/bases.h"

struct EventSlayerSeasonConfig;
struct EventSlayerSeasonSavegame;

const EventSlayerSeasonConfig& SeasonConfig(const GameContext& game);

bool IsSlayerSeasonEventActive(const GameEntity& event);
/// nullptr between two seasons.
GameEntity* TryGetSlayerSeasonEventEntity(GameContext& game);
EventSlayerSeasonSavegame* TryGetSlayerSeasonSavegame(const GameEntity& event);

/// Both, or neither. Valid only in this frame.
struct RunningSeason {
    GameEntity* entity = nullptr;
    EventSlayerSeasonSavegame* record = nullptr;
    explicit operator bool() const { return record != nullptr; }
};
RunningSeason GetRunningSeason(GameContext& game);

/// The season's past record is kept up to date while it runs: the game may be closed when it ends.
void CopySlayerSeasonProgressToPastEvent(GameContext& game, const GameEntity& event);
/// To be called when the counter has shown all skulls to the player.
void UpdateDisplayedSkullAmount(const GameEntity& event);
/// True once, for the first season that the player opens.
bool TakeFirstSeasonInfo(GameContext& game, const GameEntity& event);

/// For systems that act when a season's entity is made: at its start, and at each start of the game while it runs.
struct SeasonStartReaction : GameReaction {
    explicit SeasonStartReaction(Contexts& all) : GameReaction(all, Gained(GameMatcher::ActiveEvent())) {}
    virtual void Start(GameEntity& season) = 0;

private:
    bool Accepts(const GameEntity& event) const final { return IsSlayerSeasonEventActive(event); }
    void Execute(GameEntities seasons) final;
};

struct SeasonEndReaction : GameReaction {
    explicit SeasonEndReaction(Contexts& all) : GameReaction(all, Lost(GameMatcher::ActiveEvent())) {}
    virtual void End(GameEntity& season) = 0;

private:
    bool Accepts(const GameEntity& event) const final;
    void Execute(GameEntities seasons) final;
};

/// For systems that act when the player's skulls change during a season that the player has unlocked.
struct SkullsReaction : GameReaction {
    explicit SkullsReaction(Contexts& all) : GameReaction(all, Gained(GameMatcher::AmountOwned())) {}
    virtual void Count(const RunningSeason& season) = 0;

private:
    bool Accepts(const GameEntity& currency) const final;
    void Execute(GameEntities) final;
};
