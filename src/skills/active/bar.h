// Skill bar: a bubble for each open slot, above the food.
#pragma once

#include "ecs/bases.h"
#include "ecs/contexts.h"

/// Takes the equipped skills into the battle that begins.
struct CreateActiveSkillsInBattleSystem final : GameReaction {
    explicit CreateActiveSkillsInBattleSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity&) const override;
    void Execute(GameEntities starts) override;
};
