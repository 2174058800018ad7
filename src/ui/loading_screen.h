// Loading screen: what a player sees until the game is there.
#pragma once

class Contexts;

/// Covers the interface and takes every touch until the app has started, then fades away.
void ShowLoadingScreen(Contexts& contexts);
