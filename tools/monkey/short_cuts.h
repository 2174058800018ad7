// Short cuts: how the monkey gets to what would take a player weeks, or bad luck.
#pragma once

#include "host/random.h"

#include <string>
#include <vector>

enum class Place { Home, Event, Battle };

/// Set-up commands, one after the other. Besides them: "run SECONDS", "restart HOURS", "allow TEXT…" as the pilot has
/// them, "fight SIDE" for a battle in which that side falls, "spoil", which ruins the savegames on the disk, and "move"
/// to another device.
using ShortCut = std::vector<std::string>;

ShortCut drawShortCut(Place place, host::Random& whims);
/// What a late game begins with.
ShortCut lateGame(host::Random& whims);
