// Changes: which of two copies of a savegame goes on from the other.
#pragma once

#include "savegame/records/savegame.h"

/// Where `LastChanges` has what is done with this savegame on this device.
std::string changesKey(const Savegame& savegame);

/// The player has just gained or spent something.
void NoteChange(Savegame& savegame);

/// Whether one savegame has all changes of the other.
bool hasChanges(const ChangeDates& changes, const ChangeDates& others);

/// Others that are in this savegame now, or that the player gave up for it.
void AddChanges(ChangeDates& changes, const ChangeDates& others);
