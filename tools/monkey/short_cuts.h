// Short cuts: how the monkey gets to what would take a player weeks, or bad luck.
#pragma once

#include "host/random.h"

#include <string>
#include <vector>

enum class Place { Home, Event, Battle };

/// Set-up commands, one after the other. Besides them the pilot's "run", "tap", "restart" and "allow", and:
///
///     home        finds its way there
///     fight       a whole battle, for which it buys whom it can
///     fight SIDE  a short one, in which this side falls
///     spoil       ruins the savegames on the disk
///     move        to another device, with the same cloud
using ShortCut = std::vector<std::string>;

ShortCut drawShortCut(Place place, host::Random& whims);
/// What a late game begins with. The number picks one of a few kinds.
ShortCut lateGame(uint64_t number, host::Random& whims);
