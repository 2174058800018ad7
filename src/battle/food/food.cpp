#include "battle/food/food.h"

#include "app/barriers.h"
#include "battle/field/map.h"
#include "battle/flow/balancing.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/food/food_boost.h"
#include "battle/units/units.h"
#include "currency/inline_sprites.h"
#include "dungeons/fight.h"
#include "events/story/event_battle_balancing.h"
#include "host/errors.h"
#include "progression/ages/world_config.h"
#include "progression/stats/stat_tree.h"

std::string FormatFood(const GameContext& game, int32_t food)
{
    return InlineSprites::GetFoodInlineSprite(game) + std::to_string(food);
}

namespace {

float dungeonFoodPerSecond(const DungeonsConfig& dungeons, DungeonType type)
{
    switch (type) {
    case DungeonType::ZombieRush:
        return dungeons.ZombieRushConfig.FoodPerSecond;
    case DungeonType::Stories:
        return dungeons.StoriesConfig.FoodPerSecond;
    case DungeonType::Bosses:
        return dungeons.BossesConfig.FoodPerSecond;
    }
    throw host::ArgumentOutOfRangeError("DungeonType");
}

/// Lays out the first stock, and begins to produce.
class FoodTimerSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodTimerSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          game_(contexts.game)
    {}

private:
    struct Supply {
        int32_t stock = 1;
        double period = 1; ///< seconds for each piece
    };

    bool Filter(const GameEntity& start) const override { return start.isStartBattle(); }
    void Execute(std::span<GameEntity* const> starts) override
    {
        const Supply supply = supplyOf(*starts.front());
        if (GameEntity* old = game_.foodEntity()) old->RemoveFood();
        GameEntity& food = CreateBattleSessionEntity(game_);
        food.AddFood(supply.stock);
        food.AddTimer(supply.period / battleSpeed(game_));
        food.isEndless(true);
    }
    Supply supplyOf(const GameEntity& start) const
    {
        const int32_t age = game_.currentAge();
        if (start.isMainGameBattle())
            return {Balancing::UnitFoodCost(0, age, game_.currentTimeLine()) - 3, productionPeriod()};
        if (start.hasDungeonType())
            return {0, 1 / dungeonFoodPerSecond(game_.worldConfig()->Dungeons, start.dungeonType())};
        if (start.isEventStoryBattle()) return {EventBattleBalancing::UnitFoodCost(0, age) - 3, productionPeriod()};
        return {};
    }
    double productionPeriod() const { return 1 / GetStatValue(game_, {StatType::FoodProduction}); }

    GameContext& game_;
};

class FoodProductionSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodProductionSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return !entity.hasTimer() && entity.hasFood() && game_.isActiveBattle();
    }
    void Execute(std::span<GameEntity* const> entities) override
    {
        for (GameEntity* entity : entities) entity->ReplaceFood(entity->food() + 1);
    }
    const GameContext& game_;
};

/// After the fight nothing grows any more.
class FoodTimerRemoveSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodTimerRemoveSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::ActiveBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity&) const override { return game_.hasFood(); }
    void Execute(std::span<GameEntity* const>) override
    {
        GameEntity& food = *game_.foodEntity();
        if (food.hasTimer()) food.RemoveTimer();
        food.isEndless(false);
    }
    GameContext& game_;
};

class MainBattlePlayerUnitSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MainBattlePlayerUnitSpawnSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Spawn())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& proxy) const override
    {
        return IsMainGameBattle(contexts_.game) && contexts_.game.isActiveBattle() && proxy.hasUnitSpawnProxy() &&
               proxy.isSpawn();
    }
    void Execute(std::span<GameEntity* const> proxies) override
    {
        const GameEntity* base = TryGetBase(contexts_.game, true);
        if (!base) return;
        for (const GameEntity* proxy : proxies)
            SpawnMainBattleUnit(contexts_, base->spawnPoint(), proxy->unitSpawnProxy(), true);
    }
    Contexts& contexts_;
};

/// Whoever asks first is served first.
class FoodBuySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodBuySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::TrySpawn())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& proxy) const override
    {
        return proxy.hasFoodCost() && proxy.isTrySpawn() && game_.hasFood();
    }
    void Execute(std::span<GameEntity* const> proxies) override
    {
        for (GameEntity* proxy : proxies) {
            proxy->isEnoughFood(false); // set anew when there still is enough: those who wait for it hear of it again
            if (game_.food() < proxy->foodCost()) continue;
            game_.ReplaceFood(game_.food() - proxy->foodCost());
            proxy->isSpawn(true);
        }
    }
    GameContext& game_;
};

class FoodAffordableSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodAffordableSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::FoodCost()), ecs::AddedOrRemoved(GameMatcher::Food())),
          game_(contexts.game),
          costs_(contexts.game.GetGroup(GameMatcher::FoodCost()))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return (entity.hasFood() || entity.hasFoodCost()) && game_.hasFood();
    }
    void Execute(std::span<GameEntity* const>) override
    {
        const int32_t food = game_.food();
        for (GameEntity& entity : costs_) entity.isEnoughFood(food >= entity.foodCost());
    }
    const GameContext& game_;
    ecs::Group<GameEntity>& costs_;
};

} // namespace

FoodFeature::FoodFeature(Contexts& contexts)
{
    Add<FoodTimerSystem>(contexts);
    Add<FoodProductionSystem>(contexts);
    Add<FoodTimerRemoveSystem>(contexts);
    Add<MainBattlePlayerUnitSpawnSystem>(contexts);
    AddNamed<DungeonPlayerUnitSpawnSystem>("ZombieRushPlayerUnitSpawnSystem", contexts, DungeonType::ZombieRush);
    AddNamed<DungeonPlayerUnitSpawnSystem>("StoriesPlayerUnitSpawnSystem", contexts, DungeonType::Stories);
    contexts.app.beforeGameBarrier()->Add<FoodBuySystem>(contexts);
    contexts.app.afterGameBarrier()->Add<FoodAffordableSystem>(contexts);
    Add<FoodBoostFeature>(contexts);
}
