// Battle session: the systems that begin and end a battle's session; BattleFeature places them among all others.
#pragma once

#include "ecs/bases.h"

/// Opens the fight (`ActiveBattle`) and the session around it (`BattleSession`), which lasts until the home screen is
/// back.
struct StartBattleSystem final : GameReaction {
    explicit StartBattleSystem(Contexts& all);
    void Execute(GameEntities starts) override;
};

struct StartBattleSfxSystem final : GameReaction {
    explicit StartBattleSfxSystem(Contexts& all);
    void Execute(GameEntities) override;
};

struct CreateBattleUiSystem final : GameReaction {
    explicit CreateBattleUiSystem(Contexts& all);
    void Execute(GameEntities) override;
};

/// When the coins were collected, the screen fades to the home screen and the session ends while the screen is black.
struct BattleSessionEndSystem final : GameReaction {
    explicit BattleSessionEndSystem(Contexts& all);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities rewards) override;
};

/// Destroys everything that was made for the fight, or for the session.
struct BattleSweepSystem final : GameReaction {
    BattleSweepSystem(Contexts& all, const ecs::Matcher& ended, const ecs::Matcher& things, const ecs::Matcher& views);
    void Execute(GameEntities) override;
    ecs::Group<GameEntity>& things_;
    ecs::Group<UiEntity>& views_;
};
