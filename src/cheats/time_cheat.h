// Time cheat: moves the game's calendar ahead of the clocks of device and servers, and keeps that over a restart.
#pragma once

#include "host/data/date_time.h"

class GameContext;

host::TimeSpan timeCheatOffset();
/// To be called at the start: sets the offset that was saved.
void ApplyTimeCheat();
/// Fetches the server time, too, which corrects timers and days.
void SetTimeCheat(GameContext& game, host::TimeSpan offset);
