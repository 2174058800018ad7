// Stat toasts: short notes near the top of the screen when the player's units have grown stronger.
#pragma once

#include "ecs/system.h"

class Contexts;
class UiContext;

/// All toasts go, and what changes in the next half second shows none.
void ClearToasts(UiContext& ui);
/// Until they may play, they wait.
void LetToastsPlay(UiContext& ui, bool play);
/// Unless a result or a story's panel is open: they would cover its badge or its title.
void LetToastsPlayAgain(UiContext& ui);

class StatToastsFeature final : public ecs::Feature {
public:
    explicit StatToastsFeature(Contexts& contexts);
};
