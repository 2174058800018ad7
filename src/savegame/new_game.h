// New game: what a player begins with.
#pragma once

#include <memory>

struct Savegame;
struct VanguardFundSavegame;

std::shared_ptr<Savegame> CreateSavegame();

/// Players from before the fund get it when they first meet it.
VanguardFundSavegame CreateVanguardFundSavegame();
