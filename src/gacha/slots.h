// Slots: where skills, relics, companions and their items take effect. A slot is an entity with `GachaSlot`, `SlotId`
// and `GachaType`; it holds its item in `ItemInSlot`, and the item is `Equipped` and has the same `SlotId`.
#pragma once

#include "ecs/contexts.h"

GameEntity& CreateGachaSlot(GameContext& game, GachaType type, int32_t slotId);
/// Locked ones too; nullptr when there is none.
GameEntity* TryGetSlot(GameContext& game, GachaType type, int32_t slotId);
/// nullptr when it is empty.
GameEntity* ItemIn(const GameEntity& slot);

/// Puts a loaded item back into the slot in which it was saved.
void HandleEquip(GameEntity& item, int32_t slotId);
void HandleUnEquip(GameEntity& item);
/// Takes the item out, or puts it into the first free slot, or in the place of the first item. While the player works
/// on one slot of companion items (`CurrentSelectedCompanionItemSlot`), only that one counts. Relics have only the slot
/// of their unit.
void ToggleEquip(GameEntity& item);

/// In the order of the open slots.
std::vector<GameEntity*> GetEquippedSkillProxies(GameContext& game);
