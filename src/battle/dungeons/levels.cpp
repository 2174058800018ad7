/*
 * Answers questions about a dungeon from its entity and the world config: its texts, the settings
 * for the current level, whether that level is the last, and whether it is won without a fight.
 * The entity holds the level, and the bracket and wave lookups turn it into a config entry.
 * Getters that return references throw when the entity is missing, while the TryGet ones return
 * nullptr.
 */
#include "battle/dungeons/levels.h"

#include "app/lists.h"
#include "app/translate.h"
#include "config/world_config.h"
#include "host/errors.h"
#include "unlocks/unlocks.h"

namespace {

int32_t LevelOf(const GameContext& game, DungeonType type)
{
    const GameEntity* dungeon = game.GetEntityWithDungeonProxy(type);
    if (!dungeon) throw host::InvalidOperationError("this dungeon is closed");
    return dungeon->level();
}

const WavesConfig* WavesOf(const GameContext& game, DungeonType type,
                           const std::vector<std::shared_ptr<const WavesConfig>>& waves)
{
    const GameEntity* dungeon = game.GetEntityWithDungeonProxy(type);
    // Levels count from 1 and the list from 0, so level 1 reads index 0; an index past the end is
    // left to GetAtIndexWrapped. The config keeps ownership of what the pointer refers to.
    return dungeon ? GetAtIndexWrapped(waves, dungeon->level() - 1).get() : nullptr;
}

const AgeConfig& GetZombieRushPlayerAgeConfig(const GameContext& game)
{
    const ZombieRushConfig& config = game.worldConfig()->Dungeons.ZombieRushConfig;
    return *BracketOf(config.ZombieRushBrackets, LevelOf(game, DungeonType::ZombieRush)).PlayerAge;
}

/// Whether the player has the rune for this dungeon.
bool ShouldAutoComplete(GameContext& game, DungeonType type)
{
    switch (type) {
    case DungeonType::ZombieRush:
        return IsRuneApplied(game, RuneType::ZombieDungeonAutoBattle);
    case DungeonType::Stories:
        return false;
    case DungeonType::Bosses:
        return IsRuneApplied(game, RuneType::BossDungeonAutoBattle);
    }
    throw host::ArgumentOutOfRangeError("dungeonType");
}

} // namespace

std::string GetDungeonText(DungeonType type) { return Translate("Dungeons", host::EnumName(type)); }

std::string GetDungeonSingularText(DungeonType type)
{
    // Only bosses have a separate key for the singular; the others use the same text for both.
    return type == DungeonType::Bosses ? Translate("Dungeons", "Boss") : GetDungeonText(type);
}

std::string GetLevelText(DungeonType type)
{
    return Translate("General", type == DungeonType::Stories ? "StoriesLevel" : "Difficulty");
}

const BossDungeonContainer& GetCurrentBossDungeonConfig(const GameContext& game)
{
    return BracketOf(game.worldConfig()->Dungeons.BossesConfig.BossDungeons, LevelOf(game, DungeonType::Bosses));
}

const StoriesContainer& GetCurrentStoriesBracketConfig(const GameContext& game)
{
    return BracketOf(game.worldConfig()->Dungeons.StoriesConfig.Stories, LevelOf(game, DungeonType::Stories));
}

const WavesConfig* TryGetCurrentStoriesWavesConfig(const GameContext& game)
{
    return WavesOf(game, DungeonType::Stories, game.worldConfig()->Dungeons.StoriesConfig.WavesConfigs);
}

const WavesConfig* TryGetCurrentZombieRushWavesConfig(const GameContext& game)
{
    return WavesOf(game, DungeonType::ZombieRush, game.worldConfig()->Dungeons.ZombieRushConfig.WavesConfigs);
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
    throw host::ArgumentOutOfRangeError("dungeonType");
}

// Index 0 costs 3 and index 2 costs 7; anything outside that range costs 0.
int32_t DungeonUnitFoodCost(int32_t unitIdx)
{
    constexpr int32_t kCosts[]{3, 5, 7};
    return unitIdx >= 0 && unitIdx < 3 ? kCosts[unitIdx] : 0;
}

// With a maximum of 10, level 9 already counts as the last. A dungeon without a maximum has no
// last level.
bool IsLastLevel(const GameEntity& dungeon)
{
    return dungeon.hasMaxDungeonLevel() && dungeon.level() + 1 >= dungeon.maxDungeonLevel();
}

// At the maximum level the comparison fails first, so the rune isn't even looked up and the fight
// takes place.
bool IsWonAtOnce(const GameEntity& dungeon)
{
    return dungeon.level() != dungeon.maxLevel() && ShouldAutoComplete(GameOf(dungeon), dungeon.dungeonProxy());
}
