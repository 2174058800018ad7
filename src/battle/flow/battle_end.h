// Battle end: how a fight ends, and what the player has won by it; BattleFeature places these systems among all others.
#pragma once

#include "battle/flow/battle.h"
#include "ecs/bases.h"

/// A battle of the main game or a story ends with a stronghold.
struct StrongholdFallSystem final : GameReaction {
    StrongholdFallSystem(Contexts& all, BattleKind kind);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities bases) override;
    const BattleKind isKind_;
};

/// Of any battle: the losers fall, the winners stand still, and after a moment the session goes on to the reward.
struct BattleEndSystem final : GameReaction {
    explicit BattleEndSystem(Contexts& all);
    bool Accepts(const GameEntity&) const override { return game.isBattleSession(); }
    void Execute(GameEntities) override;
    void StopUnits();
    float endDelay() const;
    void TrackEnd(GameEntity& session);

    ecs::Group<GameEntity>& units_;
    ecs::Group<GameEntity>& rewards_;
};

struct BattleEndSfxSystem final : GameReaction {
    explicit BattleEndSfxSystem(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
};

/// At once: the reward of a victory may stay on the screen for as long as the player likes.
struct BattleWinSavegameSystem final : GameReaction {
    explicit BattleWinSavegameSystem(Contexts& all);
    bool Accepts(const GameEntity&) const override { return IsNumberedBattle(game); }
    void Execute(GameEntities) override;
};

/// Whoever wins goes on to the next battle of the age.
struct CurrentBattleWinSystem final : GameReaction {
    explicit CurrentBattleWinSystem(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
};

struct BattleCountSystem final : GameReaction {
    explicit BattleCountSystem(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
};

/// When nobody is left to fight, a lonely stronghold doesn't hold out long: the player's units strike harder with every
/// last enemy that falls.
struct MainBattleAndEventAllEnemiesDefeated final : GameReaction {
    explicit MainBattleAndEventAllEnemiesDefeated(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
    ecs::Group<GameEntity>& livingEnemies_;
    ecs::Group<GameEntity>& playerUnits_;
};

/// And those who come now strike hardest.
struct MainBattleAndEventBoostOnAllEnemiesDefeatedSystem final : GameReaction {
    explicit MainBattleAndEventBoostOnAllEnemiesDefeatedSystem(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities units) override;
};
