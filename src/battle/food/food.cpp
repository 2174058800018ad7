/*
 * Runs the food of a battle, from production to the units bought with it. A starting battle
 * creates one food entity with a stock and an endless timer, and each finished round of the timer
 * adds a piece. A purchase arrives as TrySpawn on a proxy; FoodBuySystem takes the price and marks
 * the proxy with Spawn, which the spawn system for that kind of battle turns into a unit.
 * Meanwhile FoodAffordableSystem updates in every frame what the player can buy. When the fight
 * ends the timer goes, but the stock stays until the session is over.
 */
#include "battle/food/food.h"

#include "ages/balancing.h"
#include "ages/event_battle_balancing.h"
#include "app/barriers.h"
#include "battle/dungeons/fight.h"
#include "battle/field/map.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/food/food_boost.h"
#include "battle/units/units.h"
#include "config/world_config.h"
#include "currency/inline_sprites.h"
#include "host/clock.h"
#include "host/errors.h"
#include "stats/stat_tree.h"

std::string FormatFood(const GameContext& game, int32_t food)
{
    return InlineSprites::GetFoodInlineSprite(game) + std::to_string(food);
}

namespace {

float DungeonFoodPerSecond(const DungeonsConfig& dungeons, DungeonType type)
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

/// Sets the first stock, and begins to produce.
struct FoodTimerSystem final : GameReaction {
    explicit FoodTimerSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    // The defaults apply to a start that bears no mark of its kind: one piece in stock and one
    // more each second.
    struct Supply {
        int32_t stock = 1;
        double period = 1; ///< seconds for each piece
    };

    void Execute(GameEntities starts) override
    {
        const Supply supply = SupplyOf(*starts.front());
        // There is one food entity in the context, so a stock left from before must give up its
        // component first.
        if (GameEntity* old = game.foodEntity()) old->RemoveFood();
        GameEntity& food = CreateBattleSessionEntity(game);
        food.AddFood(supply.stock);
        // A faster battle shortens the round: a period of 2 seconds at speed 2 gives a timer of 1
        // second. The speed is read here once, at the start.
        food.AddTimer(supply.period / GetBattleSpeed(game));
        food.isEndless(true);
    }
    Supply SupplyOf(const GameEntity& start) const
    {
        constexpr int32_t kMissing = 3; // until the first unit can be bought
        const int32_t age = game.currentAge();
        // A unit that costs 5 gives a first stock of 2, so three pieces have to be produced before
        // it can be bought. Races take this branch too, as they bear the main battle mark.
        if (start.isMainGameBattle())
            return {Balancing::UnitFoodCost(0, age, game.currentTimeLine()) - kMissing, productionPeriod()};
        // Dungeons begin with nothing and use their own rate instead of the player's stat; 4
        // pieces a second make a period of 0.25 seconds.
        if (start.hasDungeonType())
            return {0, 1 / DungeonFoodPerSecond(game.worldConfig()->Dungeons, start.dungeonType())};
        if (start.isEventStoryBattle())
            return {EventBattleBalancing::UnitFoodCost(0, age) - kMissing, productionPeriod()};
        return {};
    }
    double productionPeriod() const { return 1 / GetStatValue(game, {StatType::FoodProduction}); }
};

struct FoodProductionSystem final : GameReaction {
    explicit FoodProductionSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    // FoodTimerRemoveSystem also takes the timer away, after the fight. Without the check for
    // ActiveBattle that would count as a finished round and add a piece.
    bool Accepts(const GameEntity& entity) const override { return entity.hasFood() && game.isActiveBattle(); }
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) entity->ReplaceFood(entity->food() + 1 + TakeOverdue(*entity));
    }
    /// Each round of the timer ends with a frame, up to one too late. These delays add up to whole pieces, which are
    /// added here.
    int32_t TakeOverdue(GameEntity& food)
    {
        const double now = host::clock().time(), period = food.cooldown();
        // Late is the time since the last piece beyond one period, kept between zero and one
        // frame, so a long gap can't yield a heap of food. The cooldown already includes the
        // battle speed.
        const double late =
            std::clamp(now - std::exchange(lastPiece_, now) - period, 0., double(host::clock().delta()));
        // For a new food entity the last piece belongs to an earlier battle, so its delay is
        // dropped and the sum starts at zero.
        const bool isFirst = std::exchange(food_, GameEntityRef(food)) != food;
        late_ = isFirst ? 0 : late_ + late;
        // With a period of 0.1 and rounds that end 0.012 late, the ninth round brings the sum to
        // 0.108: one extra piece is paid and 0.008 is carried on.
        const auto pieces = int32_t(late_ / period);
        late_ -= pieces * period;
        return pieces;
    }
    GameEntityRef food_;
    double lastPiece_ = 0, late_ = 0; // in seconds
};

/// After the fight nothing grows any more.
struct FoodTimerRemoveSystem final : GameReaction {
    explicit FoodTimerRemoveSystem(Contexts& all) : GameReaction(all, Removed(GameMatcher::ActiveBattle())) {}
    bool Accepts(const GameEntity&) const override { return game.hasFood(); }
    void Execute(GameEntities) override
    {
        GameEntity& food = *game.foodEntity();
        food.TryRemoveTimer();
        food.isEndless(false);
    }
};

// The predicate lets one class serve several kinds of battle; each instance ignores proxies while
// another kind is running.
struct PlayerUnitSpawnSystem final : GameReaction {
    PlayerUnitSpawnSystem(Contexts& all, BattleKind kind)
        : GameReaction(all, Gained(GameMatcher::Spawn())),
          isKind_(kind)
    {}
    bool Accepts(const GameEntity& proxy) const override
    {
        return isKind_(game) && game.isActiveBattle() && proxy.hasUnitSpawnProxy();
    }
    void Execute(GameEntities proxies) override
    {
        const GameEntity* base = TryGetBase(game, true);
        if (!base) return;
        for (const GameEntity* proxy : proxies)
            SpawnMainBattleUnit(contexts, base->spawnPoint(), proxy->unitSpawnProxy(), true);
    }
    const BattleKind isKind_;
};

/// The first request is served first.
struct FoodBuySystem final : GameReaction {
    explicit FoodBuySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::TrySpawn())) {}
    bool Accepts(const GameEntity& proxy) const override { return proxy.hasFoodCost() && game.hasFood(); }
    void Execute(GameEntities proxies) override
    {
        // Counted once and then lowered by hand, because the units bought in this loop don't stand
        // on the road yet.
        int32_t places = FreePlaces(game);
        for (GameEntity* proxy : proxies) {
            proxy->isEnoughFood(false); // set again when there is still enough, so that its listeners are called again
            // A request that is too dear is skipped, not waited for. With 10 food and prices of 6,
            // 5 and 4, the first and the third are served.
            if (places == 0 || game.food() < proxy->foodCost()) continue;
            --places;
            game.ReplaceFood(game.food() - proxy->foodCost());
            proxy->isSpawn(true);
        }
    }
};

/// On a full road the next fighter waits until another has fallen, however much food there is.
struct FoodAffordableSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        if (!game.hasFood()) return;
        // A full road is treated as having no food, which blocks every unit with a price above
        // zero.
        const int32_t food = FreePlaces(game) > 0 ? game.food() : 0;
        for (GameEntity& entity : costs_) entity.isEnoughFood(food >= entity.foodCost());
    }
    ecs::Group<GameEntity>& costs_ = game.GetGroup(GameMatcher::FoodCost());
};

} // namespace

FoodFeature::FoodFeature(Contexts& contexts)
{
    Add<FoodTimerSystem>(contexts);
    Add<FoodProductionSystem>(contexts);
    Add<FoodTimerRemoveSystem>(contexts);
    AddNamed<PlayerUnitSpawnSystem>("MainBattlePlayerUnitSpawnSystem", contexts, IsMainGameBattle);
    AddNamed<DungeonPlayerUnitSpawnSystem>("ZombieRushPlayerUnitSpawnSystem", contexts, DungeonType::ZombieRush);
    AddNamed<DungeonPlayerUnitSpawnSystem>("StoriesPlayerUnitSpawnSystem", contexts, DungeonType::Stories);
    AddNamed<PlayerUnitSpawnSystem>("EventStoryUnitSpawnSystem", contexts, IsEventStoryBattle);
    // Buying and the check of what is affordable sit in separate barriers around the game's
    // systems. The buyer clears isEnoughFood, and the later check sets it again from the stock
    // that remains.
    contexts.app.beforeGameBarrier()->Add<FoodBuySystem>(contexts);
    contexts.app.afterGameBarrier()->Add<FoodAffordableSystem>(contexts);
    Add<FoodBoostFeature>(contexts);
}
