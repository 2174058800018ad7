// What the battles of the dungeons have in common: a stronghold without a counterpart, units for fixed prices, waves
// from the right, and an end when all enemies are gone. The battle's own features place these systems.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Of the age that the player leads there; any hit may be its last.
void CreateDungeonBase(GameContext& game, DungeonType type);

class DungeonPlayerUnitSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    DungeonPlayerUnitSpawnSystem(Contexts& contexts, DungeonType type);

private:
    bool Filter(const GameEntity& proxy) const override;
    void Execute(std::span<GameEntity* const> proxies) override;
    Contexts& contexts_;
    const DungeonType type_;
};

class DungeonWaveSetupSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    DungeonWaveSetupSystem(Contexts& contexts, DungeonType type);

private:
    bool Filter(const GameEntity&) const override;
    void Execute(std::span<GameEntity* const>) override;
    GameContext& game_;
    const DungeonType type_;
};

class DungeonWaveSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    DungeonWaveSpawnSystem(Contexts& contexts, DungeonType type);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const> entities) override;
    void SpawnZombie(int32_t unitIdx, host::Vec2 place);
    void SpawnStoryEnemy(int32_t unitIdx, host::Vec2 place);
    /// How strong enemies are; it grows from bracket to bracket.
    double strength() const;

    Contexts& contexts_;
    const DungeonType type_;
};

/// The player wins when nobody is left to come or to fight, and loses with his stronghold.
class DungeonBattleEndSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    DungeonBattleEndSystem(Contexts& contexts, DungeonType type);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const>) override;
    GameContext& game_;
    const DungeonType type_;
    ecs::Group<GameEntity>& livingEnemies_;
};

/// Shows how many enemies are left to come.
class DungeonCountUiCreateSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    DungeonCountUiCreateSystem(Contexts& contexts, DungeonType type);

private:
    bool Filter(const GameEntity&) const override;
    void Execute(std::span<GameEntity* const>) override;
    Contexts& contexts_;
    const DungeonType type_;
};
