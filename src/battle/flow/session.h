// The systems that begin and end a battle's session; BattleFeature places them among all others.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Opens the fight (`ActiveBattle`) and the session around it (`BattleSession`), which lasts until the home screen is
/// back.
class StartBattleSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit StartBattleSystem(Contexts& contexts);

private:
    void Execute(std::span<GameEntity* const> starts) override;
    Contexts& contexts_;
};

class StartBattleSfxSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit StartBattleSfxSystem(Contexts& contexts);

private:
    void Execute(std::span<GameEntity* const>) override;
    Contexts& contexts_;
};

class CreateBattleUiSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit CreateBattleUiSystem(Contexts& contexts);

private:
    void Execute(std::span<GameEntity* const>) override;
    Contexts& contexts_;
};

/// When the coins were collected, the screen fades to the home screen and the session goes in the dark.
class BattleSessionEndSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSessionEndSystem(Contexts& contexts);

private:
    bool Filter(const GameEntity& entity) const override;
    void Execute(std::span<GameEntity* const> rewards) override;
    Contexts& contexts_;
};

/// Ends all that was made for the fight, or for the session.
class BattleSweepSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    BattleSweepSystem(Contexts& contexts, const ecs::Matcher& ended, const ecs::Matcher& game, const ecs::Matcher& ui);

private:
    void Execute(std::span<GameEntity* const>) override;
    ecs::Group<GameEntity>& game_;
    ecs::Group<UiEntity>& ui_;
};
