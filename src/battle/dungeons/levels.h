// Dungeon levels: what waits at the level that the player has chosen, and what it is called.
#pragma once

#include "ecs/contexts.h"

struct AgeConfig;
struct BossDungeonContainer;
struct StoriesContainer;
struct WavesConfig;

std::string GetDungeonText(DungeonType type);
std::string GetDungeonSingularText(DungeonType type); ///< of one battle there
std::string GetLevelText(DungeonType type);           ///< what its levels are called

const BossDungeonContainer& GetCurrentBossDungeonConfig(const GameContext& game);
const StoriesContainer& GetCurrentStoriesBracketConfig(const GameContext& game);
/// nullptr before the game has started.
const WavesConfig* TryGetCurrentStoriesWavesConfig(const GameContext& game);
const WavesConfig* TryGetCurrentZombieRushWavesConfig(const GameContext& game);

/// The age whose units the player has there.
const AgeConfig& GetDungeonPlayerAgeConfig(const GameContext& game, DungeonType type);
/// The same in all of them, whatever the age.
int32_t DungeonUnitFoodCost(int32_t unitIdx);

/// Whether no level comes after the chosen one. Only the bosses have an end.
bool IsLastLevel(const GameEntity& dungeon);
/// Whether a rune wins the chosen level at once, because it was won before.
bool IsWonAtOnce(const GameEntity& dungeon);
