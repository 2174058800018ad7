// Chances: what luck adds to a fight: critical strikes, blocked blows, more gold and food for a kill. All chances are
// stats, and so is the share of a blow that heals.
#pragma once

#include "ecs/bases.h"

/// Some blows and shots hurt far more.
struct CriticalStrikeSystem final : GameReaction {
    explicit CriticalStrikeSystem(Contexts& all);
    bool Accepts(const GameEntity& impact) const override;
    void Execute(GameEntities impacts) override;
    void Roll(GameEntity& impact);
};

/// The player's units may heal themselves with every blow.
struct LifeStealSystem final : GameReaction {
    explicit LifeStealSystem(Contexts& all);
    bool Accepts(const GameEntity& impact) const override;
    void Execute(GameEntities impacts) override;
    double FactorOf(const GameEntity& attacker) const;
    void LifeSteal(GameEntity& attacker, double factor);
};

/// A unit may block all that would hit it in a frame.
class BlockFeature final : public ecs::Feature {
public:
    explicit BlockFeature(Contexts& contexts);
};

struct MultiGoldOnUnitDeathSystem final : GameReaction {
    explicit MultiGoldOnUnitDeathSystem(Contexts& all);
    bool Accepts(const GameEntity& unit) const override;
    void Execute(GameEntities units) override;
};

struct FoodOnDeathSystem final : GameReaction {
    explicit FoodOnDeathSystem(Contexts& all);
    bool Accepts(const GameEntity& unit) const override;
    void Execute(GameEntities units) override;
};
