// Ages: the present timeline, the player's age in it, and the next battle.
#pragma once

#include <cstdint>

class GameContext;
struct AgeConfig;
struct AgeSavegame;
struct TimeLineConfig;
struct WavesConfig;

/// In a story event, that of the event, whatever the index.
const TimeLineConfig& GetTimeLineConfig(const GameContext& game, int32_t timeline);
const TimeLineConfig& GetCurrentTimeLineConfig(const GameContext& game);

// In the current timeline.
int32_t CurrentAgeCount(const GameContext& game);
bool HasNextAge(const GameContext& game);
bool HasNextBattle(const GameContext& game);
/// Whether the next timeline is open.
bool AllMainGameBattlesWon(const GameContext& game);

/// The player's own age.
const AgeConfig& GetCurrentPlayerAgeConfig(const GameContext& game);
/// The enemy's age.
const AgeConfig& GetCurrentBattleAgeConfig(const GameContext& game);
/// The nearest age that the timeline has.
const AgeConfig& GetAgeConfig(const GameContext& game, int32_t timeline, int32_t age);
/// The waves of the battle against this age.
const WavesConfig& GetWaveConfig(const GameContext& game, int32_t age);

/// What was bought and won in the age that is being played: each event has one of its own.
AgeSavegame& GetCurrentAgeSavegame(const GameContext& game);
/// The age's record of the event that is being played; nullptr in the normal game.
AgeSavegame* EventAgeSavegame(const GameContext& game);

/// Cancels all requests of this frame for the next age or timeline.
void RefuseNewAge(GameContext& game);
