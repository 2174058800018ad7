// Reward conversion: what rewards are worth in gems, when a player can't use them any more.
#pragma once

#include "host/data/record.h"

// Holds one value for each kind of reward, with cards and companion items split further by rarity.
// Values start at 0, so one that is never set converts to no gems.
struct RewardConversionConfig {
    // Separate from the values by rarity below: neither lookup function reads it.
    float CardsConversionValue = 0;
    // This and the next four are what GetCardRarityConversionAmount chooses from, one for each
    // rarity.
    float CommonCardConversionValue = 0;
    float RareCardConversionValue = 0;
    float EpicCardConversionValue = 0;
    float LegendaryCardConversionValue = 0;
    float UltimateCardConversionValue = 0;
    float SkillPotionConversionValue = 0;
    float RunePotionConversionValue = 0;
    float CompanionPotionConversionValue = 0;
    float ZombieKeyConversionValue = 0;
    float BossKeyConversionValue = 0;
    // The same five rarities again for items, read by GetItemRarityConversionAmount.
    float CommonItemConversionValue = 0;
    float RareItemConversionValue = 0;
    float EpicItemConversionValue = 0;
    float LegendaryItemConversionValue = 0;
    float UltimateItemConversionValue = 0;
    float SkillConversionValue = 0;

    // Pairs each field with its name in the configuration. A new field must be listed here too,
    // otherwise it is not described and keeps its 0.
    void Describe(auto& f)
    {
        f("CardsConversionValue", CardsConversionValue)("CommonCardConversionValue", CommonCardConversionValue);
        f("RareCardConversionValue", RareCardConversionValue)("EpicCardConversionValue", EpicCardConversionValue);
        f("LegendaryCardConversionValue", LegendaryCardConversionValue);
        f("UltimateCardConversionValue", UltimateCardConversionValue);
        f("SkillPotionConversionValue", SkillPotionConversionValue);
        f("RunePotionConversionValue", RunePotionConversionValue);
        f("CompanionPotionConversionValue", CompanionPotionConversionValue);
        f("ZombieKeyConversionValue", ZombieKeyConversionValue)("BossKeyConversionValue", BossKeyConversionValue);
        f("CommonItemConversionValue", CommonItemConversionValue)("RareItemConversionValue", RareItemConversionValue);
        f("EpicItemConversionValue", EpicItemConversionValue);
        f("LegendaryItemConversionValue", LegendaryItemConversionValue);
        f("UltimateItemConversionValue", UltimateItemConversionValue)("SkillConversionValue", SkillConversionValue);
    }
};

/// Gems for a copy that the player can't use any more.
double GetCardRarityConversionAmount(const GameContext& game, Rarity rarity);
// Like the function for cards, this throws ArgumentOutOfRangeError for a value that is no known
// rarity.
double GetItemRarityConversionAmount(const GameContext& game, Rarity rarity);
