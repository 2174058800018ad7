// Draws: what the summons of all collections have in common.
#pragma once

#include "app/lists.h"
#include "config/gacha_config.h"
#include "ecs/contexts.h"

/// One result of a summon.
struct SummonAnimationData {
    GameEntityRef GachaItem;
    bool IsNew = false;
    bool IsHighestRaritySoFar = false;
    double ConversionAmount = 0; ///< gems in place of a copy that the item can't use any more
};
using SummonResults = std::vector<SummonAnimationData>; ///< in the order of the reveal

/// Draws once. Common when the odds don't add up to 1.
Rarity RollRarity(std::span<const RarityPercentage> odds);
/// After the last one comes Common again.
Rarity GetNextRarity(Rarity rarity, bool includeUltimate = false);

/// Any item of this rarity, or else of the next rarity that has some; nullptr when there is none. Only a draw that
/// rolled Ultimate can give an ultimate one.
template <class T, class RarityOf>
T* PickFromRarityOn(Rarity rarity, const std::vector<T*>& all, RarityOf rarityOf)
{
    for (int step = 0; step <= int(Rarity::Ultimate); ++step, rarity = GetNextRarity(rarity)) {
        std::vector<T*> candidates = all;
        std::erase_if(candidates, [&](T* candidate) { return rarityOf(*candidate) != rarity; });
        if (!candidates.empty()) return GetRandomElement(candidates);
    }
    return nullptr;
}

/// Common when there are no items.
Rarity HighestRarity(ecs::Group<GameEntity>& items);
/// Leaves `IsHighestRaritySoFar` only to the rarest results of the summon.
void FixHighestRarityInAnimationData(SummonResults& results);

/// The summoning level: a feature entity whose `Level` rises with the `Count` of draws, and with it the odds.
GameEntity& CreateSummoningFeature(GameContext& game, std::string feature, const SummonSheetConfig& sheet,
                                   int32_t level, int32_t count);
/// One draw, in the savegame's two numbers and on the entity.
void CountSummon(GameEntity& summoning, const SummonSheetConfig& sheet, int32_t& savedLevel, int32_t& savedCount);
