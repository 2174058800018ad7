// Gacha: what cards, skills, companion items and relics share: a picture and a name, levels that cost copies, and odds.
#pragma once

#include "app/text_key.h"
#include "ecs/enums.h"
#include "host/data/record.h"
#include "host/draw/sprite.h"
#include "host/errors.h"
#include "host/scene/template.h"

/// One thing that can be collected, as the player sees it.
struct GachaItemData {
    TextKey Name;
    TextKey Description;
    host::Sprite Icon;              ///< not of a companion: its puppet is shown
    host::TemplateId AnimationView; ///< in which a summon reveals it
};

/// Sheets have one row for each level, from level 1.
template <class Row>
const Row& RowOf(const std::vector<Row>& rows, int32_t level)
{
    if (level < 1 || size_t(level) > rows.size()) throw host::ArgumentOutOfRangeError("level");
    return rows[size_t(level) - 1];
}
template <class Row>
void CheckLevels(const host::Fields& f, const std::vector<Row>& rows)
{
    if (rows.empty()) f.Fail("there is no row for level 1");
    for (size_t i = 0; i < rows.size(); ++i)
        if (rows[i].Level != int32_t(i) + 1) f.Fail("expected a row for each level from 1, in their order");
}

struct UpgradeCountData {
    int32_t Level = 0;
    int32_t Count = 0; ///< copies from the level before to this one
    void Describe(auto& f) { f("Level", Level)("Count", Count); }
    bool operator==(const UpgradeCountData&) const = default;
};

/// What the levels of an item cost.
struct GachaUpgradeConfig {
    std::vector<UpgradeCountData> UpgradeCountPerLevel; ///< from level 1

    int32_t GetMaxLevel() const { return int32_t(UpgradeCountPerLevel.size()); }
    /// Copies to the next level; -1 at the last one.
    int32_t GetCountForUpgrade(int32_t level) const;
    /// Copies from level 1 to this one.
    int32_t GetTotalCountForUpgrade(int32_t level) const;
    int32_t GetCountForAllUpgrades() const { return GetTotalCountForUpgrade(GetMaxLevel()); }
    /// Copies that an item with so many spare ones still needs for its last level.
    int32_t MissingCopies(int32_t level, int32_t spare) const
    {
        return std::max(0, GetCountForAllUpgrades() - GetTotalCountForUpgrade(std::min(level, GetMaxLevel())) - spare);
    }

    void DescribeCounts(host::Fields& f);
    /// With the list of totals that belongs to some sheets.
    void DescribeCountsAndTotals(host::Fields& f);
};

/// What the levels of an item give: factors of stats.
class UpgradeFactors {
public:
    double GetFactor(StatType stat, Rarity rarity, int32_t level) const;
    /// What the next level adds, written as a multiplier.
    double GetNextFactorDelta(StatType stat, Rarity rarity, int32_t level) const
    {
        return GetFactor(stat, rarity, level + 1) + 1 - GetFactor(stat, rarity, level);
    }
    void DescribeFactors(host::Fields& f);
    /// Fails unless there is a factor for each level.
    void CheckFactors(const host::Fields& f, StatType stat, Rarity rarity, int32_t maxLevel) const;

private:
    std::map<std::tuple<StatType, Rarity, int32_t>, double> factors_;
};

struct RarityPercentage {
    ::Rarity Rarity = ::Rarity::Common;
    double Value = 0; ///< a fraction of 1
    void Describe(auto& f) { f("Rarity", Rarity)("Value", Value); }
};

struct SummonRowData {
    int32_t Level = 0;
    int32_t Count = 0; ///< summons from the level before to this one
    std::vector<RarityPercentage> Percentages;
    void Describe(auto& f) { f("Level", Level)("Count", Count)("Percentages", Percentages); }
};

/// Odds that get better the more a player summons.
struct SummonSheetConfig {
    std::vector<SummonRowData> Rows; ///< from level 1

    int32_t GetMaxLevel() const { return int32_t(Rows.size()); }
    /// Summons to the next level; -1 at the last one.
    int32_t GetCountForUpgrade(int32_t level) const;
    /// One more summon towards the next level; the rest counts for the level after it.
    void CountSummon(int32_t& level, int32_t& count) const;
    std::span<const RarityPercentage> GetPercentages(int32_t level) const { return RowOf(Rows, level).Percentages; }
};
void DescribeValue(host::Fields& f, SummonSheetConfig& sheet);
