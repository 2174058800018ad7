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

/// Ends any battle: the losers fall, the winners stand still, and after a moment the session continues with the reward.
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

/// Saves at once: the player may leave the reward of a victory on the screen for a long time.
struct BattleWinSavegameSystem final : GameReaction {
    explicit BattleWinSavegameSystem(Contexts& all);
    bool Accepts(const GameEntity&) const override { return IsNumberedBattle(game); }
    void Execute(GameEntities) override;
};

/// After a victory, the next battle of the age comes.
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

/// When no enemy unit is left, the stronghold should fall soon: each time the last enemy falls, the player's units
/// strike harder.
struct MainBattleAndEventAllEnemiesDefeated final : GameReaction {
    explicit MainBattleAndEventAllEnemiesDefeated(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
    ecs::Group<GameEntity>& livingEnemies_;
    ecs::Group<GameEntity>& playerUnits_;
};

/// Units that come after that strike even harder.
struct MainBattleAndEventBoostOnAllEnemiesDefeatedSystem final : GameReaction {
    explicit MainBattleAndEventBoostOnAllEnemiesDefeatedSystem(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities units) override;
};
