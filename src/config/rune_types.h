// Rune types: a stat rune raises a stat level by level, an infinite one does so by a formula instead of a table, and a
// feature rune changes a rule of the game.
#pragma once

#include "ecs/enums.h"

#include <optional>

bool IsInfinite(RuneType type);
/// The finite rune whose stat an infinite one raises; any other is its own base.
RuneType GetBaseRuneType(RuneType type);
/// Nothing for a feature rune.
std::optional<StatType> TryGetRuneStatType(RuneType type);
