// Where the player stands: the timeline, his age in it, and the battle that he fights next.
#pragma once

#include <cstdint>

class GameContext;
struct AgeConfig;
struct AgeSavegame;
struct TimeLineConfig;
struct WavesConfig;

/// In a story event that of the event, whatever the index.
const TimeLineConfig& GetTimeLineConfig(const GameContext& game, int32_t timeline);
const TimeLineConfig& GetCurrentTimeLineConfig(const GameContext& game);

// In the current timeline.
int32_t currentAgeCount(const GameContext& game);
bool HasNextAge(const GameContext& game);
bool HasNextBattle(const GameContext& game);
/// The way into the next timeline is open.
bool AllMainGameBattlesWon(const GameContext& game);

/// The player's own age.
const AgeConfig& GetCurrentPlayerAgeConfig(const GameContext& game);
/// The enemy's age.
const AgeConfig& GetCurrentBattleAgeConfig(const GameContext& game);
/// The age is the nearest that the timeline has.
const AgeConfig& GetAgeConfig(const GameContext& game, int32_t timeline, int32_t age);
/// Of the battle against this age.
const WavesConfig& GetWaveConfig(const GameContext& game, int32_t age);

/// What was bought and won in the age that is being played: each event has one of its own.
AgeSavegame& GetCurrentAgeSavegame(const GameContext& game);
/// Of the live event that is being played; nullptr in the normal game.
AgeSavegame* eventAgeSavegame(const GameContext& game);

/// Whoever has asked for the next age or timeline in this frame gets neither.
void RefuseNewAge(GameContext& game);
