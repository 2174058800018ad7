/*
 * Rolls rarities against a table of odds, ranks results by rarity and counts draws towards the
 * summoning level. That level and its count live both in the savegame and on the entity;
 * CountSummon starts from the entity and writes the outcome to both.
 */
#include "gacha/draws.h"

namespace {

void SetSummoningLevel(GameEntity& summoning, const SummonSheetConfig& sheet, int32_t level, int32_t count)
{
    summoning.ReplaceLevel(level);
    summoning.ReplaceCount(count);
    summoning.ReplaceMaxCount(sheet.GetCountForUpgrade(level));
    summoning.isMaxed(level == sheet.GetMaxLevel());
}

} // namespace

Rarity RollRarity(std::span<const RarityPercentage> odds)
{
    std::vector<RarityPercentage> rarestFirst(odds.begin(), odds.end());
    std::ranges::stable_sort(rarestFirst, {}, &RarityPercentage::Value);
    const double roll = host::random().Uniform01();
    double sum = 0;
    // Odds of 0.7, 0.25 and 0.05 give the sums 0.05, 0.3 and 1: a roll of 0.2 falls to the share
    // of 0.25.
    for (const RarityPercentage& share : rarestFirst) {
        sum += share.Value;
        if (roll < sum) return share.Rarity;
    }
    return Rarity::Common;
}

Rarity GetNextRarity(Rarity rarity, bool includeUltimate)
{
    const Rarity last = includeUltimate ? Rarity::Ultimate : Rarity::Legendary;
    // `>=`, so that an Ultimate that was rolled also goes on to Common when `includeUltimate` is
    // false.
    return rarity >= last ? Rarity::Common : Rarity(int(rarity) + 1);
}

Rarity HighestRarity(ecs::Group<GameEntity>& items)
{
    Rarity highest = Rarity::Common;
    for (const GameEntity& item : items) highest = std::max(highest, item.rarity());
    return highest;
}

void FixHighestRarityInAnimationData(SummonResults& results)
{
    Rarity best = Rarity::Common;
    for (const SummonAnimationData& result : results) best = std::max(best, result.GachaItem->rarity());
    for (SummonAnimationData& result : results)
        if (result.GachaItem->rarity() < best) result.IsHighestRaritySoFar = false;
}

GameEntity& CreateSummoningFeature(GameContext& game, std::string feature, const SummonSheetConfig& sheet,
                                   int32_t level, int32_t count)
{
    GameEntity& summoning = game.CreateEntity();
    summoning.AddFeature(std::move(feature));
    summoning.AddMaxLevel(sheet.GetMaxLevel());
    // A saved level outside the sheet is brought into its range; the count is taken as it is.
    SetSummoningLevel(summoning, sheet, std::clamp(level, 1, sheet.GetMaxLevel()), count);
    return summoning;
}

void CountSummon(GameEntity& summoning, const SummonSheetConfig& sheet, int32_t& savedLevel, int32_t& savedCount)
{
    // The entity's level is within the sheet already, so a saved one that was out of range is
    // replaced here.
    savedLevel = summoning.level();
    savedCount = summoning.count();
    sheet.CountSummon(savedLevel, savedCount);
    SetSummoningLevel(summoning, sheet, savedLevel, savedCount);
}
