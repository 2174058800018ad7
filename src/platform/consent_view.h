// Consent view: where the player says what may happen to his data.
#pragma once

#include "host/outside/consent.h"

/// Draws a layer of the consent platform over everything else.
void ShowConsentLayer(host::ConsentPlatform::Layer layer);
