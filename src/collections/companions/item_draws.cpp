/*
 * Rolls companion items and books them in the player's records. An ItemSummon notes at
 * construction which items the records hold; GetRandomItem then picks a candidate by rolled
 * rarity, and Give stores the copy or converts it and describes it for the animation. Both entry
 * points run a whole batch through one ItemSummon, so its draws are judged against the same
 * starting collection, while completeness is read from the current records at each draw.
 */
#include "collections/companions/item_draws.h"

#include "app/game_mode.h"
#include "collections/companions/item_slots.h"
#include "collections/companions/items.h"
#include "config/companions_config.h"
#include "config/reward_conversion_config.h"
#include "gacha/gacha.h"
#include "host/log.h"
#include "savegame/records/savegame.h"

namespace {

constexpr float kNewItemChance = 0.2f;

/// One summon. What counts as owned is what the player had when it began.
class ItemSummon {
public:
    explicit ItemSummon(GameContext& game) : game_(game), config_(*game.companionsConfig())
    {
        for (const CompanionItemData& item : config_.ItemData) {
            if (!FindRecord(item)) continue;
            owned_.push_back(&item);
            highest_ = std::max(highest_, item.Rarity);
        }
    }

    /// nullptr: there is nothing left.
    const CompanionItemData* GetRandomItem(int32_t summonLevel) const
    {
        const Rarity rarity = RollRarity(RowOf(config_.CompanionItemSummoningSheetConfig, summonLevel).Percentages);
        Items unowned, wanting;
        for (const CompanionItemData& item : config_.ItemData) {
            if (IsComplete(item)) continue;
            // An item first drawn earlier in this summon still counts as unowned and can come up
            // as new again. Owned items skip the unlock test.
            if (IsOwned(item))
                wanting.push_back(&item);
            else if (IsItemKindUnlocked(game_, item.GachaType))
                unowned.push_back(&item);
        }
        const auto isRolled = [&](const CompanionItemData* item) { return item->Rarity == rarity; };
        // A new item is wanted in about one draw of five, and whenever the player began without
        // one of the rolled rarity. Completed items count as owned here, though they are no
        // candidates.
        const bool wantsNew = host::random().Uniform01() < kNewItemChance || std::ranges::none_of(owned_, isRolled);
        const bool canBeNew = std::ranges::any_of(unowned, isRolled);
        const bool isNew = wantsNew && canBeNew;
        if (canBeNew) host::log().Info(isNew ? "Create new item" : "Create Existing item ");
        // When all owned items are complete, a new item is better than none.
        for (const Items* candidates : {isNew ? &unowned : &wanting, &unowned})
            if (const auto* item = PickFromRarityOn(rarity, *candidates, [](const auto& data) { return data.Rarity; }))
                return item;
        host::log().Error(" ALL MAXED ");
        return nullptr;
    }

    SummonAnimationData Give(const CompanionItemData& item)
    {
        // An item first received in this summon is not converted, even if its copies have
        // completed it by now.
        const bool isConverted = IsOwned(item) && IsComplete(item);
        if (!isConverted) AddCopyOf(item);
        // Must follow AddCopyOf: outside a story event a new item then has its entity, and no
        // preview is made for it.
        if (!shown_[&item]) shown_[&item] = &GetItemOrPreview(game_, item.ID);
        return {shown_[&item], !IsOwned(item), item.Rarity >= highest_,
                isConverted ? GetItemRarityConversionAmount(game_, item.Rarity) : 0};
    }

private:
    using Items = std::vector<const CompanionItemData*>;

    auto& records() const { return game_.gameSavegame()->CompanionSavegame.CompanionItemSavegames; }
    CompanionItemSavegame* FindRecord(const CompanionItemData& item) const
    {
        for (const auto& record : records())
            if (record->ItemId == item.ID) return record.get();
        return nullptr;
    }
    // Compares addresses, so the item has to be an element of the configuration, not a copy of it.
    bool IsOwned(const CompanionItemData& item) const { return std::ranges::count(owned_, &item) > 0; }
    bool IsComplete(const CompanionItemData& item) const
    {
        const CompanionItemSavegame* record = FindRecord(item);
        return record && config_.CompanionUpgradeConfig.MissingCopies(record->Level, record->Count) == 0;
    }

    void AddCopyOf(const CompanionItemData& item)
    {
        if (GameEntity* live = GetItemEntity(game_, item.ID)) return AddCopy(*live);
        if (CompanionItemSavegame* record = FindRecord(item)) {
            ++record->Count;
            return;
        }
        const auto record = records().emplace_back(std::make_shared<CompanionItemSavegame>());
        record->ItemId = item.ID;
        record->IsUnseen = true;
        // In a story event the record alone is kept; CompanionItemsSavegameLoadSystem makes the
        // entity at the next change to another mode.
        if (!IsGameMode(game_, GameMode::EventStory)) CreateItem(game_, record);
    }

    GameContext& game_;
    const CompanionsConfig& config_;
    Items owned_;
    Rarity highest_ = Rarity::Common;
    std::map<const CompanionItemData*, GameEntity*> shown_; // one preview for all copies of an item
};

} // namespace

SummonResults SummonItems(GameContext& game, int32_t amount, int32_t summonLevel)
{
    ItemSummon summon(game);
    SummonResults results;
    // Draws that find nothing are left out, so the results can be fewer than the amount.
    for (int32_t i = 0; i < amount; ++i)
        if (const CompanionItemData* item = summon.GetRandomItem(summonLevel)) results.push_back(summon.Give(*item));
    return results;
}

SummonResults SummonItemId(GameContext& game, std::string_view id, int32_t amount)
{
    const CompanionItemData& item = game.companionsConfig()->GetCompanionItemData(id);
    ItemSummon summon(game);
    SummonResults results;
    for (int32_t i = 0; i < amount; ++i) results.push_back(summon.Give(item));
    return results;
}
