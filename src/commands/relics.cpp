// Set-up commands for relics, chests and runes.
#include "relics/relics/relics.h"
#include "commands/commands.h"
#include "config/relic_collection_config.h"
#include "config/rune_config.h"
#include "gacha/gacha.h"
#include "host/errors.h"
#include "relics/chests/relic_chests.h"
#include "relics/relics/relic_draws.h"

namespace {

// Raises a relic the way play does, by collecting copies and paying for each level with them. From
// level 1 to 3 the outer loop runs twice, filling up the copies and upgrading each time. A relic
// at or above the level is left alone.
void GiveRelicAtLevel(GameContext& game, const std::string& id, int32_t level)
{
    // An owned relic is used as it is, so a repeated command doesn't start it afresh.
    GameEntity* owned = GetRelicEntity(game, id);
    GameEntity& relic = owned ? *owned : GetOrCreateRelic(game, id);
    while (relic.level() < level) {
        while (relic.count() < relic.maxCount()) AddCopy(relic);
        // The loop ends only because this raises the level, which in turn needs the full count of
        // copies from the line above.
        UpgradeGachaItem(relic);
    }
}

void GiveRelic(Contexts& contexts, const Arguments& words)
{
    const RelicCollectionConfig& config = *contexts.game.relicCollectionConfig();
    const std::string id(words.Text(0));
    const int32_t level = words.Integer(1, 1, config.RelicUpgradeConfig.GetMaxLevel());
    // Without this check an unknown ID would match nothing in the loop below and pass in silence.
    if (id != "all" && !config.FindRelicData(id)) throw host::ArgumentError("there is no relic " + id);
    for (const RelicData& relic : config.RelicDataList)
        if (id == "all" || id == relic.Id) GiveRelicAtLevel(contexts.game, relic.Id, level);
}

void GiveChest(Contexts& contexts, const Arguments& words)
{
    CreateRelicChest(contexts.game, words.Named<RelicChestType>(0));
}

void SetRuneLevel(Contexts& contexts, const Arguments& words)
{
    const auto raise = [](GameEntity& rune, int32_t level) {
        rune.ReplaceLevel(level);
        // At the top level there is nothing left to buy, so the price goes. Both ways of raising a
        // rune share this step.
        if (level == rune.maxLevel()) rune.TryRemovePrice();
    };
    if (words.Text(0) == "all") {
        const int32_t level = words.Integer(1, 1, contexts.game.runeConfig()->RuneDataSheetConfig.InfiniteRuneMaxLevel);
        // Each rune gets as close to the level as its own range allows, and none is lowered. For
        // level 15, a rune at 3 with a maximum of 10 goes to 10, and one at 20 stays there.
        for (GameEntity& rune : contexts.game.GetGroup(GameMatcher::Rune()))
            raise(rune, std::clamp(level, rune.level(), rune.maxLevel()));
        return;
    }
    // A number picks a single rune by its index, which need not be its place in the group.
    GameEntity* rune = contexts.game.GetEntityWithRuneIdx(words.Integer(0));
    if (!rune) throw host::ArgumentError("there is no such rune");
    // Unlike with "all", a level below the present one or above the maximum is refused rather than
    // adjusted.
    raise(*rune, words.Integer(1, rune->level(), rune->maxLevel()));
}

const SetupCommands kRelicCommands{
    {"relic ID LEVEL", "gives a relic or \"all\", and raises them to this level; a higher level stays", GiveRelic},
    {"chest TYPE", "gives a relic chest", GiveChest},
    {"rune INDEX LEVEL", "raises a rune of the tree to this level, open or not; or \"all\", each as far as it goes",
     SetRuneLevel},
};

} // namespace
