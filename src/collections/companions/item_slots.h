// Companion item slots: six places for what the companion wears, four of which open with later timelines. Like the
// items, they are made again whenever the game mode changes, and there are none in a story event.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Also in a story event.
bool IsItemKindUnlocked(GameContext& game, GachaType kind);
/// Selects the slot and lists the items of its kind.
void OpenCompanionItemCollectionUi(UiContext& ui, GameEntity& slot);

class CompanionSlotFeature final : public ecs::Feature {
public:
    explicit CompanionSlotFeature(Contexts& contexts);
};
