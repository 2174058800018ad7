// What waits at the level that the player has reached in each dungeon.
#pragma once

#include "ecs/contexts.h"

struct AgeConfig;
struct BossDungeonContainer;
struct StoriesContainer;

const BossDungeonContainer& GetCurrentBossDungeonConfig(const GameContext& game);
const StoriesContainer& GetCurrentStoriesBracketConfig(const GameContext& game);
const AgeConfig& GetZombieRushPlayerAgeConfig(const GameContext& game);

/// The age whose units the player leads there.
const AgeConfig& GetDungeonPlayerAgeConfig(const GameContext& game, DungeonType type);
/// The same in all of them, whatever the age.
int32_t DungeonUnitFoodCost(int32_t unitIdx);
