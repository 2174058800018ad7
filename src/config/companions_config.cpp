/*
 * Describes the companions and their items, and looks them up by id or by kind. Describe takes in
 * all lists first, then goes over the items to put their ids in lower case, load their looks and
 * check their kinds. The lookups of items rely on those lower-case ids. FindCompanion and FindItem
 * return nullptr when nothing matches, while GetCompanionItemData, GetIcon and GetPassiveStat
 * throw.
 */
#include "config/companions_config.h"

#include "app/strings.h"

namespace {

template <class Rows, class Key, class Member>
const auto& Find(const Rows& rows, const Key& key, Member member)
{
    // The first match wins. The reference that is returned points into the rows and not at the
    // key, so the key may be a temporary.
    const auto found = std::ranges::find(rows, key, member);
    if (found == rows.end()) throw host::ArgumentOutOfRangeError("There is no row for it in CompanionsConfig");
    return *found;
}

} // namespace

const CompanionUnitConfig* CompanionsConfig::FindCompanion(std::string_view id) const
{
    // Unlike the ids of items, this one must match in letter case.
    const auto found = std::ranges::find(CompanionUnitConfigs, id, &CompanionUnitConfig::id);
    return found == CompanionUnitConfigs.end() ? nullptr : found->get();
}

const CompanionItemData* CompanionsConfig::FindItem(std::string_view id) const
{
    const auto found = std::ranges::find(ItemData, ToLower(id), &CompanionItemData::ID);
    return found == ItemData.end() ? nullptr : &*found;
}

const CompanionItemData& CompanionsConfig::GetCompanionItemData(std::string_view id) const
{
    return Find(ItemData, ToLower(id), &CompanionItemData::ID);
}

host::Sprite CompanionsConfig::GetIcon(GachaType kind) const
{
    return Find(CompanionItemSlotIconsConfig, kind, &SlotIconData::Type).Icon;
}

StatType CompanionsConfig::GetPassiveStat(GachaType kind) const
{
    return Find(PassiveMappings, kind, &PassiveMappingData::Type).StatType;
}

void CompanionsConfig::Describe(host::Fields& f)
{
    f("EmptyCompanionSprite", EmptyCompanionSprite)("StartCompanionId", StartCompanionId);
    f("CompanionSummoningCost", CompanionSummoningCost)("CompanionUnitConfigs", CompanionUnitConfigs);
    f.In("CompanionItemsDataGoogleSheetConfig", [&] { f.NotEmpty("ItemData", ItemData); });
    f("CompanionUpgradeConfig", CompanionUpgradeConfig)("CompanionItemSlotIconsConfig", CompanionItemSlotIconsConfig);
    f.In("CompanionItemPassiveMappingConfig", [&] { f("PassiveMappings", PassiveMappings); });
    f("CompanionItemSummoningSheetConfig", CompanionItemSummoningSheetConfig);

    CheckLevels(f, CompanionItemSummoningSheetConfig);
    std::set<std::string> ids;
    // Companions and items share one set of ids, compared in lower case: a companion "Fox" and an
    // item "fox" would clash.
    const auto checkId = [&](const std::string& id) {
        if (!ids.insert(ToLower(id)).second) f.Fail("the id " + id + " stands there twice");
        if (id.find('-') != id.npos) f.Fail("the id " + id + " has a \"-\", at which the texts of rewards are split");
    };
    for (const auto& companion : CompanionUnitConfigs) checkId(companion->id());
    if (!FindCompanion(StartCompanionId)) f.Fail("StartCompanionId isn't among CompanionUnitConfigs");
    for (CompanionItemData& item : ItemData) {
        // This comes before the asset is loaded, as the id is also the asset's name, and FindItem
        // would miss an id with capitals.
        item.ID = ToLower(item.ID);
        checkId(item.ID);
        item.Look = host::LoadConfig<CompanionItemConfig>(item.ID);
        // GetPassiveStat below throws for a kind without a mapping, so the kind is tested first,
        // with a message that names the item.
        if (std::ranges::count(PassiveMappings, item.GachaType, &PassiveMappingData::Type) == 0 ||
            std::ranges::count(CompanionItemSlotIconsConfig, item.GachaType, &SlotIconData::Type) == 0)
            f.Fail("the kind of " + item.ID + " needs a row in PassiveMappings and in CompanionItemSlotIconsConfig");
        CompanionUpgradeConfig.CheckFactors(f, GetPassiveStat(item.GachaType), item.Rarity,
                                            CompanionUpgradeConfig.GetMaxLevel());
    }
}
