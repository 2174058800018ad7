// Dungeon fights: they have in common that only the player has a stronghold, units for fixed prices, waves from the
// right, and an end when all enemies have fallen. The features of the battle and of each dungeon place these systems.
#pragma once

#include "ecs/bases.h"

/// A stronghold of the age that the player has there, with so few hit points that any hit can destroy it.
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

/// The player wins when no enemy is left, and loses when the stronghold falls.
struct DungeonBattleEndSystem final : GameReaction {
    DungeonBattleEndSystem(Contexts& all, DungeonType type);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
    const DungeonType type_;
    ecs::Group<GameEntity>& livingEnemies_;
};

/// Shows how many of all enemies have fallen.
struct DungeonCountUiCreateSystem final : GameReaction {
    DungeonCountUiCreateSystem(Contexts& all, DungeonType type);
    bool Accepts(const GameEntity&) const override;
    void Execute(GameEntities) override;
    const DungeonType type_;
};
