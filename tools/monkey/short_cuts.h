// Short cuts: they bring the monkey to situations that would take a player weeks, or bad luck.
#pragma once

#include "host/random.h"

#include <string>
#include <vector>

enum class Place { Home, Event, Battle };

/// Set-up commands, one after the other. Besides them the pilot's "run", "tap", "restart" and "allow", and:
///
///     home        taps until the home screen shows
///     fight       a whole battle, with all units that it can buy
///     fight SIDE  a short battle that this side loses
///     spoil       damages the savegames on the disk
///     move        to another device, with the same cloud
using ShortCut = std::vector<std::string>;

ShortCut DrawShortCut(Place place, host::Random& whims);
/// The commands for the start of a late game. The number chooses one of a few kinds.
ShortCut LateGame(uint64_t number, host::Random& whims);
