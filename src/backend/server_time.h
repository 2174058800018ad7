// The servers' clock, by which the game corrects that of the device.
#pragma once

class GameContext;

/// Whether rules that depend on the calendar may act now.
bool IsServerTimeInSyncAndReliable(const GameContext& game);
