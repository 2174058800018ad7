/*
 * Puts items into slots and takes them out, and keeps both sides of that bond in step: the slot
 * refers to the item, and the item carries the slot's id and counts as equipped. ToggleEquip
 * chooses a slot itself, while HandleEquip is told which one and refuses if it is missing or
 * taken. Slots are found by searching the game's entities by type and id.
 */
#include "gacha/slots.h"

#include "gacha/gacha.h"
#include "host/log.h"
#include "savegame/changes.h"

namespace {

std::vector<GameEntity*> SlotsOf(GameContext& game, GachaType type)
{
    std::vector<GameEntity*> slots;
    for (GameEntity& slot : game.GetGroup(ecs::AllOf(GameMatcher::GachaSlot(), GameMatcher::SlotId())))
        if (IsGachaType(slot, type)) slots.push_back(&slot);
    // Sorting by id is what makes "first" mean the lowest id in TargetSlot and fixes the order of
    // the equipped skills.
    std::ranges::sort(slots, {}, [](const GameEntity* slot) { return slot->slotId(); });
    return slots;
}

GameEntity* TargetSlot(const GameEntity& item)
{
    GameContext& game = GameOf(item);
    std::vector<GameEntity*> slots = SlotsOf(game, item.gachaType());
    GameEntity* selected = game.currentSelectedCompanionItemSlotEntity();
    if (selected && IsGachaType(*selected, item.gachaType())) slots = {selected};
    if (item.isRelic()) slots = {TryGetSlot(game, GachaType::Relics, item.unitIdx())};
    std::erase_if(slots, [](const GameEntity* slot) { return slot->isLocked(); });
    // An empty slot wins over a lower one that is taken. With 1 and 2 taken and 3 locked the
    // answer is slot 1, whose item has to leave; with all locked it is nullptr.
    for (GameEntity* slot : slots)
        if (!ItemIn(*slot)) return slot;
    return slots.empty() ? nullptr : slots.front();
}

void PutInto(GameEntity& slot, GameEntity& item)
{
    slot.ReplaceItemInSlot(item);
    item.ReplaceSlotId(slot.slotId());
    item.isEquipped(true);
}

} // namespace

GameEntity& CreateGachaSlot(GameContext& game, GachaType type, int32_t slotId)
{
    GameEntity& slot = game.CreateEntity();
    slot.isGachaSlot(true);
    slot.AddGachaType(type);
    slot.AddSlotId(slotId);
    return slot;
}

GameEntity* TryGetSlot(GameContext& game, GachaType type, int32_t slotId)
{
    for (GameEntity* slot : SlotsOf(game, type))
        if (slot->slotId() == slotId) return slot;
    return nullptr;
}

GameEntity* ItemIn(const GameEntity& slot) { return slot.itemInSlotOr(nullptr).get(); }

void HandleEquip(GameEntity& item, int32_t slotId)
{
    GameEntity* slot = TryGetSlot(GameOf(item), item.gachaType(), slotId);
    if (!slot || ItemIn(*slot)) return host::log().Error("Slot not found or not empty");
    PutInto(*slot, item);
}

void HandleUnEquip(GameEntity& item)
{
    // The slot is found through the item's own id, so this must come before that id is removed.
    if (GameEntity* slot = TryGetSlot(GameOf(item), item.gachaType(), item.slotId())) slot->TryRemoveItemInSlot();
    item.isEquipped(false);
    item.RemoveSlotId();
}

void ToggleEquip(GameEntity& item)
{
    NoteChange(*GameOf(item).contexts().app.savegame()); // otherwise another device would undo it
    if (item.isEquipped()) return HandleUnEquip(item);
    GameEntity* slot = TargetSlot(item);
    if (!slot) return;
    // The old item must be released before the slot is overwritten, or it would stay equipped with
    // the id of a slot that no longer holds it.
    if (GameEntity* displaced = ItemIn(*slot)) HandleUnEquip(*displaced);
    PutInto(*slot, item);
}

std::vector<GameEntity*> GetEquippedSkillProxies(GameContext& game)
{
    std::vector<GameEntity*> skills;
    // An item in a locked slot stays there but is left out of the result.
    for (const GameEntity* slot : SlotsOf(game, GachaType::Skills))
        if (GameEntity* skill = ItemIn(*slot); skill && !slot->isLocked()) skills.push_back(skill);
    return skills;
}
