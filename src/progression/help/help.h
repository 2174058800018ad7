// Help: for players who lose again and again in the same place, and a warning when the device runs out of memory.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameContext;

/// Whether the player has lost again and should go back to an earlier battle.
bool ShouldHintAtBattleSelection(GameContext& game);
void HideBattleSelectionHint(GameContext& game);

class HelpUiFeature final : public ecs::Feature {
public:
    explicit HelpUiFeature(Contexts& contexts);
};
