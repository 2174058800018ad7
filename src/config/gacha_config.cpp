/*
 * Counts the copies and summons that levels cost, and looks up the factors that levels give.
 * Sheets hold one row per level, and the row of a level has the cost of reaching it, so the price
 * of the next step is found one row further on. The Describe methods check this layout, on which
 * the lookups rely.
 */
#include "config/gacha_config.h"

namespace {

// A row of factors as the data has it; UpgradeFactors keeps the same values in a map by stat,
// rarity and level.
struct UpgradeFactorData {
    ::StatType StatType{};
    ::Rarity Rarity{};
    int32_t Level = 0;
    double Multiplier = 0;
    void Describe(host::Fields& f)
    {
        f("StatType", StatType)("Rarity", Rarity)("Level", Level)("Multiplier", Multiplier);
    }
};

std::string NameOfFactor(StatType stat, Rarity rarity, int32_t level)
{
    return host::Format("{0}, {1}, level {2}", host::EnumName(stat), host::EnumName(rarity), level);
}

} // namespace

int32_t GachaUpgradeConfig::GetCountForUpgrade(int32_t level) const
{
    // With counts 0, 2 and 3, level 1 needs 2 copies, level 2 needs 3, and level 3 gives -1. A
    // level above the last makes RowOf throw.
    return level == GetMaxLevel() ? -1 : RowOf(UpgradeCountPerLevel, level + 1).Count;
}

int32_t GachaUpgradeConfig::GetTotalCountForUpgrade(int32_t level) const
{
    int32_t total = 0;
    // Counts 0, 2 and 3 add up to 5 at level 3. Level 0 gives 0.
    for (int32_t i = 1; i <= level; ++i) total += RowOf(UpgradeCountPerLevel, i).Count;
    return total;
}

void GachaUpgradeConfig::DescribeCounts(host::Fields& f)
{
    f("UpgradeCountPerLevel", UpgradeCountPerLevel);
    CheckLevels(f, UpgradeCountPerLevel);
    for (const UpgradeCountData& row : UpgradeCountPerLevel)
        if (row.Level == 1 ? row.Count != 0 : row.Count < 1)
            f.Fail("UpgradeCountPerLevel: level 1 costs no copy, and every other level at least one");
}

void GachaUpgradeConfig::DescribeCountsAndTotals(host::Fields& f)
{
    DescribeCounts(f);
    std::vector<UpgradeCountData> sums;
    for (const UpgradeCountData& row : UpgradeCountPerLevel)
        sums.push_back({row.Level, GetTotalCountForUpgrade(row.Level)});
    std::vector<UpgradeCountData> totals = sums;
    // Starts out equal to the sums, so writing gives correct totals, and a list that was read is
    // compared with them afterwards.
    f("TotalUpgradeCountByLevel", totals);
    if (totals != sums) f.Fail("TotalUpgradeCountByLevel doesn't add up UpgradeCountPerLevel");
}

double UpgradeFactors::GetFactor(StatType stat, Rarity rarity, int32_t level) const
{
    const auto found = factors_.find({stat, rarity, level});
    if (found == factors_.end())
        throw host::ArgumentOutOfRangeError("There is no factor of " + NameOfFactor(stat, rarity, level));
    return found->second;
}

void UpgradeFactors::DescribeFactors(host::Fields& f)
{
    std::vector<UpgradeFactorData> rows;
    for (const auto& [key, factor] : factors_)
        rows.push_back({std::get<0>(key), std::get<1>(key), std::get<2>(key), factor});
    f("UpgradeFactorDataPerStatTypeAndLevel", rows);
    // The map is rebuilt from the rows, which f may have changed. A repeated key keeps its first
    // factor and fails.
    factors_.clear();
    for (const UpgradeFactorData& row : rows)
        if (!factors_.try_emplace({row.StatType, row.Rarity, row.Level}, row.Multiplier).second)
            f.Fail("UpgradeFactorDataPerStatTypeAndLevel has a row twice");
}

void UpgradeFactors::CheckFactors(const host::Fields& f, StatType stat, Rarity rarity, int32_t maxLevel) const
{
    for (int32_t level = 1; level <= maxLevel; ++level)
        if (!factors_.contains({stat, rarity, level}))
            f.Fail("UpgradeFactorDataPerStatTypeAndLevel has no row for " + NameOfFactor(stat, rarity, level));
}

void SummonSheetConfig::CountSummon(int32_t& level, int32_t& count) const
{
    ++count;
    if (level == GetMaxLevel() || count < GetCountForUpgrade(level)) return;
    // Takes off the cost of the old level, then raises the level. If 10 are needed, a count of 9
    // becomes 10, then 0 on the next level. At most one level is gained per call.
    count -= GetCountForUpgrade(level++);
}

int32_t SummonSheetConfig::GetCountForUpgrade(int32_t level) const
{
    // Gives -1 for levels past the last one too, where GachaUpgradeConfig throws.
    return level < GetMaxLevel() ? RowOf(Rows, level + 1).Count : -1;
}

void DescribeValue(host::Fields& f, SummonSheetConfig& sheet)
{
    f.Value(sheet.Rows);
    CheckLevels(f, sheet.Rows);
}
