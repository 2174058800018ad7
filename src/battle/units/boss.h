// A boss is one huge unit that goes through a sequence of attacks.
#pragma once

#include "ecs/bases.h"

struct AttackContainer;

/// Seconds from the beginning of this attack to that of the next one.
float GetAttackDuration(const AttackContainer& attack);

/// Chooses the next attack as soon as the last one is over.
struct BossAttackSystem final : GameReaction {
    explicit BossAttackSystem(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities bosses) override;
};

/// The chosen attack lands: a blow at all units around the boss, a lasting area, or minions.
void ExecuteBossAttack(GameEntity& boss);
