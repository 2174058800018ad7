// Stand-in ad: the card that the local ad service shows in a video's place.
#pragma once

#include "host/outside/ads.h"

/// Over everything else. The game stands still meanwhile, as it does under a real ad. False when the player skips it.
host::Task<bool> ShowStandInAd(host::Ads::Kind kind, float seconds);
