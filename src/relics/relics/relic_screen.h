// Relic screen: the workshop, and a tab for each unit with its slot and its relics. The value of a unit's
// `RelicTabType` is the unit's index and the slot's id.
#pragma once

#include "ecs/contexts.h"

/// Opens the screen, too, if it is closed.
void OpenRelicTab(UiContext& ui, RelicTabType type);
/// The slot into which the next relic is equipped: that of the unit's tab, or none for the workshop.
void SelectRelicSlot(GameContext& game, RelicTabType type);
