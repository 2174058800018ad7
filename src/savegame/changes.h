// Changes: they tell which of two copies of a savegame is the later one.
#pragma once

#include "savegame/records/savegame.h"

/// The key in `LastChanges` for changes that this device makes to this savegame.
std::string ChangesKey(const Savegame& savegame);

/// To be called when the player has gained or spent something, or chosen what to wear.
void NoteChange(Savegame& savegame);

/// Whether the first savegame has all changes of the second.
bool IncludesChanges(const ChangeDates& changes, const ChangeDates& others);

/// Adds changes that are now in this savegame, or that the player gave up for it.
void AddChanges(ChangeDates& changes, const ChangeDates& others);
