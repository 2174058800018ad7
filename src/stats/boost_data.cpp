/*
 * Works out the factors by which collections raise unit damage and health. Both public functions
 * go through SumOf, which gathers the entities of a matcher, lets GetTotalMultipliers combine
 * them, and multiplies in the companion items. The items come from saved records instead of
 * entities, so no matcher names them.
 */
#include "stats/boost_data.h"

#include "app/feature_names.h"
#include "config/companions_config.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"
#include "stats/stat_texts.h"

namespace {

/// What the companion items give, from their records: in a story there are no items.
double GetItemMultiplier(const GameContext& game, StatType stat)
{
    const VanguardsSavegame& saved = *game.contexts().app.savegame()->Data.GameSavegame;
    double product = 1;
    for (const auto& record : saved.CompanionSavegame.CompanionItemSavegames) {
        const CompanionsConfig& config = *game.companionsConfig();
        const CompanionItemData* item = config.FindItem(record->ItemId);
        if (!item || config.GetPassiveStat(item->GachaType) != stat) continue;
        const CompanionUpgradeConfig& upgrades = config.CompanionUpgradeConfig;
        // The saved level is forced into the range of the upgrade table: a record at level 0
        // counts as level 1, and one above the maximum counts as the maximum.
        product *= upgrades.GetFactor(stat, item->Rarity, std::clamp(record->Level, 1, upgrades.GetMaxLevel()));
    }
    return product;
}

/// Includes what an event suspends.
BoostData SumOf(GameContext& game, const ecs::Matcher& collected, const GameEntity* badges = nullptr)
{
    StatSources sources;
    for (const GameEntity& source : game.GetGroup(collected)) sources.push_back(&source);
    if (badges) sources.push_back(badges);
    const Multipliers sums = GetTotalMultipliers(sources, true);
    const auto total = [&](StatType stat) { return sums.GetMultiplier(stat) * GetItemMultiplier(game, stat); };
    return {total(StatType::UnitDamageMultiplier), total(StatType::UnitHealthMultiplier)};
}

} // namespace

BoostData GetBoostData(GameContext& game)
{
    return SumOf(game, ecs::AnyOf(GameMatcher::Card(), GameMatcher::Rune(), GameMatcher::ActiveSkillProxy()),
                 game.GetEntityWithFeature(Features::Badges));
}

// Runes are missing from the matcher because their saved maximum replaces the current value. With
// 1.5 from the collections and a rune maximum of 2, the damage factor is 3.
BoostData GetRaceEventBoostData(GameContext& game)
{
    const RunesSavegame& runes = game.gameSavegame()->RunesSavegame;
    const BoostData collected = SumOf(game, GameMatcher::ActiveSkillProxy());
    return {collected.AllUnitDamage * runes.MaxUnitDamage, collected.AllUnitHealth * runes.MaxUnitHealth};
}
