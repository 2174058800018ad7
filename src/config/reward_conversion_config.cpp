/*
 * Looks up the gem value of a card or an item by its rarity in the game's RewardConversionConfig.
 * The two functions work alike and differ only in the fields they read; the float found there is
 * returned as a double.
 */
#include "config/reward_conversion_config.h"

#include "ecs/contexts.h"
#include "host/errors.h"

double GetCardRarityConversionAmount(const GameContext& game, Rarity rarity)
{
    const RewardConversionConfig& config = *game.rewardConversionConfig();
    switch (rarity) {
    case Rarity::Common:
        return config.CommonCardConversionValue;
    case Rarity::Rare:
        return config.RareCardConversionValue;
    case Rarity::Epic:
        return config.EpicCardConversionValue;
    case Rarity::Legendary:
        return config.LegendaryCardConversionValue;
    case Rarity::Ultimate:
        return config.UltimateCardConversionValue;
    }
    // The switch has no default and covers the rarities by name, so only a value outside them,
    // such as a bad cast, gets here.
    throw host::ArgumentOutOfRangeError("rarity");
}

// A rarity added to the enum needs a case here as well as in the card function, or it throws.
double GetItemRarityConversionAmount(const GameContext& game, Rarity rarity)
{
    const RewardConversionConfig& config = *game.rewardConversionConfig();
    switch (rarity) {
    case Rarity::Common:
        return config.CommonItemConversionValue;
    case Rarity::Rare:
        return config.RareItemConversionValue;
    case Rarity::Epic:
        return config.EpicItemConversionValue;
    case Rarity::Legendary:
        return config.LegendaryItemConversionValue;
    case Rarity::Ultimate:
        return config.UltimateItemConversionValue;
    }
    throw host::ArgumentOutOfRangeError("rarity");
}
