/*
 * Reads the companions' configuration and answers lookups in its tables. Describe binds the
 * fields, then brings the item ids to lower case and checks that they are unique. The lookups
 * share one search that throws when a row is missing, so callers get no null to handle.
 */
#include "collections/companions/companions_config.h"

#include "app/strings.h"

namespace {

// Returns a reference to the first matching row, so the rows must outlive its use.
template <class Rows, class Key, class Member>
const auto& find(const Rows& rows, const Key& key, Member member)
{
    const auto found = std::ranges::find(rows, key, member);
    if (found == rows.end()) throw host::ArgumentOutOfRangeError("There is no row for it in CompanionsConfig");
    return *found;
}

} // namespace

const CompanionItemData& CompanionsConfig::GetCompanionItemData(std::string_view id) const
{
    // Matches the lower case that Describe gives the stored ids: "Ring" finds "ring".
    return find(ItemData, ToLower(id), &CompanionItemData::ID);
}

host::Sprite CompanionsConfig::GetIcon(GachaType kind) const
{
    return find(CompanionItemSlotIconsConfig, kind, &SlotIconData::Type).Icon;
}

StatType CompanionsConfig::GetPassiveStat(GachaType kind) const
{
    return find(PassiveMappings, kind, &PassiveMappingData::Type).StatType;
}

void CompanionsConfig::Describe(host::Fields& f)
{
    f("EmptyCompanionSprite", EmptyCompanionSprite)("StartCompanionId", StartCompanionId);
    f("CompanionSummoningCost", CompanionSummoningCost)("CompanionUnitConfigs", CompanionUnitConfigs);
    f.In("CompanionItemsDataGoogleSheetConfig", [&] { f("ItemData", ItemData); });
    f("CompanionUpgradeConfig", CompanionUpgradeConfig)("CompanionItemSlotIconsConfig", CompanionItemSlotIconsConfig);
    f.In("CompanionItemPassiveMappingConfig", [&] { f("PassiveMappings", PassiveMappings); });
    f("CompanionItemSummoningSheetConfig", CompanionItemSummoningSheetConfig);

    CheckLevels(f, CompanionItemSummoningSheetConfig);
    std::set<std::string> ids;
    for (CompanionItemData& item : ItemData) {
        // Comes before the check, so that "Ring" and "ring" count as the same item.
        item.ID = ToLower(item.ID);
        if (!ids.insert(item.ID).second) f.Fail("the item " + item.ID + " stands there twice");
    }
}
