// Targeting: which opponent each fighter attacks.
#pragma once

#include "ecs/bases.h"

/// Each fighter turns to the nearest opponent, or to the stronghold behind them when nobody is within reach. Once it
/// raises its weapon, it keeps its target.
struct TargetSystem final : FrameSystem {
    explicit TargetSystem(Contexts& all);
    /// What a search needs to know of an opponent, read once for all searches.
    struct Opponent {
        GameEntity* entity;
        host::Vec2 position;
        float radius;
    };
    struct Found {
        GameEntity* entity = nullptr;
        float squareDistance = 0; ///< less the square of both radii
    };

    void Execute() override;
    void UpdateUnits(ecs::Group<GameEntity>& units, ecs::Group<GameEntity>& opponents, bool isPlayer);
    void UpdateUnit(GameEntity& unit, GameEntity* base) const;
    Found FindClosest(const GameEntity& unit, GameEntity* base) const;

    ecs::Group<GameEntity>& players_;
    ecs::Group<GameEntity>& enemies_;
    std::vector<Opponent> opponents_;
};
