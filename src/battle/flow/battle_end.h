// How a fight ends, and what the player has won by it; BattleFeature places these systems among all others.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// A main battle ends with a stronghold.
class MainBattleEndSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MainBattleEndSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const> bases) override;
    GameContext& game_;
};

/// Of any battle: the losers fall, the winners stand still, and after a moment the session goes on to the reward.
class BattleEndSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleEndSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity&) const override { return game_.isBattleSession(); }
    void Execute(std::span<GameEntity* const>) override;
    void StopUnits();
    float endDelay() const;
    void TrackEnd(GameEntity& session);

    Contexts& contexts_;
    GameContext& game_;
    ecs::Group<GameEntity>& units_;
    ecs::Group<GameEntity>& rewards_;
};

class BattleEndSfxSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleEndSfxSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const>) override;
    const GameContext& game_;
};

/// Whoever wins goes on to the next battle of the age.
class CurrentBattleWinSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit CurrentBattleWinSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const>) override;
    GameContext& game_;
};

class BattleCountSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleCountSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const>) override;
    GameContext& game_;
};

/// When nobody is left to fight, a lonely stronghold doesn't hold out long: the player's units strike harder with every
/// last enemy that falls.
class MainBattleAndEventAllEnemiesDefeated final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MainBattleAndEventAllEnemiesDefeated(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const>) override;
    GameContext& game_;
    ecs::Group<GameEntity>& livingEnemies_;
    ecs::Group<GameEntity>& playerUnits_;
};

/// And those who come now strike hardest.
class MainBattleAndEventBoostOnAllEnemiesDefeatedSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MainBattleAndEventBoostOnAllEnemiesDefeatedSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const> units) override;
    const GameContext& game_;
};
