// Stat toasts: short notes near the top of the screen when the player's units have grown stronger.
#pragma once

#include "ecs/system.h"

class Contexts;
class UiContext;

/// Removes all toasts, and hides those of the next half second.
void ClearToasts(UiContext& ui);
/// While they may not play, they wait.
void LetToastsPlay(UiContext& ui, bool play);
/// Lets them play, unless a result or a story's panel is open: they would cover its badge or its title.
void LetToastsPlayAgain(UiContext& ui);

class StatToastsFeature final : public ecs::Feature {
public:
    explicit StatToastsFeature(Contexts& contexts);
};
