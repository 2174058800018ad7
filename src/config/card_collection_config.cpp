/*
 * Looks up cards by type and checks that the parts of the collection fit together. Describe takes
 * in all parts first, because its checks look up seeds in CardDataList and compare the cards with
 * the factors of CardUpgradeConfig.
 */
#include "config/card_collection_config.h"

std::vector<StatType> CardData::stats() const
{
    std::vector<StatType> all{EffectType};
    all.insert(all.end(), AdditionalEffects.begin(), AdditionalEffects.end());
    return all;
}

bool CardData::Raises(StatType stat) const
{
    return EffectType == stat || std::ranges::count(AdditionalEffects, stat) > 0;
}

const CardDataConfig& CardCollectionConfig::GetCardVisualData(CardType type) const
{
    // The type must have a row in Cards, since the result of the search is used without a test for
    // the end.
    return *std::ranges::find(Cards, type, &CardDataConfig::Type);
}

const CardData& CardCollectionConfig::GetCardData(CardType type) const
{
    return *std::ranges::find(CardDataList, type, &CardData::Type);
}

void CardCollectionConfig::Describe(host::Fields& f)
{
    f.In("CardCollectionConfig", [&] { f.OneOfEach("Cards", Cards, &CardDataConfig::Type); });
    f("CardUpgradeConfig", CardUpgradeConfig);
    f.In("CardDataGoogleConfig", [&] { f.OneOfEach("CardDataList", CardDataList, &CardData::Type); })("Curve", Curve);
    f("SummonCardsSheetConfig", SummonCardsSheetConfig)("CardSeeds", CardSeeds);

    // Additional effects need factors too, for the card's own rarity and up to the maximum level.
    for (const CardData& card : CardDataList)
        for (const StatType stat : card.stats())
            CardUpgradeConfig.CheckFactors(f, stat, card.Rarity, CardUpgradeConfig.GetMaxLevel());
    // The next seed is found by counting the copies of all cards but the ultimate ones.
    for (const CardType seed : CardSeeds)
        if (GetCardData(seed).Rarity == Rarity::Ultimate) f.Fail("CardSeeds has an ultimate card");
    // Draws lean towards the weaker of these two.
    for (const Rarity rarity : {Rarity::Common, Rarity::Rare, Rarity::Epic, Rarity::Legendary})
        for (const StatType stat : {StatType::UnitDamageMultiplier, StatType::UnitHealthMultiplier})
            if (std::ranges::none_of(CardDataList, [&](const CardData& card) {
                    // Only the main effect counts: a card with the stat among its
                    // AdditionalEffects doesn't satisfy this. Four rarities with two stats call
                    // for at least eight cards.
                    return card.Rarity == rarity && card.EffectType == stat;
                }))
                f.Fail("CardDataList has no " + std::string(host::EnumName(rarity)) + " card for " +
                       std::string(host::EnumName(stat)));
}
