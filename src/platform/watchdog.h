// Watchdog: when the game hangs for seconds, the player is told so and the crash reporter hears of it.
#pragma once

void StartWatchdog();
/// Freezes the main thread for long enough to wake it. For the developer options.
void ForceANR();
