// Watchdog: when the game hangs for seconds, a message tells the player, and the crash reporter gets a report.
#pragma once

void StartWatchdog();
/// Blocks the main thread long enough to trigger it. For the developer options.
void ForceANR();
