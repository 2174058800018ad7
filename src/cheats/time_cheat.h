// Time cheat: moves the game's calendar ahead of the clocks of device and servers, and keeps that over a restart.
#pragma once

#include "host/data/date_time.h"

class GameContext;

host::TimeSpan timeCheatOffset();
/// At the start: as it was left.
void ApplyTimeCheat();
/// Has the server time fetched, by which timers and days are set right.
void SetTimeCheat(GameContext& game, host::TimeSpan offset);
