// A boss is one huge unit that goes through a sequence of attacks.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct AttackContainer;

/// Seconds from its beginning to that of the next one.
float GetAttackDuration(const AttackContainer& attack);

/// Chooses the next attack as soon as the last one is over.
class BossAttackSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BossAttackSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const> bosses) override;
};
