/*
 * Builds item entities from their records and raises their levels in exchange for copies. Requests
 * arrive as components: `Claim` leads to one level, or to the ascension of a maxed item, and
 * `UpgradeAll` to as many levels as the copies pay. The functions change `Level`, `Count` and
 * `MaxCount`; reactive systems then derive from them whether an item can be upgraded, can ascend
 * or has copies enough for its last level. AddCopy writes the record itself, other changes reach
 * it through GachaSavegameWriteSystem.
 */
#include "gacha/gacha.h"

#include "app/barriers.h"
#include "gacha/reveal.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/log.h"
#include "quests/quests.h"
#include "savegame/records/collections.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

void WriteRecord(const GameEntity& item)
{
    GachaSavegame& record = *item.gachaSavegame();
    // Levels that the tables no longer have stay in the record, in case they come back.
    record.Level = item.isMaxed() ? std::max(record.Level, item.level()) : item.level();
    record.Count = item.count();
    record.Equipped = item.isEquipped();
    // The slot is read only while the item is equipped; -1 stands for none.
    record.EquipSlot = item.isEquipped() ? item.slotId() : -1;
}

/// Sets `PotentialToMax` when the spare copies are enough for the last level: draws then skip the item.
void UpdatePotentialToMax(GameEntity& item)
{
    item.isPotentialToMax(item.gachaUpgradeConfig()->MissingCopies(item.level(), item.count()) == 0);
}

} // namespace

GameEntity& AddGachaComponents(GameEntity& item, std::shared_ptr<GachaSavegame> record, const GachaItemData& data,
                               const GachaUpgradeConfig& upgrades, GachaType type)
{
    item.isGachaItem(true);
    item.AddGachaType(type);
    item.AddGachaItemData(&data);
    item.AddGachaUpgradeConfig(&upgrades);
    item.AddMaxLevel(upgrades.GetMaxLevel());
    item.AddCount(record->Count);
    // Needs the config and `MaxLevel` from the lines above. A record with level 12 plays at level
    // 10 when the tables end there, and one with level 0 starts at 1.
    SetGachaLevel(item, std::clamp(record->Level, 1, item.maxLevel()));
    UpdatePotentialToMax(item);
    if (record->Equipped) HandleEquip(item, record->EquipSlot);
    // Comes last, because the move leaves `record` empty and the lines above still read it.
    item.AddGachaSavegame(std::move(record));
    return item;
}

void SetGachaLevel(GameEntity& item, int32_t level)
{
    item.ReplaceLevel(level);
    // `MaxCount` is the price of the step from this level to the next, so it must change together
    // with `Level`: CanUpgrade and UpgradeGachaItem rely on the pair.
    item.ReplaceMaxCount(item.gachaUpgradeConfig()->GetCountForUpgrade(level));
    item.isMaxed(level == item.maxLevel());
}

bool IsGachaType(const GameEntity& entity, GachaType type) { return entity.hasGachaType(type); }

int32_t GainedCopies(const GameEntity& item)
{
    // An item that paid 2 and 4 copies for level 3 and has 5 to spare gives 1 + 6 + 5 = 12. If
    // level 3 were the last one, the spare copies wouldn't count, and it would give 7.
    return 1 + item.gachaUpgradeConfig()->GetTotalCountForUpgrade(item.level()) + (item.isMaxed() ? 0 : item.count());
}

int32_t GetTotalSummonedCardCount(GameContext& game, bool excludeUltimate)
{
    int32_t sum = 0;
    for (const GameEntity& card : game.GetGroup(GameMatcher::Card()))
        if (!excludeUltimate || !card.hasRarity(Rarity::Ultimate)) sum += GainedCopies(card);
    return sum;
}

void AddCopy(GameEntity& item)
{
    item.ReplaceCount(item.count() + 1);
    UpdatePotentialToMax(item);
    WriteRecord(item);
}

// `Maxed` is asked first, so a last level is refused whatever price the tables give for it.
bool CanUpgrade(const GameEntity& item) { return !item.isMaxed() && item.count() >= item.maxCount(); }

void UpgradeGachaItem(GameEntity& item)
{
    if (!CanUpgrade(item)) return host::log().Error("Not enough items to upgrade");
    // Paid before the level rises, since SetGachaLevel replaces `MaxCount` with the next price.
    // With 7 copies and a price of 5, 2 are left.
    item.ReplaceCount(item.count() - item.maxCount());
    SetGachaLevel(item, item.level() + 1);
}

GameEntity& CreatePreview(GameContext& game, const GachaItemData& data, const GachaUpgradeConfig& upgrades,
                          GachaType type)
{
    // The preview gets neither the gacha item flag nor a record, so the systems below that ask for
    // the flag pass it by and nothing of it is saved. SetGachaLevel would need the config and
    // `MaxLevel` on the entity, so level and price are set by hand.
    GameEntity& preview = game.CreateEntity();
    preview.isPreview(true);
    preview.AddGachaType(type);
    preview.AddGachaItemData(&data);
    preview.AddLevel(1);
    preview.AddCount(0);
    preview.AddMaxCount(upgrades.GetCountForUpgrade(1));
    return preview;
}

namespace {

struct GachaUpgradeSystem final : GameReaction {
    explicit GachaUpgradeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    // `Claim` on a maxed item is left to GachaAscendSystem, which reacts to the same component.
    bool Accepts(const GameEntity& item) const override { return item.isGachaItem() && !item.isMaxed(); }
    void Execute(GameEntities items) override
    {
        // Once for the whole batch, however many items were claimed in it.
        AudioHelper::PlaySfx(&SfxConfig::CardUpgrade);
        // UpgradeGachaItem checks the copies again: a claim that they can't pay is logged and
        // leaves the item as it is.
        for (GameEntity* item : items) UpgradeGachaItem(*item);
    }
};

struct LevelGachaUpgradeAllSystem final : GameReaction {
    explicit LevelGachaUpgradeAllSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::UpgradeAll())) {}
    bool Accepts(const GameEntity& item) const override { return item.isGachaItem(); }
    void Execute(GameEntities items) override
    {
        // Levels gained per quest. Two cards that gain 3 and 1 levels make a single progress of 4
        // for LevelCards, and a quest whose items gained nothing gets no entry.
        std::map<QuestType, int> levels;
        for (GameEntity* item : items)
            for (; CanUpgrade(*item); ++levels[QuestOf(item->gachaType())]) UpgradeGachaItem(*item);
        for (const auto& [quest, gained] : levels) AddProgressToQuests(game, quest, gained);
    }
    static QuestType QuestOf(GachaType type)
    {
        if (type == GachaType::Cards) return QuestType::LevelCards;
        if (type == GachaType::Skills) return QuestType::LevelSkills;
        // Every other kind counts for LevelItems, also one that is added to the enum later.
        return type == GachaType::Relics ? QuestType::LevelRelics : QuestType::LevelItems;
    }
};

struct GachaUpgradePossibleSystem final : GameReaction {
    // These are the values that CanUpgrade reads, so a new condition there needs a trigger here.
    // The loss of `Maxed` needs none, because SetGachaLevel replaces `MaxCount` in the same call.
    explicit GachaUpgradePossibleSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Count()), Gained(GameMatcher::MaxCount()), Gained(GameMatcher::Maxed()))
    {}
    bool Accepts(const GameEntity& item) const override { return item.isGachaItem(); }
    void Execute(GameEntities items) override
    {
        for (GameEntity* item : items) item->isUpgradePossible(CanUpgrade(*item));
    }
};

/// The item starts again with the copies that it has. Its price was paid before it got `Claim`.
struct GachaAscendSystem final : GameReaction {
    explicit GachaAscendSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& item) const override { return item.isMaxed() && item.isAscensionPossible(); }
    void Execute(GameEntities items) override
    {
        for (GameEntity* item : items) {
            // The new ascension level also wakes AscendableSystem, which takes the permission back
            // once the item has left its last level.
            item->ReplaceAscensionLevel(item->ascensionLevel() + 1);
            SetGachaLevel(*item, 1);
        }
    }
};

/// Runs after the ascension, so that the tap that reaches the last level can't also ascend.
struct AscendableSystem final : GameReaction {
    explicit AscendableSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Maxed()), Gained(GameMatcher::AscensionLevel()))
    {}
    bool Accepts(const GameEntity& item) const override
    {
        // `Maxed` changes on summoning levels too, and AddGachaComponents adds neither of these
        // numbers; without this check, Execute would read components that aren't there.
        return item.hasAscensionLevel() && item.hasAscensionMaxLevel();
    }
    void Execute(GameEntities items) override
    {
        // With an ascension maximum of 3, a maxed item at 2 can ascend once more, and at 3 it
        // stays maxed for good.
        for (GameEntity* item : items)
            item->isAscensionPossible(item->isMaxed() && item->ascensionLevel() < item->ascensionMaxLevel());
    }
};

struct GachaItemPotentialToMaxSystem final : GameReaction {
    // AddCopy sets the flag itself; this covers the other changes, such as an upgrade that spends
    // copies or an ascension that starts again at level 1.
    explicit GachaItemPotentialToMaxSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Level()), Gained(GameMatcher::Count()))
    {}
    bool Accepts(const GameEntity& item) const override { return item.isGachaItem(); }
    void Execute(GameEntities items) override
    {
        for (GameEntity* item : items) UpdatePotentialToMax(*item);
    }
};

struct SummoningNotificationSystem final : GameReaction {
    // Each of the three flags can switch the notification on as well as off, hence both
    // directions.
    explicit SummoningNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Affordable()), AddedOrRemoved(GameMatcher::Discovered()),
                       AddedOrRemoved(GameMatcher::Maxed()))
    {}
    bool Accepts(const GameEntity& package) const override { return package.isSummonPackage(); }
    void Execute(GameEntities packages) override
    {
        for (GameEntity* package : packages)
            package->isNotification(package->isAffordable() && !package->isDiscovered() && !package->isMaxed());
    }
};

struct GachaSavegameWriteSystem final : GameReaction {
    // Reacts to the three things that a record holds: level, copies and the equipped state with
    // its slot.
    explicit GachaSavegameWriteSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Level()), Gained(GameMatcher::Count()),
                       AddedOrRemoved(GameMatcher::Equipped()))
    {}
    bool Accepts(const GameEntity& item) const override { return item.isGachaItem(); }
    void Execute(GameEntities items) override
    {
        for (const GameEntity* item : items) WriteRecord(*item);
    }
};

} // namespace

GachaFeature::GachaFeature(Contexts& contexts)
{
    Add<GachaUpgradeSystem>(contexts);
    Add<LevelGachaUpgradeAllSystem>(contexts);
    Add<GachaUpgradePossibleSystem>(contexts);
    // Stays between the upgrade and AscendableSystem. A claim at level 9 of 10 makes the item
    // maxed, but `AscensionPossible` is still off when this system looks; it is set afterwards,
    // for the next claim.
    Add<GachaAscendSystem>(contexts);
    Add<AscendableSystem>(contexts);
    AddNamed<ScreenCleanupSystem>("GachaUiCleanupSystem", contexts, UiMatcher::GachaUi(),
                                  ScreenIds{Screens::Cards, Screens::Skills, Screens::RelicCrafting, Screens::Relics});
    Add<GachaItemPotentialToMaxSystem>(contexts);
    Add<SummoningNotificationSystem>(contexts);
    Add<SummonAnimationCloseSystem>(contexts);
    AddNamed<GameCall>("SummonAnimationAfterBattleSystem", contexts, OpenNextReveal,
                       Removed(GameMatcher::BattleSession()));
    // Goes to the barrier and not into this feature, whose systems change the values that it
    // saves.
    contexts.app.afterGameBarrier()->Add<GachaSavegameWriteSystem>(contexts);
}
