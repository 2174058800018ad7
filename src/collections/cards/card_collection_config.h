// The cards: what they are called, what they do and how likely they come.
#pragma once

#include "collections/gacha/gacha_config.h"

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
    // When draws lean towards the weaker stat, they compare this effect alone and ignore the
    // additional ones.
    StatType EffectType{};
    std::vector<StatType> AdditionalEffects;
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

struct CardCollectionConfig {
    std::vector<CardDataConfig> Cards;
    ::CardUpgradeConfig CardUpgradeConfig;
    // Draws pick from this list, while the collection's maximum count is the size of Cards, so a
    // card type needs an entry in both.
    std::vector<CardData> CardDataList;
    std::vector<host::Vec2> Curve;
    SummonSheetConfig SummonCardsSheetConfig;
    // Used in order, one for each copy gained so far, so a repeated type gives a second copy. Each
    // type must also be in CardDataList, where the draw looks it up.
    std::vector<CardType> CardSeeds; ///< what a new player draws first

    void Describe(auto& f)
    {
        f.In("CardCollectionConfig", [&] { f("Cards", Cards); })("CardUpgradeConfig", CardUpgradeConfig);
        f.In("CardDataGoogleConfig", [&] { f("CardDataList", CardDataList); })("Curve", Curve);
        f("SummonCardsSheetConfig", SummonCardsSheetConfig)("CardSeeds", CardSeeds);
    }
};
