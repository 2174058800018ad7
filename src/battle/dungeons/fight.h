// Dungeon fights have in common a stronghold without a counterpart, units for fixed prices, waves from the right, and
// an end when all enemies have fallen. The battle's own features place these systems.
#pragma once

#include "ecs/bases.h"

/// Of the age that the player leads there; any hit may be its last.
void CreateDungeonBase(GameContext& game, DungeonType type);

struct DungeonPlayerUnitSpawnSystem final : GameReaction {
    DungeonPlayerUnitSpawnSystem(Contexts& all, DungeonType type);
    bool Accepts(const GameEntity& proxy) const override;
    void Execute(GameEntities proxies) override;
    const DungeonType type_;
};

struct DungeonWaveSetupSystem final : GameReaction {
    DungeonWaveSetupSystem(Contexts& all, DungeonType type);
    bool Accepts(const GameEntity&) const override;
    void Execute(GameEntities) override;
    const DungeonType type_;
};

struct DungeonWaveSpawnSystem final : GameReaction {
    DungeonWaveSpawnSystem(Contexts& all, DungeonType type);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities entities) override;
    void SpawnZombie(int32_t unitIdx, host::Vec2 place);
    void SpawnStoryEnemy(int32_t unitIdx, host::Vec2 place);
    /// How strong enemies are; it grows from bracket to bracket.
    double strength() const;

    const DungeonType type_;
};

/// The player wins when nobody is left to come or to fight, and loses with his stronghold.
struct DungeonBattleEndSystem final : GameReaction {
    DungeonBattleEndSystem(Contexts& all, DungeonType type);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
    const DungeonType type_;
    ecs::Group<GameEntity>& livingEnemies_;
};

/// Shows how many enemies are left to come.
struct DungeonCountUiCreateSystem final : GameReaction {
    DungeonCountUiCreateSystem(Contexts& all, DungeonType type);
    bool Accepts(const GameEntity&) const override;
    void Execute(GameEntities) override;
    const DungeonType type_;
};
