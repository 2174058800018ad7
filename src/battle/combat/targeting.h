// Whom everybody fights.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Each fighter turns to the nearest opponent, or to the stronghold behind them when nobody is within reach. Once he
/// raises his weapon, he keeps his target.
class TargetSystem final : public ecs::System, public ecs::ExecuteSystem {
public:
    explicit TargetSystem(Contexts& contexts);

private:
    /// What a search needs of an opponent, read once for all who look for one.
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
    Found findClosest(const GameEntity& unit, GameEntity* base) const;

    GameContext& game_;
    ecs::Group<GameEntity>& players_;
    ecs::Group<GameEntity>& enemies_;
    std::vector<Opponent> opponents_;
};
