// Companions' configuration: the heroes, and what they wear.
#pragma once

#include "config/gacha_config.h"
#include "config/unit_config.h"
#include "host/draw/sprite.h"

/// Its name is its id, and that of its asset.
struct CompanionUnitConfig : GachaItemData {
    std::shared_ptr<const ::UnitConfig> UnitConfig;
    double StartingUnitDamageMultiplier = 0; ///< relative to the player's first unit
    double StartingUnitHealthMultiplier = 0;

    const std::string& id() const { return Name.Key; }
    void Describe(auto& f)
    {
        f("Name", Name)("UnitConfig", UnitConfig)("StartingUnitDamageMultiplier", StartingUnitDamageMultiplier);
        f("StartingUnitHealthMultiplier", StartingUnitHealthMultiplier)("Icon", Icon)("AnimationView", AnimationView);
    }
};

/// The asset has the item's id as its name: LoadConfig<CompanionItemConfig>("fur_hood").
struct CompanionItemConfig : GachaItemData {
    void Describe(auto& f) { f("Name", Name)("Icon", Icon)("AnimationView", AnimationView); }
};

struct CompanionStat {
    StatType Type{};
    double Value = 0; ///< 0.25: 25 % more
    void Describe(auto& f) { f("Type", Type)("Value", Value); }
};

struct CompanionItemData {
    std::string ID; ///< lower case
    ::GachaType GachaType{};
    ::Rarity Rarity = ::Rarity::Common;
    std::vector<CompanionStat> CompanionActiveStats;
    std::shared_ptr<const CompanionItemConfig> Look; ///< the asset of its id
    void Describe(auto& f)
    {
        f("ID", ID)("GachaType", GachaType)("Rarity", Rarity)("CompanionActiveStats", CompanionActiveStats);
    }
};

struct CompanionUpgradeConfig : GachaUpgradeConfig, UpgradeFactors {
    void Describe(auto& f)
    {
        f.In("CompanionUpgradeCountGoogleConfig", [&] { DescribeCounts(f); });
        f.In("CompanionItemFactorsGoogleSheetConfig", [&] { DescribeFactors(f); });
    }
};

struct ItemSummonRowData {
    int32_t Level = 0;
    int32_t DropCount = 0;
    std::vector<RarityPercentage> Percentages;
    void Describe(auto& f) { f("Level", Level)("DropCount", DropCount)("Percentages", Percentages); }
};

struct CompanionsConfig {
    struct SlotIconData {
        GachaType Type{};
        host::Sprite Icon;
        void Describe(auto& f) { f("Type", Type)("Icon", Icon); }
    };
    struct PassiveMappingData {
        GachaType Type{};
        ::StatType StatType{};
        void Describe(auto& f) { f("Type", Type)("StatType", StatType); }
    };

    host::Sprite EmptyCompanionSprite;
    std::string StartCompanionId;
    int32_t CompanionSummoningCost = 0;
    std::vector<std::shared_ptr<const CompanionUnitConfig>> CompanionUnitConfigs; ///< in the order in which they come
    std::vector<CompanionItemData> ItemData;
    ::CompanionUpgradeConfig CompanionUpgradeConfig;
    std::vector<SlotIconData> CompanionItemSlotIconsConfig;
    std::vector<PassiveMappingData> PassiveMappings;
    std::vector<ItemSummonRowData> CompanionItemSummoningSheetConfig; ///< from summon level 1

    /// nullptr when there is none.
    const CompanionUnitConfig* FindCompanion(std::string_view id) const;
    const CompanionItemData* FindItem(std::string_view id) const; ///< the id in any letter case
    /// The same for one that must exist.
    const CompanionItemData& GetCompanionItemData(std::string_view id) const;
    /// The icon of an empty slot for this kind of item.
    host::Sprite GetIcon(GachaType kind) const;
    /// The stat that all items of this kind raise, worn or not.
    StatType GetPassiveStat(GachaType kind) const;

    void Describe(host::Fields& f);
};
