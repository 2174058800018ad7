/*
 * Pairs every concrete reward class with a name, so that code which knows only the base class can
 * choose the right one.
 */
#include "currency/reward_config.h"

std::span<const host::Variant<RewardConfig>> RewardConfig::Variants()
{
    using V = host::Variant<RewardConfig>;
    // Static, because the returned span points into it after the call. A new reward class needs a
    // row here, and each name equals its class name; changing one would break data that uses it.
    static constexpr V kVariants[] = {
        V::Of<CurrencyRewardConfig>("CurrencyRewardConfig"),
        V::Of<CardsRewardConfig>("CardsRewardConfig"),
        V::Of<CardRewardConfig>("CardRewardConfig"),
        V::Of<CardOfRarityRewardConfig>("CardOfRarityRewardConfig"),
        V::Of<CoinsForeverRewardConfig>("CoinsForeverRewardConfig"),
        V::Of<CompanionRewardConfig>("CompanionRewardConfig"),
        V::Of<DungeonKeyRewardConfig>("DungeonKeyRewardConfig"),
        V::Of<EventCoinBoostRewardConfig>("EventCoinBoostRewardConfig"),
        V::Of<EventFoodBoostRewardConfig>("EventFoodBoostRewardConfig"),
        V::Of<InstantCoinsRewardConfig>("InstantCoinsRewardConfig"),
        V::Of<ItemOfRarityRewardConfig>("ItemOfRarityRewardConfig"),
        V::Of<ItemRewardConfig>("ItemRewardConfig"),
        V::Of<RelicChestRewardConfig>("RelicChestRewardConfig"),
        V::Of<SkillRewardConfig>("SkillRewardConfig"),
        V::Of<SkillsRewardConfig>("SkillsRewardConfig"),
    };
    return kVariants;
}
