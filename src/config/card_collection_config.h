// Card collection configuration: the cards, their names, their effects and their odds.
#pragma once

#include "config/gacha_config.h"

// How a card is shown. Its effects and rarity are in the CardData of the same Type.
struct CardDataConfig : GachaItemData {
    CardType Type{};
    void Describe(auto& f)
    {
        f("Type", Type)("Name", Name)("Description", Description)("Icon", Icon);
        f("SummonEntryAnimationView", AnimationView);
    }
};

struct CardData {
    CardType Type{};
    ::Rarity Rarity = ::Rarity::Common;
    StatType EffectType{};
    std::vector<StatType> AdditionalEffects;

    /// The main one first.
    std::vector<StatType> stats() const;
    // True for an additional effect as well as for the main one.
    bool Raises(StatType stat) const;
    void Describe(auto& f)
    {
        f("Type", Type)("Rarity", Rarity)("EffectType", EffectType)("AdditionalEffects", AdditionalEffects);
    }
};

struct CardUpgradeConfig : GachaUpgradeConfig, UpgradeFactors {
    void Describe(auto& f)
    {
        f.In("CardUpgradeCountGoogleConfig", [&] { DescribeCountsAndTotals(f); });
        f.In("CardFactorGoogleConfig", [&] { DescribeFactors(f); });
    }
};

// Cards and CardDataList describe the same cards from two sides. They are joined by Type and not
// by position, so their orders may differ.
struct CardCollectionConfig {
    std::vector<CardDataConfig> Cards;
    ::CardUpgradeConfig CardUpgradeConfig;
    std::vector<CardData> CardDataList;
    std::vector<host::Vec2> Curve; ///< unused
    SummonSheetConfig SummonCardsSheetConfig;
    std::vector<CardType> CardSeeds; ///< what a new player draws first

    // Both getters return references into the vectors above, which hold only until those vectors
    // change.
    const CardDataConfig& GetCardVisualData(CardType type) const;
    const CardData& GetCardData(CardType type) const;
    void Describe(host::Fields& f);
};
