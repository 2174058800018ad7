/*
 * Finds the settings that fit the player's level in each dungeon. The getters read that level
 * through levelOf, which throws when the dungeon has no entity, and use it to pick a bracket from
 * the world config. GetDungeonPlayerAgeConfig chooses the getter by dungeon type. The results are
 * references, not copies, so they mustn't outlive the config.
 */
#include "battle/dungeons.h"

#include "host/errors.h"
#include "progression/world_config.h"

namespace {

int32_t levelOf(const GameContext& game, DungeonType type)
{
    const GameEntity* dungeon = game.GetEntityWithDungeonProxy(type);
    if (!dungeon) throw host::InvalidOperationError("this dungeon is closed");
    return dungeon->level();
}

} // namespace

const BossDungeonContainer& GetCurrentBossDungeonConfig(const GameContext& game)
{
    return bracketOf(game.worldConfig()->Dungeons.BossesConfig.BossDungeons, levelOf(game, DungeonType::Bosses));
}

const StoriesContainer& GetCurrentStoriesBracketConfig(const GameContext& game)
{
    return bracketOf(game.worldConfig()->Dungeons.StoriesConfig.Stories, levelOf(game, DungeonType::Stories));
}

const AgeConfig& GetZombieRushPlayerAgeConfig(const GameContext& game)
{
    const ZombieRushConfig& config = game.worldConfig()->Dungeons.ZombieRushConfig;
    return *bracketOf(config.ZombieRushBrackets, levelOf(game, DungeonType::ZombieRush)).PlayerAge;
}

const AgeConfig& GetDungeonPlayerAgeConfig(const GameContext& game, DungeonType type)
{
    switch (type) {
    case DungeonType::ZombieRush:
        return GetZombieRushPlayerAgeConfig(game);
    case DungeonType::Stories:
        return *GetCurrentStoriesBracketConfig(game).PlayerAge;
    case DungeonType::Bosses:
        return *GetCurrentBossDungeonConfig(game).PlayerAge;
    }
    throw host::ArgumentOutOfRangeError("type");
}

// Index 1 costs 5; an index outside 0 to 2 costs nothing.
int32_t DungeonUnitFoodCost(int32_t unitIdx)
{
    constexpr int32_t kCosts[]{3, 5, 7};
    return unitIdx >= 0 && unitIdx < 3 ? kCosts[unitIdx] : 0;
}
