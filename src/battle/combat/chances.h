// What luck adds to a fight: critical strikes, blocked blows, more gold and food for a kill. All chances are stats.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Some blows and shots hurt far more.
class CriticalStrikeSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit CriticalStrikeSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& impact) const override;
    void Execute(std::span<GameEntity* const> impacts) override;
    void Roll(GameEntity& impact);
    GameContext& game_;
};

/// The player's units may heal themselves with every blow.
class LifeStealSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit LifeStealSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& impact) const override;
    void Execute(std::span<GameEntity* const> impacts) override;
    double factorOf(const GameEntity& attacker) const;
    void LifeSteal(GameEntity& attacker, double factor);
    GameContext& game_;
};

/// A unit may block all that would hit it in a frame.
class BlockFeature final : public ecs::Feature {
public:
    explicit BlockFeature(Contexts& contexts);
};

class MultiGoldOnUnitDeathSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MultiGoldOnUnitDeathSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& unit) const override;
    void Execute(std::span<GameEntity* const> units) override;
    GameContext& game_;
};

class FoodOnDeathSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodOnDeathSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& unit) const override;
    void Execute(std::span<GameEntity* const> units) override;
    GameContext& game_;
};
