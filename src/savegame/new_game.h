// New game: the savegame of a new player.
#pragma once

#include <memory>

struct Savegame;
struct VanguardFundSavegame;

std::shared_ptr<Savegame> CreateSavegame();

/// Players from before the fund get it when they first see it.
VanguardFundSavegame CreateVanguardFundSavegame();
