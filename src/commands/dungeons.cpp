#include "app/feature_names.h"
#include "commands/commands.h"

namespace {

void OpenDungeonAtLevel(Contexts& contexts, const Arguments& words)
{
    GameContext& game = contexts.game;
    GameEntity& dungeon = *game.GetEntityWithDungeonProxy(words.Named<DungeonType>(0));
    // The highest level accepted is one below the dungeon's maximum: a maximum of 10 allows 1 to
    // 9. Without a maximum, each level from 1 is accepted, but not "most".
    const int32_t most = dungeon.hasMaxDungeonLevel() ? dungeon.maxDungeonLevel() - 1 : Arguments::kNoLimit;
    dungeon.ReplaceMaxLevel(words.Integer(1, 1, most));
    dungeon.ReplaceLevel(dungeon.maxLevel());
    // The dungeon and the feature as a whole have separate locks, so both are opened.
    for (GameEntity* feature : {&dungeon, game.GetEntityWithFeature(Features::Dungeons)}) feature->isLocked(false);
}

const SetupCommands kDungeonsCommands{
    {"dungeon TYPE LEVEL", "unlocks a dungeon, at this level", OpenDungeonAtLevel},
};

} // namespace
