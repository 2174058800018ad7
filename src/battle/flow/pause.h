// Battle pause: the way out of a battle that is going badly. Nothing pauses: the fight continues above the panel.
#pragma once

#include "ecs/bases.h"

struct PauseButtonUiCreateSystem final : GameReaction {
    explicit PauseButtonUiCreateSystem(Contexts& all);
    bool Accepts(const GameEntity& start) const override;
    void Execute(GameEntities) override;
};
