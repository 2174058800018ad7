/*
 * Builds the entities of the companion items from the saved records and keeps their stats, order
 * and badges up to date. A change of game mode strips the old entities of their ids and destroys
 * them, then the load system creates new ones from the same records. After that, components drive
 * the work: a level changes the passive factor, wearing switches the child stats, a selected slot
 * causes sorting, and an open details view marks the item as seen. Badges travel upwards from the
 * items to their slots and to the Companions feature.
 */
#include "collections/companions/items.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "collections/companions/item_draws.h"
#include "config/companions_config.h"
#include "gacha/gacha.h"
#include "gacha/reveal.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "ui/destroy.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

/// Those of the present game mode: the others have lost their id.
ecs::Group<GameEntity>& LiveItems(GameContext& game)
{
    return game.GetGroup(ecs::AllOf(GameMatcher::CompanionItem(), GameMatcher::CompanionItemId()));
}

// Reads stat, rarity and level from the item, so these must be on it first. The factor replaces
// the old one, which lets CompanionItemFactorSystem call this again when the level changes.
void UpdatePassiveFactor(const GameContext& game, GameEntity& item)
{
    const StatType stat = item.statId().StatType;
    const double factor = game.companionsConfig()->CompanionUpgradeConfig.GetFactor(stat, item.rarity(), item.level());
    if (IsIncreaseFactor(stat))
        item.ReplaceIncreaseFactor(factor);
    else
        item.ReplaceMultiplier(factor);
}

// The item itself carries the passive stat, whose type depends on its kind; each active stat
// becomes a child entity in the companions' layer. The item must already have its level, which the
// passive factor needs.
void AddItemStats(GameContext& game, GameEntity& item, const CompanionItemData& data)
{
    std::vector<GameEntityRef> stats;
    // The children are not applied here: CompanionItemEquipSystem does that when the item is worn.
    for (const CompanionStat& active : data.CompanionActiveStats) {
        GameEntity& stat = game.CreateEntity();
        stat.AddStatId({active.Type, StatLayerType::Companions, 0});
        stat.AddIncreaseFactor(active.Value);
        stats.emplace_back(stat);
    }
    item.AddChildRefs(std::move(stats));
    item.AddRarity(data.Rarity);
    item.AddStatId({game.companionsConfig()->GetPassiveStat(data.GachaType)});
    UpdatePassiveFactor(game, item);
}

} // namespace

GameEntity& CreateItem(GameContext& game, const std::shared_ptr<CompanionItemSavegame>& record)
{
    const CompanionsConfig& config = *game.companionsConfig();
    const CompanionItemData& data = *config.FindItem(record->ItemId);
    GameEntity& item = game.CreateEntity();
    item.isCompanionItem(true);
    item.AddCompanionItemId(data.ID);
    AddGachaComponents(item, record, *data.Look, config.CompanionUpgradeConfig, data.GachaType);
    AddItemStats(game, item, data);
    // Switches on the passive stat at once, worn or not. Previews from GetItemOrPreview do not
    // pass through here.
    item.isApply(true);
    // Taken from the record, so an item that was not looked at is still marked as new after a
    // reload.
    item.isFirstUnlocked(record->IsUnseen);
    return item;
}

GameEntity* GetItemEntity(GameContext& game, std::string_view id)
{
    for (GameEntity& item : LiveItems(game))
        if (item.companionItemId() == id) return &item;
    return nullptr;
}

GameEntity& GetItemOrPreview(GameContext& game, std::string_view id)
{
    const CompanionsConfig& config = *game.companionsConfig();
    const CompanionItemData& data = config.GetCompanionItemData(id);
    // Searches with the configuration's spelling of the id, since GetItemEntity compares exactly.
    if (GameEntity* owned = GetItemEntity(game, data.ID)) return *owned;
    // Every call for an item without an entity makes another preview; ItemSummon therefore keeps
    // the first one.
    GameEntity& item = CreatePreview(game, *data.Look, config.CompanionUpgradeConfig, data.GachaType);
    AddItemStats(game, item, data);
    return item;
}

std::vector<GameEntity*> ItemsOfKind(GameContext& game, GachaType kind)
{
    std::vector<GameEntity*> items = LiveItems(game).entities();
    std::erase_if(items, [kind](const GameEntity* item) { return item->gachaType() != kind; });
    return items;
}

namespace {

struct CompanionItemsDestroyOnGameModeChangeSystem final : GameReaction {
    explicit CompanionItemsDestroyOnGameModeChangeSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::GameMode()))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& item : LiveItems(game)) {
            // Takes the item out of LiveItems immediately, so lookups and the load that follows do
            // not meet the old entities.
            item.RemoveCompanionItemId();
            DestroyWithChildren(item);
        }
    }
};

/// The record of an item that the game no longer knows is kept: a later version may know it again.
struct CompanionItemsSavegameLoadSystem final : GameReaction {
    explicit CompanionItemsSavegameLoadSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    // In a story event no entities are made, so GetItemEntity finds nothing and summons write to
    // the records directly.
    bool Accepts(const GameEntity& mode) const override { return !IsGameMode(mode, GameMode::EventStory); }
    void Execute(GameEntities) override
    {
        for (const auto& record : game.gameSavegame()->CompanionSavegame.CompanionItemSavegames) {
            if (game.companionsConfig()->FindItem(record->ItemId))
                CreateItem(game, record);
            else
                host::log().Error("There is no companion item " + record->ItemId);
        }
    }
};

struct CompanionCollectionUiCleanupSystem final : ScreenCleanupSystem {
    explicit CompanionCollectionUiCleanupSystem(Contexts& all)
        : ScreenCleanupSystem(all, UiMatcher::CompanionCollectionUi(), {Screens::CompanionItems, Screens::Hero})
    {}
    void Execute(UiEntities screens) override
    {
        ScreenCleanupSystem::Execute(screens);
        // Without a selection the sorting and the equipped view stand still until a slot is opened
        // again.
        if (GameEntity* slot = game.currentSelectedCompanionItemSlotEntity())
            slot->isCurrentSelectedCompanionItemSlot(false);
    }
};

/// A boss's treasure: so many draws with the odds of its `Level`.
struct CompanionItemSummonRewardSystem final : GameReaction {
    explicit CompanionItemSummonRewardSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& reward) const override
    {
        return IsGachaType(reward, GachaType::AnyItem) && reward.hasRewardAmount() && reward.hasLevel();
    }
    void Execute(GameEntities rewards) override
    {
        // Each reward is a summon of its own, so items from an earlier one already count as owned
        // for the next. A fractional amount is cut off: 2.9 gives two draws.
        for (const GameEntity* reward : rewards)
            Reveal(*reward, SummonItems(game, int32_t(reward->rewardAmount()), reward->level()), GachaType::AnyItem);
    }
};

struct CompanionItemFactorSystem final : GameReaction {
    explicit CompanionItemFactorSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& item) const override { return item.isCompanionItem(); }
    void Execute(GameEntities items) override
    {
        for (GameEntity* item : items) UpdatePassiveFactor(game, *item);
    }
};

struct CompanionItemEquipSystem final : GameReaction {
    explicit CompanionItemEquipSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Equipped())) {}
    bool Accepts(const GameEntity& item) const override { return item.isCompanionItem() && item.hasChildRefs(); }
    void Execute(GameEntities items) override
    {
        for (const GameEntity* item : items)
            for (const GameEntityRef& stat : item->childRefs()) stat->isApply(item->isEquipped());
    }
};

/// The open list: what is in its slot, what is worn elsewhere, then the rarest and the newest.
struct CompanionItemSortSystem final : GameReaction {
    explicit CompanionItemSortSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::CompanionItem()), AddedOrRemoved(GameMatcher::Equipped()),
                       Gained(GameMatcher::CurrentSelectedCompanionItemSlot()))
    {}
    void Execute(GameEntities) override
    {
        const GameEntity* slot = game.currentSelectedCompanionItemSlotEntity();
        if (!slot) return;
        std::vector<GameEntity*> items = ItemsOfKind(game, slot->gachaType());
        // Compared from left to right, with true before false and larger before smaller. A Common
        // item in this slot thus precedes a rarer one worn in the other sword slot, which precedes
        // everything that is not worn. The id settles ties, so the order is definite.
        std::ranges::sort(items, std::greater(), [slot](const GameEntity* item) {
            return std::tuple(item == ItemIn(*slot), item->isEquipped(), item->rarity(), item->id());
        });
        for (int32_t index = 0; GameEntity * item : items) item->ReplaceIndex(index++);
    }
};

struct CompanionItemVisibleSystem final : UiReaction {
    explicit CompanionItemVisibleSystem(Contexts& all)
        : UiReaction(all, AddedOrRemoved(UiMatcher::Open()), Gained(UiMatcher::Destroyed()))
    {}
    bool Accepts(const UiEntity& view) const override { return IsView(view, "CompanionItemDetailsUiView"); }
    void Execute(UiEntities details) override
    {
        // A view that is destroyed while still open counts as closed; otherwise its item would
        // stay visible and get no badge.
        for (const UiEntity* view : details)
            if (GameEntity* item = view->gameEntityRef().get()) item->isVisible(view->isOpen() && !view->isDestroyed());
    }
};

/// A new item has its badge until it was looked at; one that can be upgraded, while its screen is closed.
struct CompanionItemNotificationsSystem final : GameReaction {
    explicit CompanionItemNotificationsSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::FirstUnlocked()),
                       AddedOrRemoved(GameMatcher::UpgradePossible()), AddedOrRemoved(GameMatcher::Visible()))
    {}
    bool Accepts(const GameEntity& item) const override { return item.isCompanionItem(); }
    void Execute(GameEntities items) override
    {
        for (GameEntity* item : items) {
            // Being looked at clears the mark in the entity and in the record before the badge is
            // worked out. Example: a new item that can be upgraded has a badge, loses it while its
            // details are open, and gets it back afterwards for the upgrade alone.
            if (item->isVisible()) {
                item->isFirstUnlocked(false);
                // The cast relies on companion items being created with a CompanionItemSavegame,
                // as CreateItem does.
                static_cast<CompanionItemSavegame&>(*item->gachaSavegame()).IsUnseen = false;
            }
            item->isNotification(!item->isVisible() && (item->isFirstUnlocked() || item->isUpgradePossible()));
        }
    }
};

bool HasBadge(const GameEntity* entity) { return entity && entity->isNotification(); }

struct CompanionSlotNotificationSystem final : GameReaction {
    explicit CompanionSlotNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Notification()))
    {}
    bool Accepts(const GameEntity& item) const override { return item.isCompanionItem(); }
    void Execute(GameEntities) override
    {
        // The slots are all worked out again after any item's change. Both sword slots show a
        // badge for the same sword.
        for (GameEntity& slot : game.GetGroup(GameMatcher::CompanionItemSlot()))
            slot.isNotification(std::ranges::any_of(ItemsOfKind(game, slot.gachaType()), HasBadge));
    }
};

struct CompanionFeatureNotificationSystem final : GameReaction {
    explicit CompanionFeatureNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Notification()), Gained(GameMatcher::GameMode()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // A new game mode replaces the items, so the feature's badge is recomputed even if no item
        // reports a change.
        return entity.isCompanionItem() || IsFeature(entity, Features::Missions) || entity.hasGameMode();
    }
    void Execute(GameEntities) override
    {
        game.GetEntityWithFeature(Features::Companions)
            ->isAffordable(std::ranges::any_of(LiveItems(game).entities(), HasBadge) ||
                           HasBadge(game.GetEntityWithFeature(Features::Missions)));
    }
};

} // namespace

CompanionCollectionFeature::CompanionCollectionFeature(Contexts& contexts)
{
    // Destroying must come before loading, as both react to the game mode and LiveItems would
    // include the freshly made items.
    Add<CompanionItemsDestroyOnGameModeChangeSystem>(contexts);
    Add<CompanionItemsSavegameLoadSystem>(contexts);
    AddNamed<ScreenCleanupSystem>("CompanionUiCleanupSystem", contexts, UiMatcher::CompanionFeatureUi(),
                                  ScreenIds{Screens::Hero});
    Add<CompanionCollectionUiCleanupSystem>(contexts);
    Add<CompanionItemSummonRewardSystem>(contexts);
    Add<CompanionItemFactorSystem>(contexts);
    Add<CompanionItemEquipSystem>(contexts);
    Add<CompanionItemSortSystem>(contexts);
    Add<CompanionItemVisibleSystem>(contexts);
    // The item badges are set first, because the two systems after this one are computed from
    // them.
    Add<CompanionItemNotificationsSystem>(contexts);
    Add<CompanionSlotNotificationSystem>(contexts);
    Add<CompanionFeatureNotificationSystem>(contexts);
    AddNamed<ScreenVisibleSystem>("CompanionFeatureVisibleSystem", contexts, Screens::Hero, Features::Companions);
}
