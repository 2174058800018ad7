/*
 * Keeps the entities and views of the places where companion items are worn, driven by the table
 * kItemSlots. A change of game mode marks the old slots destroyed and, except for a story event,
 * makes a new set and works out their locks. The hero's screen shows a view for each slot that
 * exists, and opening a slot marks it as selected and lists the matching items. That selection is
 * shared state: the equipped view here and the sorting of the items both follow it.
 */
#include "collections/companions/item_slots.h"

#include "app/game_mode.h"
#include "collections/companions/items.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

struct ItemSlot {
    GachaType kind;
    int32_t id;
    int32_t timeline; ///< 0: open from the start
    const char* column;
};

// Kind and id together identify a slot, since Sword occurs twice. For a repeated kind the row that
// opens first has to come first, because IsItemKindUnlocked stops at the first match: Sword gives
// timeline 0, not SwordSlot2.
constexpr ItemSlot kItemSlots[]{
    {GachaType::Head, 0, TimeLineCountUnlocks::HeadSlot, "RightItemsParent"},
    {GachaType::Body, 0, 0, "RightItemsParent"},
    {GachaType::Sword, 0, 0, "RightItemsParent"},
    {GachaType::Necklace, 0, TimeLineCountUnlocks::NecklaceSlot, "LeftItemsParent"},
    {GachaType::Ring, 0, TimeLineCountUnlocks::RingSlot, "LeftItemsParent"},
    {GachaType::Sword, 1, TimeLineCountUnlocks::SwordSlot2, "LeftItemsParent"},
};

void UpdateEquippedItemView(UiEntity& list, const GameEntity& slot)
{
    ShowEquipped(list, ItemIn(slot), "CompanionItemEquippedUiView", "CompanionItemEquippedEmptyUiView");
}

} // namespace

bool IsItemKindUnlocked(GameContext& game, GachaType kind)
{
    if (const GameEntity* slot = TryGetSlot(game, kind, 0)) return !slot->isLocked();
    // Without a slot entity the table is compared with the saved timeline: a row with 0 passes at
    // timeline 0 already. The kind must have a row, as the search result is used directly.
    return std::ranges::find(kItemSlots, kind, &ItemSlot::kind)->timeline <=
           game.gameSavegame()->AgesSavegame.CurrentAge.TimelineId;
}

void OpenCompanionItemCollectionUi(UiContext& ui, GameEntity& slot)
{
    if (GetUniqueView(ui, Screens::CompanionItems)) return;
    // Sword has two slots, so the kind alone would not tell which one the player opened.
    slot.isCurrentSelectedCompanionItemSlot(true);
    UiEntity& list =
        OpenUniqueView(ui, Screens::CompanionItems, [&](UiEntity& view) { view.AddGachaType(slot.gachaType()); });
    list.isCompanionFeatureUi(true);
    for (GameEntity* item : ItemsOfKind(ui.contexts().game, slot.gachaType())) {
        UiEntity& entry = AddEntry(list, "Parent", "CompanionItemGridEntryView", *item);
        entry.isCompanionFeatureUi(true);
        entry.isCompanionCollectionUi(true);
        AttachSubUi(list, entry);
    }
    UpdateEquippedItemView(list, slot);
}

namespace {

/// The old slots last until the end of the frame, but lose the components by which they are found.
struct CompanionItemSlotDestroyOnGameModeChangeSystem final : GameReaction {
    explicit CompanionItemSlotDestroyOnGameModeChangeSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::GameMode()))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& slot : game.GetGroup(GameMatcher::CompanionItemSlot())) {
            slot.isDestroyed(true);
            slot.isGachaSlot(false);
        }
    }
};

struct CreateCompanionItemSlotsSystem final : GameReaction {
    explicit CreateCompanionItemSlotsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    bool Accepts(const GameEntity& mode) const override { return !IsGameMode(mode, GameMode::EventStory); }
    void Execute(GameEntities) override
    {
        for (const ItemSlot& row : kItemSlots) {
            GameEntity& slot = CreateGachaSlot(game, row.kind, row.id);
            slot.isCompanionItemSlot(true);
            if (row.timeline > 0) slot.AddTimeLineUnlock(row.timeline);
            // Comes after the unlock was added, because the decision is made from the slot itself.
            slot.isLocked(!Unlocks::ShouldBeUnlocked(slot));
        }
    }
};

void CreateItemSlotViews(UiEntity& screen)
{
    for (const ItemSlot& row : kItemSlots)
        if (GameEntity* slot = TryGetSlot(GameOf(screen), row.kind, row.id))
            AddEntry(screen, row.column, "CompanionItemSlotUiView", *slot).isCompanionFeatureUi(true);
}

struct CompanionItemEquippedSlotUpdateSystem final : GameReaction {
    explicit CompanionItemEquippedSlotUpdateSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Equipped()))
    {}
    bool Accepts(const GameEntity& item) const override { return item.isCompanionItem(); }
    void Execute(GameEntities) override
    {
        UiEntity* list = FindOpenView(ui, Screens::CompanionItems);
        // Equipping can happen with the list closed or no slot selected; then there is nothing to
        // refresh.
        const GameEntity* slot = game.currentSelectedCompanionItemSlotEntity();
        if (list && slot) UpdateEquippedItemView(*list, *slot);
    }
};

} // namespace

CompanionSlotFeature::CompanionSlotFeature(Contexts& contexts)
{
    // Destroying has to be registered before creating: both react to the game mode, and the other
    // way round the new slots would be marked destroyed too.
    Add<CompanionItemSlotDestroyOnGameModeChangeSystem>(contexts);
    Add<CreateCompanionItemSlotsSystem>(contexts);
    AddNamed<ScreenOpenSystem>("CompanionItemSlotCollectionUiCreateSystem", contexts, Screens::Hero,
                               CreateItemSlotViews);
    Add<CompanionItemEquippedSlotUpdateSystem>(contexts);
}
