// Mending: a savegame with the right checksum may still hold what no game wrote. Here it loses what makes sense under
// no configuration; what only a feature can judge, such as the last level of a card, that feature clamps itself.
#pragma once

struct Savegame;

/// Afterwards amounts are finite, amounts and counts aren't negative, a count can be added to another, enumerations
/// have known values, nothing is collected twice, and a running event has the record of its kind.
void MendSavegame(Savegame& savegame);
