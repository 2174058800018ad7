// Short notes near the top of the screen when the player's units have grown stronger.
#pragma once

#include "ecs/system.h"

class Contexts;
class UiContext;

/// All toasts go, and what changes in the next half second shows none. While the bar's entity (the unique view
/// "StatToastBarUiView") isn't flagged `Play`, toasts wait.
void ClearToasts(UiContext& ui);

class StatToastsFeature final : public ecs::Feature {
public:
    explicit StatToastsFeature(Contexts& contexts);
};
