// Mending: a savegame with the right checksum may still hold what no game wrote. Here it loses values that are wrong
// under any configuration; values that only a feature can check, such as the level of a card, are clamped by that
// feature.
#pragma once

struct Savegame;

/// Afterwards amounts are finite, amounts and counts aren't negative, a count can be added to another, enumerations
/// have known values, nothing is collected twice, and a running event has the record of its kind.
void MendSavegame(Savegame& savegame);
