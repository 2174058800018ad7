// Short cuts: how the monkey gets to what would take a player weeks, or bad luck.
#pragma once

#include "host/random.h"

#include <string>
#include <vector>

enum class Place { Home, Event, Battle };

/// Set-up commands, one after the other. Besides them the pilot's "run", "tap", "restart" and "allow", and:
///
///     home        finds its way there
///     fight SIDE  a short battle, in which this side falls
///     spoil       ruins the savegames on the disk
///     move        to another device, with the same cloud
using ShortCut = std::vector<std::string>;

ShortCut drawShortCut(Place place, host::Random& whims);
/// What a late game begins with.
ShortCut lateGame(host::Random& whims);
