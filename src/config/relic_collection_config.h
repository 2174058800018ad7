// Relic collection configuration: what relics do, how they are found and what a chest gives.
#pragma once

#include "config/gacha_config.h"
#include "host/draw/sprite.h"

inline constexpr int32_t kRelicSlots = 3; ///< one for each unit

struct RelicDataConfig : GachaItemData {
    std::string Id;
    host::Sprite Background;
    void Describe(auto& f)
    {
        f("Id", Id)("Name", Name)("Description", Description)("Icon", Icon)("Background", Background);
        f("SummonEntryAnimationView", AnimationView);
    }
};

/// What a relic does for the units of its tab: more of a stat, or a skill.
struct RelicEffectData {
    bool IsStatEffect = false;
    std::optional<StatType> Stat;
    std::string SkillId;
    double Value = 0;
    int32_t UnlockLevel = 0;
    void Describe(auto& f)
    {
        f("IsStatEffect", IsStatEffect)("Stat", Stat)("SkillId", SkillId)("Value", Value)("UnlockLevel", UnlockLevel);
        if (IsStatEffect && !Stat) f.Fail("a stat effect needs its Stat");
    }
};

struct RelicData {
    std::string Id;
    ::Rarity Rarity = ::Rarity::Common;
    int32_t SlotId = 0; ///< the tab: 0 to 2, as the unit
    StatType PassiveStat{};
    std::vector<RelicEffectData> Effects;
    void Describe(auto& f)
    {
        f("Id", Id)("Rarity", Rarity)("SlotId", SlotId)("PassiveStat", PassiveStat)("Effects", Effects);
    }
};

struct RelicUpgradeConfig : GachaUpgradeConfig, UpgradeFactors {
    void Describe(auto& f)
    {
        f.In("RelicUpgradeCountGoogleConfig", [&] { DescribeCountsAndTotals(f); });
        f.In("RelicFactorGoogleConfig", [&] { DescribeFactors(f); });
    }
};

struct RelicSlotIconData {
    int32_t SlotId = 0;
    host::Sprite Icon;
    host::Sprite Background;
    void Describe(auto& f) { f("SlotId", SlotId)("Icon", Icon)("Background", Background); }
};

/// How likely a fallen enemy leaves shards: the chance grows with time and drops after each find.
struct RelicDropChancesConfig {
    float StartDynamicChance = 0;
    float ReduceChanceOnShard = 0;
    float DynamicChanceRefill = 0; ///< in a second of battle
    float MinDropChance = 0;
    float MaxDropChance = 0;
    float NotMaxBattleReducedChanceFactor = 0;
    float DurationAfterLastWave = 0;
    int32_t DropAmount = 0;
    int32_t DailyGainThreshold1 = 0;
    float DailyThreshold1ReducedChanceFactor = 0;
    int32_t DailyGainThreshold2 = 0;
    float DailyThreshold2ReducedChanceFactor = 0;

    void Describe(auto& f)
    {
        f("StartDynamicChance", StartDynamicChance)("ReduceChanceOnShard", ReduceChanceOnShard);
        f("DynamicChanceRefill", DynamicChanceRefill)("MinDropChance", MinDropChance)("MaxDropChance", MaxDropChance);
        f("NotMaxBattleReducedChanceFactor", NotMaxBattleReducedChanceFactor);
        f("DurationAfterLastWave", DurationAfterLastWave)("DropAmount", DropAmount);
        f("DailyGainThreshold1", DailyGainThreshold1);
        f("DailyThreshold1ReducedChanceFactor", DailyThreshold1ReducedChanceFactor);
        f("DailyGainThreshold2", DailyGainThreshold2);
        f("DailyThreshold2ReducedChanceFactor", DailyThreshold2ReducedChanceFactor);
    }
};

struct RelicCollectionConfig {
    std::vector<RelicDataConfig> Relics;
    ::RelicUpgradeConfig RelicUpgradeConfig;
    std::vector<RelicData> RelicDataList;
    std::vector<host::Vec2> Curve; ///< unused
    SummonSheetConfig SummonRelicsSheetConfig;
    std::vector<std::string> RelicSeeds; ///< what a new player draws first
    std::vector<RelicSlotIconData> RelicSlotIconsConfig;
    ::RelicDropChancesConfig RelicDropChancesConfig;

    // nullptr for an unknown id; a relic has both or neither.
    const RelicData* FindRelicData(std::string_view id) const;
    const RelicDataConfig* FindRelicVisualData(std::string_view id) const;
    const RelicSlotIconData& SlotIcons(int32_t slotId) const;

    void Describe(auto& f)
    {
        f.In("RelicCollectionConfig", [&] { f("Relics", Relics); })("RelicUpgradeConfig", RelicUpgradeConfig);
        f.In("RelicDataGoogleConfig", [&] { f("RelicDataList", RelicDataList); })("Curve", Curve);
        f("SummonRelicsSheetConfig", SummonRelicsSheetConfig)("RelicSeeds", RelicSeeds);
        f("RelicSlotIconsConfig", RelicSlotIconsConfig)("RelicDropChancesConfig", RelicDropChancesConfig);
        Check(f);
    }

private:
    void Check(const host::Fields& f) const;
};

/// Each story event has its own; throws for any other event.
RelicChestType GetRelicChestTypeForEvent(std::string_view eventName);
bool IsEventRelicChestType(RelicChestType type);

struct RelicChestConfig {
    bool AvailableInShop = false;
    RelicChestType Type = RelicChestType::BattleChest;
    host::Sprite Icon;
    host::Sprite SmallIcon;
    double GemCost = 0;
    int32_t RelicCount = 0;
    struct SummonPercentageData {
        ::Rarity Rarity = ::Rarity::Common;
        double Percentages = 0; ///< a fraction of 1
        void Describe(auto& f) { f("Rarity", Rarity)("Percentages", Percentages); }
    };
    std::vector<SummonPercentageData> SummonPercentages;
    std::vector<std::string> UltimateRelics; ///< ids of those that only this chest gives

    std::vector<RarityPercentage> odds() const;

    void Describe(auto& f)
    {
        f("AvailableInShop", AvailableInShop)("Type", Type)("Icon", Icon)("SmallIcon", SmallIcon)("GemCost", GemCost);
        f("RelicCount", RelicCount)("SummonPercentages", SummonPercentages)("UltimateRelics", UltimateRelics);
        Check(f);
    }

private:
    void Check(const host::Fields& f) const;
};
