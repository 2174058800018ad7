// Consent view: where the player decides about the use of personal data.
#pragma once

#include "host/outside/consent.h"

/// Draws a layer of the consent platform over everything else.
void ShowConsentLayer(host::ConsentPlatform::Layer layer);
