/*
 * Finds relics by id and checks the relics and their chests against each other and against the
 * unit skills. A relic is split in two: RelicDataList has its rules and Relics its looks, joined
 * by the id. Ultimate relics are kept out of seeds and summons and are listed by the chests
 * instead.
 */
#include "config/relic_collection_config.h"

#include "app/event_names.h"
#include "config/unit_skills_config.h"
#include "host/errors.h"
#include "host/language/format.h"

// Gives nullptr for an unknown id, which both Check methods use to test ids.
const RelicData* RelicCollectionConfig::FindRelicData(std::string_view id) const
{
    const auto found = std::ranges::find(RelicDataList, id, &RelicData::Id);
    return found == RelicDataList.end() ? nullptr : &*found;
}

const RelicDataConfig* RelicCollectionConfig::FindRelicVisualData(std::string_view id) const
{
    const auto found = std::ranges::find(Relics, id, &RelicDataConfig::Id);
    return found == Relics.end() ? nullptr : &*found;
}

const RelicSlotIconData& RelicCollectionConfig::SlotIcons(int32_t slotId) const
{
    // Relies on there being an entry for the slot, which Check demands for 0 to kRelicSlots - 1.
    // Call it with no other slot.
    return *std::ranges::find(RelicSlotIconsConfig, slotId, &RelicSlotIconData::SlotId);
}

void RelicCollectionConfig::Check(const host::Fields& f) const
{
    const auto& skills = host::LoadConfig<UnitSkillsConfig>("UnitSkillsConfig")->UnitSkills;
    for (const RelicData& relic : RelicDataList) {
        // The search returns the first entry with the id, so a later double finds an address that
        // isn't its own.
        if (FindRelicData(relic.Id) != &relic) f.Fail("RelicDataList has " + relic.Id + " twice");
        if (std::ranges::count(Relics, relic.Id, &RelicDataConfig::Id) != 1)
            f.Fail("Relics needs exactly one entry for " + relic.Id);
        if (relic.SlotId < 0 || relic.SlotId >= kRelicSlots) f.Fail("SlotId of " + relic.Id + " is that of no unit");
        // Each relic needs a factor of its passive stat and rarity for every level, or GetFactor
        // would throw once that level is reached.
        RelicUpgradeConfig.CheckFactors(f, relic.PassiveStat, relic.Rarity, RelicUpgradeConfig.GetMaxLevel());
        // Effects on stats name no skill, so their SkillId is ignored.
        for (const RelicEffectData& effect : relic.Effects)
            if (!effect.IsStatEffect && std::ranges::count(skills, effect.SkillId, &UnitSkillConfig::Id) == 0)
                f.Fail("SkillId of " + relic.Id + ": there is no unit skill " + effect.SkillId);
    }
    // A seed has to exist and must not be ultimate; an empty list passes.
    for (const std::string& seed : RelicSeeds)
        if (const RelicData* relic = FindRelicData(seed); !relic || relic->Rarity == Rarity::Ultimate)
            f.Fail("RelicSeeds: " + seed + " can't be summoned");
    // Listing the rarity is enough to fail, even with a share of 0.
    for (const SummonRowData& row : SummonRelicsSheetConfig.Rows)
        if (std::ranges::count(row.Percentages, Rarity::Ultimate, &RarityPercentage::Rarity) > 0)
            f.Fail("SummonRelicsSheetConfig: only chests give ultimate relics");
    for (int32_t slot = 0; slot < kRelicSlots; ++slot)
        if (std::ranges::count(RelicSlotIconsConfig, slot, &RelicSlotIconData::SlotId) == 0)
            f.Fail(host::Format("RelicSlotIconsConfig lacks slot {0}", slot));
}

RelicChestType GetRelicChestTypeForEvent(std::string_view eventName)
{
    // A new story with relic chests needs a line here, or its name reaches the exception.
    if (eventName == EventNames::Candy) return RelicChestType::CandyChest;
    if (eventName == EventNames::UnderWater) return RelicChestType::UnderwaterChest;
    if (eventName == EventNames::Chess) return RelicChestType::ChessChest;
    if (eventName == EventNames::DeepSpace) return RelicChestType::SpaceChest;
    throw host::ArgumentError("No relic chest type mapped for event: " + std::string(eventName));
}

bool IsEventRelicChestType(RelicChestType type)
{
    // Names the two types that belong to no event, so a type added to the enum counts as an
    // event's until it is listed here.
    return type != RelicChestType::BattleChest && type != RelicChestType::WarChest;
}

std::vector<RarityPercentage> RelicChestConfig::odds() const
{
    std::vector<RarityPercentage> shares;
    // Copies the shares one by one in their order, without scaling them to a sum of 1.
    for (const SummonPercentageData& share : SummonPercentages) shares.push_back({share.Rarity, share.Percentages});
    return shares;
}

void RelicChestConfig::Check(const host::Fields& f) const
{
    // The battle and war chests may leave the list empty.
    if (IsEventRelicChestType(Type) && UltimateRelics.empty())
        f.Fail("UltimateRelics is empty: the event's chest would count as used up");
    const auto relics = host::LoadConfig<RelicCollectionConfig>("RelicCollectionConfig");
    // The reverse of the rule for seeds: here each id must be that of an ultimate relic.
    for (const std::string& id : UltimateRelics)
        if (const RelicData* relic = relics->FindRelicData(id); !relic || relic->Rarity != Rarity::Ultimate)
            f.Fail("UltimateRelics: " + id + " is no ultimate relic");
}
