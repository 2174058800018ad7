/*
 * Answers how far a rune can be levelled, what a level is worth and which icon it has. Infinite
 * runes are computed by a formula, the others looked up in a table. Check runs at the end of
 * Describe and reports gaps that would make those lookups fail later.
 */
#include "config/rune_config.h"

#include "config/rune_types.h"
#include "host/errors.h"
#include "host/language/format.h"

namespace {

// The result points into the given rows, so it is valid only while they stay unchanged.
const RuneLevelData* FindRow(const std::vector<RuneLevelData>& rows, RuneType type, int32_t level)
{
    const auto found = std::ranges::find_if(
        rows, [&](const RuneLevelData& row) { return row.RuneType == type && row.Level == level; });
    return found == rows.end() ? nullptr : &*found;
}

} // namespace

int32_t RuneDataSheetConfig::MaxLevel(RuneType type) const
{
    if (IsInfinite(type)) return InfiniteRuneMaxLevel;
    int32_t highest = 1;
    for (const RuneLevelData& row : RuneDataList)
        if (row.RuneType == type) highest = std::max(highest, row.Level);
    return highest;
}

float RuneDataSheetConfig::GetRuneValue(RuneType type, int32_t level) const
{
    // With the default values level 1 gives 1.25 and level 3 gives 1.25 + 0.025 * 2 = 1.3. Levels
    // below 1 count as level 1.
    if (IsInfinite(type)) return float(InfiniteRuneStartValue + InfiniteRuneIncrease * std::max(level - 1, 0));
    if (const RuneLevelData* row = FindRow(RuneDataList, type, level)) return row->Multiplier;
    // For a rune with a table, level 0 and levels past its last row end here.
    throw host::ArgumentOutOfRangeError("level");
}

host::Sprite RuneConfig::GetRuneIcon(RuneType type) const
{
    // The result of the search is used unchecked. Check guarantees an icon only for types that
    // stand in the tree, so ask only for those.
    return std::ranges::find(Runes, type, &RuneNodeVisualData::RuneType)->Icon;
}

void RuneConfig::Check(const host::Fields& f) const
{
    const std::vector<RuneTreeData>& tree = RuneTreeDataSheetConfig.RuneDataList;
    if (std::ranges::count(tree, RuneType::AdBoostMultiplier, &RuneTreeData::RuneType) == 0)
        f.Fail("RuneDataList needs an AdBoostMultiplier: a tree without one counts as outdated");
    for (const RuneTreeData& node : tree) {
        const std::string_view type = host::EnumName(node.RuneType);
        // The node counts itself, hence more than one.
        if (std::ranges::count(tree, node.RuneIdx, &RuneTreeData::RuneIdx) > 1)
            f.Fail(host::Format("RuneIdx {0} stands in the tree twice", node.RuneIdx));
        for (const int32_t dependency : node.RuneDependencies)
            if (std::ranges::count(tree, dependency, &RuneTreeData::RuneIdx) == 0)
                f.Fail(host::Format("RuneDependencies of {0}: there is no rune {1}", node.RuneIdx, dependency));
        if (std::ranges::count(Runes, node.RuneType, &RuneNodeVisualData::RuneType) != 1)
            f.Fail(host::Format("Runes needs exactly one icon for {0}", type));
        // Infinite runes need no rows, and runes without a stat type are not held to a full table.
        if (IsInfinite(node.RuneType) || !TryGetRuneStatType(node.RuneType)) continue;
        // Rows for levels 1, 2 and 4 make 4 the highest, and 3 is reported. Without any rows the
        // highest is 1, so level 1 is reported.
        for (int32_t level = RuneDataSheetConfig.MaxLevel(node.RuneType); level > 0; --level)
            if (!FindRow(RuneDataSheetConfig.RuneDataList, node.RuneType, level))
                f.Fail(host::Format("RuneDataList lacks level {0} of {1}", level, type));
    }
}
