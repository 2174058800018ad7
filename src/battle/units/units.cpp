#include "battle/units/units.h"

#include "analytics/tracking_service.h"
#include "app/game_mode.h"
#include "battle/flow/balancing.h"
#include "battle/flow/battle.h"
#include "battle/units/zombies.h"
#include "dungeons/dungeons.h"
#include "events/story/event_battle_balancing.h"
#include "host/world/physics.h"
#include "progression/ages/age_config.h"
#include "progression/ages/ages.h"
#include "savegame/records/ages.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/prefabs.h"

namespace {

class CreateUnitDeathEffectsSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit CreateUnitDeathEffectsSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& start) const override { return start.isStartBattle(); }
    void Execute(std::span<GameEntity* const>) override
    {
        AddPrefab(CreateBattleSessionEntity(game_), "UnitDeathEffectsView");
    }
    GameContext& game_;
};

/// Lists the units of the age that is being played, with the prices of those that are still to be bought.
class UnitProxyInitializeSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UnitProxyInitializeSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::CurrentAge()), ecs::Added(GameMatcher::GameMode())),
          game_(contexts.game),
          proxies_(contexts.game.GetGroup(GameMatcher::UnitProxy()))
    {}

private:
    bool Filter(const GameEntity&) const override { return game_.hasCurrentAge() && game_.hasGameMode(); }
    void Execute(std::span<GameEntity* const>) override
    {
        for (GameEntity& old : proxies_) {
            old.isDestroyed(true);
            old.RemoveUnitProxy();
        }
        const std::vector<int32_t>& unlocked = GetCurrentAgeSavegame(game_).UpgradeSavegame.UnlockedUnits;
        int32_t index = 0;
        for (const auto& config : GetCurrentPlayerAgeConfig(game_).Units) {
            GameEntity& proxy = game_.CreateEntity();
            proxy.AddUnitProxy(index);
            proxy.AddUnitConfig(config.get());
            if (std::ranges::find(unlocked, index) == unlocked.end()) Lock(proxy);
            ++index;
        }
    }
    void Lock(GameEntity& proxy)
    {
        proxy.isLocked(true);
        const double price = unlockCost(proxy.unitProxy());
        if (price <= 0) return;
        proxy.AddPrice(price);
        proxy.AddCurrencyType(CurrencyType::Coins);
        proxy.AddCurrencySink("unit_unlock");
    }
    double unlockCost(int32_t index) const
    {
        if (IsGameMode(game_, GameMode::EventStory))
            return EventBattleBalancing::UnitUnlockCost(index, game_.currentAge());
        return RoundToNearestFive(Balancing::UnitUnlockCost(index, game_.currentAge(), game_.currentTimeLine()));
    }

    GameContext& game_;
    ecs::Group<GameEntity>& proxies_;
};

/// What the player can buy with food in the battle that begins.
class UnitSpawnProxySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UnitSpawnProxySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& start) const override { return start.isStartBattle(); }
    void Execute(std::span<GameEntity* const> starts) override
    {
        const GameEntity& start = *starts.front();
        const int32_t age = game_.currentAge();
        if (start.isMainGameBattle())
            OfferUnlocked([&](int32_t i) { return Balancing::UnitFoodCost(i, age, game_.currentTimeLine()); });
        else if (start.isEventStoryBattle())
            OfferUnlocked([&](int32_t i) { return EventBattleBalancing::UnitFoodCost(i, age); });
        else if (start.hasDungeonType())
            OfferAll(GetDungeonPlayerAgeConfig(game_, start.dungeonType()));
    }
    void OfferUnlocked(const std::function<int32_t(int32_t)>& foodCost)
    {
        const auto count = int32_t(GetCurrentPlayerAgeConfig(game_).Units.size());
        for (int32_t i = 0; i < count; ++i)
            if (const GameEntity* proxy = game_.GetEntityWithUnitProxy(i); proxy && !proxy->isLocked())
                Offer(i, *proxy->unitConfig(), foodCost(i));
    }
    void OfferAll(const AgeConfig& age)
    {
        int32_t index = 0;
        for (const auto& config : age.Units) {
            Offer(index, *config, DungeonUnitFoodCost(index));
            ++index;
        }
    }
    void Offer(int32_t index, const UnitConfig& config, int32_t foodCost)
    {
        GameEntity& proxy = CreateBattleSessionEntity(game_);
        proxy.AddUnitSpawnProxy(index);
        proxy.AddUnitConfig(&config);
        proxy.AddFoodCost(foodCost);
    }

    GameContext& game_;
};

void Unlock(const GameContext& game, GameEntity& proxy)
{
    proxy.isLocked(false);
    std::vector<int32_t>& unlocked = GetCurrentAgeSavegame(game).UpgradeSavegame.UnlockedUnits;
    if (std::ranges::find(unlocked, proxy.unitProxy()) == unlocked.end()) unlocked.push_back(proxy.unitProxy());
}

/// A unit was bought.
class UnitProxyUnlockSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UnitProxyUnlockSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& proxy) const override
    {
        return proxy.isClaim() && proxy.hasUnitProxy() && proxy.isLocked();
    }
    void Execute(std::span<GameEntity* const> proxies) override
    {
        const GameContext& game = contexts_.game;
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.CardUpgrade);
        for (GameEntity* proxy : proxies) {
            Unlock(game, *proxy);
            contexts_.service.trackingService()->TrackUnlockedUnit(std::to_string(proxy->unitProxy()),
                                                                   game.currentAge(), game.currentBattle(),
                                                                   game.currentTimeLine(), game.gameMode(), {});
        }
    }
    Contexts& contexts_;
};

/// Nobody begins an age without fighters.
class UnitProxyUnlockFirstSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UnitProxyUnlockFirstSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::UnitProxy())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& proxy) const override { return proxy.hasUnitProxy() && proxy.unitProxy() == 0; }
    void Execute(std::span<GameEntity* const> proxies) override
    {
        for (GameEntity* proxy : proxies) Unlock(game_, *proxy);
    }
    const GameContext& game_;
};

/// No enemy stays behind at his stronghold, nor behind the player's first line.
class PushEnemyUnitsOutExecuteSystem final : public ecs::System, public ecs::ExecuteSystem {
public:
    explicit PushEnemyUnitsOutExecuteSystem(Contexts& contexts)
        : game_(contexts.game),
          enemies_(contexts.game.GetGroup(walking(GameMatcher::Enemy()))),
          players_(contexts.game.GetGroup(walking(GameMatcher::Player())))
    {}

private:
    static ecs::Matcher walking(const ecs::Matcher& side)
    {
        return ecs::AllOf(GameMatcher::Unit(), side, GameMatcher::MoveSpeed(), GameMatcher::Rigidbody())
            .NoneOf(GameMatcher::Dead());
    }
    void Execute() override
    {
        if (!game_.isActiveBattle()) return;
        if (!IsMainGameBattle(game_) && IsGameMode(game_, GameMode::Normal)) return;
        int32_t front = 8;
        for (const GameEntity& unit : players_) front = std::max(front, int32_t(unit.rigidbody()->position().x));
        for (const GameEntity& unit : enemies_) {
            host::Body& body = *unit.rigidbody();
            if (body.position().x >= float(front)) body.SetVelocity({-unit.moveSpeed(), 0});
        }
    }

    const GameContext& game_;
    ecs::Group<GameEntity>& enemies_;
    ecs::Group<GameEntity>& players_;
};

} // namespace

UnitFeature::UnitFeature(Contexts& contexts)
{
    Add<CreateUnitDeathEffectsSystem>(contexts);
    Add<UnitProxyInitializeSystem>(contexts);
    Add<UnitSpawnProxySystem>(contexts);
    Add<UnitProxyUnlockSystem>(contexts);
    Add<UnitProxyUnlockFirstSystem>(contexts);
    Add<PushEnemyUnitsOutExecuteSystem>(contexts);
    Add<ZombieUnitFeature>(contexts);
}
