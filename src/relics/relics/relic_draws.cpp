/*
 * Decides which relic a draw gives and records it as a new relic or as one more copy.
 * `SummonRelics` repeats the draw: first a rarity is rolled, then a relic is picked from those of
 * that rarity that can still use a copy. Draws without a chest also raise the summoning level.
 */
#include "relics/relics/relic_draws.h"

#include "app/feature_names.h"
#include "app/lists.h"
#include "config/relic_collection_config.h"
#include "gacha/gacha.h"
#include "host/log.h"
#include "relics/relics/relics.h"
#include "savegame/records/savegame.h"

namespace {

/// Used when the player also has incomplete relics of the drawn rarity.
constexpr float kNewRelicChance = 0.06f;

int32_t GetCurrentRelicCount(const GameEntity& relic) { return GainedCopies(relic); }

int32_t GetTotalSummonedRelicCount(GameContext& game)
{
    int32_t total = 0;
    for (const GameEntity& relic : game.GetGroup(GameMatcher::Relic()))
        if (relic.rarity() != Rarity::Ultimate) total += GetCurrentRelicCount(relic);
    return total;
}

int32_t TotalNumberOfSummonableRelicsInGame(const RelicCollectionConfig& config)
{
    const auto relics = std::ssize(config.RelicDataList) -
                        std::ranges::count(config.RelicDataList, Rarity::Ultimate, &RelicData::Rarity);
    // Each relic takes one copy to own and the rest for its upgrades. With 12 relics, 2 of them
    // ultimate, and 20 copies for all upgrades, that makes 10 * 21 = 210.
    return int32_t(relics) * (1 + config.RelicUpgradeConfig.GetCountForAllUpgrades());
}

Rarity GetRelicSummonRarity(const GameContext& game, const RelicChestConfig* chest)
{
    if (chest) return RollRarity(chest->odds());
    const int32_t level = game.GetEntityWithFeature(Features::RelicSummoning)->level();
    return RollRarity(game.relicCollectionConfig()->SummonRelicsSheetConfig.GetPercentages(level));
}

// An ultimate relic can come only from a chest that lists it, so summoning without a chest never
// gives one.
bool CanBeDrawn(const RelicData& relic, const RelicChestConfig* chest)
{
    return relic.Rarity != Rarity::Ultimate || (chest && std::ranges::count(chest->UltimateRelics, relic.Id) > 0);
}

/// When a rarity has nothing left, the next one is tried. nullptr when none has anything.
const RelicData* GetRandomRelic(GameContext& game, const RelicChestConfig* chest)
{
    const RelicCollectionConfig& config = *game.relicCollectionConfig();
    // The number of copies serves as the index: at 1 the second seed is next. Relics from chests
    // count as well, so they use up seeds without giving them.
    if (const auto summoned = size_t(GetTotalSummonedRelicCount(game)); !chest && summoned < config.RelicSeeds.size())
        return config.FindRelicData(config.RelicSeeds[summoned]);

    Rarity rarity = GetRelicSummonRarity(game, chest);
    // Rolled once for the whole draw, so the preference holds for each rarity that is tried.
    const bool prefersNew = host::random().Uniform01() < kNewRelicChance;
    for (int step = 0; step <= int(Rarity::Ultimate); ++step, rarity = GetNextRarity(rarity, chest != nullptr)) {
        std::vector<const RelicData*> missing, incomplete;
        for (const RelicData& relic : config.RelicDataList) {
            if (relic.Rarity != rarity || !CanBeDrawn(relic, chest)) continue;
            const GameEntity* owned = GetRelicEntity(game, relic.Id);
            // A relic that already has the copies for its last level goes into neither list.
            if (!owned || !owned->isPotentialToMax()) (owned ? incomplete : missing).push_back(&relic);
        }
        // A roll of 0.03 picks a missing relic and 0.5 an incomplete one. If only one of the lists
        // has relics, it is used whatever the roll.
        if (!missing.empty() && (prefersNew || incomplete.empty())) return GetRandomElement(missing);
        if (!incomplete.empty()) return GetRandomElement(incomplete);
    }
    host::log().Error(" ALL MAXED ");
    return nullptr;
}

void LevelUpRelicSummoning(const GameContext& game)
{
    RelicCollectionSavegame& saved = GetRelicsSavegame(game);
    CountSummon(*game.GetEntityWithFeature(Features::RelicSummoning),
                game.relicCollectionConfig()->SummonRelicsSheetConfig, saved.RelicSummoningLevel,
                saved.RelicSummoningProgressCount);
}

} // namespace

SummonResults SummonRelics(GameContext& game, int32_t amount, const RelicChestConfig* chest)
{
    const Rarity bestBefore = HighestRarity(game.GetGroup(GameMatcher::Relic()));
    SummonResults results;
    for (int32_t i = 0; i < amount; ++i) {
        const RelicData* drawn = GetRandomRelic(game, chest);
        if (!drawn) continue;
        // Must be read before `GetOrCreateRelic`, after which the relic always exists.
        const bool isNew = !GetRelicEntity(game, drawn->Id);
        results.push_back({.GachaItem = GetOrCreateRelic(game, drawn->Id),
                           .IsNew = isNew,
                           .IsHighestRaritySoFar = drawn->Rarity >= bestBefore});
        // Counted after each draw, not after the batch, so a level gained on the way already
        // changes the odds of the next draw.
        if (!chest) LevelUpRelicSummoning(game);
    }
    FixHighestRarityInAnimationData(results);
    return results;
}

GameEntity& GetOrCreateRelic(GameContext& game, const std::string& id)
{
    if (GameEntity* owned = GetRelicEntity(game, id)) {
        AddCopy(*owned);
        return *owned;
    }
    // The savegame and the entity share this record. The id has to be in it before `CreateRelic`
    // receives it.
    const auto& record = GetRelicsSavegame(game).Relics.emplace_back(std::make_shared<RelicSavegame>());
    record->RelicId = id;
    GameEntity& relic = CreateRelic(game, record);
    // Leads to the badge of a new relic; further copies don't set it.
    relic.isFirstUnlocked(true);
    return relic;
}

int32_t RemainingRelicsToSummon(GameContext& game)
{
    return TotalNumberOfSummonableRelicsInGame(*game.relicCollectionConfig()) - GetTotalSummonedRelicCount(game);
}
