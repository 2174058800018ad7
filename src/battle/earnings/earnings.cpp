#include "battle/earnings/earnings.h"

#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "battle/combat/chances.h"
#include "battle/flow/balancing.h"
#include "battle/flow/battle.h"
#include "currency/currencies.h"
#include "home/navigation.h"
#include "host/world/physics.h"
#include "progression/stats/stat_tree.h"
#include "progression/unlocks/unlocks.h"
#include "savegame/records/savegame.h"

GameEntity* findBattleCache(GameContext& game, CurrencyType type)
{
    for (GameEntity& cache : game.GetGroup(GameMatcher::ActiveBattleReward()))
        if (cache.currencyType() == type) return &cache;
    return nullptr;
}

void CollectBattleRewards(GameContext& game)
{
    for (GameEntity& cache : game.GetGroup(GameMatcher::ActiveBattleReward())) cache.isCollect(true);
}

namespace {

class BattleCoinRewardCreateSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleCoinRewardCreateSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& start) const override
    {
        return start.isStartBattle() && (IsMainGameBattle(game_) || IsEventStoryBattle(game_));
    }
    void Execute(std::span<GameEntity* const>) override
    {
        constexpr float kParticleDelay = 0.7f; // the screen is black until then
        GameEntity& cache = CreateCurrencyCache(game_, CurrencyType::Coins, 0);
        cache.isCleanupAfterBattleSession(true);
        cache.AddAdPlacement("battle_reward");
        cache.isParticlesSpawn(true);
        cache.AddDelay(kParticleDelay);
        cache.isActiveBattleReward(true);
    }
    GameContext& game_;
};

class BattleRewardViewCreateSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleRewardViewCreateSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& start) const override { return start.isStartBattle(); }
    void Execute(std::span<GameEntity* const>) override
    {
        AddPrefab(CreateBattleSessionEntity(game_), "BattleRewardView");
    }
    GameContext& game_;
};

/// Runs when the moment after the fight is over.
class AfterFightSystem : public ecs::ReactiveSystem<GameEntity> {
protected:
    explicit AfterFightSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          contexts_(contexts),
          game_(contexts.game)
    {}

    Contexts& contexts_;
    GameContext& game_;

private:
    bool Filter(const GameEntity& entity) const final
    {
        return !entity.hasTimer() && entity.isBattleSession() && game_.hasBattlesCompletedCount() &&
               (IsMainGameBattle(game_) || IsEventStoryBattle(game_));
    }
};

/// Pays at once when there is nothing to decide.
class BattleRewardUiOpenOrInstantRewardSystem final : public AfterFightSystem {
public:
    explicit BattleRewardUiOpenOrInstantRewardSystem(Contexts& contexts) : AfterFightSystem(contexts) {}

private:
    void Execute(std::span<GameEntity* const> sessions) override
    {
        GameEntity& coins = *findBattleCache(game_, CurrencyType::Coins);
        if (game_.currentBattle() == 0 && coins.currencyCache() == 0 && !sessions.front()->isStopBattle())
            coins.ReplaceCurrencyCache(consolation());

        const bool isBeginner = game_.battlesCompletedCount() < BattleCountUnlocks::BattleRewardView;
        const GameEntity* autoBattle = game_.autoBattleEntity();
        if (isBeginner || coins.currencyCache() <= 0 || (autoBattle && autoBattle->isActive()))
            coins.isCollect(true);
        else
            OpenUniqueView(contexts_.ui, "BattleRewardUiView");
    }
    /// Nobody goes home from his first battle with nothing.
    double consolation() const
    {
        const float share = IsEventStoryBattle(game_) ? 1.275f : 0.85f;
        return RoundToNearestFive(GetTotalMultiplier(game_, {StatType::GoldGainedMultiplier}) *
                                  Balancing::GetCoinsPerKill(0, 0) * share);
    }
};

/// Shows a cache on the battle's interface, at the place that its template gives.
class CacheViewCreateSystem : public ecs::ReactiveSystem<GameEntity> {
public:
    CacheViewCreateSystem(Contexts& contexts, CurrencyType type, std::string_view templateId, bool onlyInDungeons)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ActiveBattleReward())),
          contexts_(contexts),
          type_(type),
          templateId_(templateId),
          onlyInDungeons_(onlyInDungeons)
    {}

private:
    bool Filter(const GameEntity& cache) const override
    {
        return cache.isActiveBattleReward() && cache.currencyType() == type_ &&
               (!onlyInDungeons_ || IsDungeonBattle(contexts_.game));
    }
    void Execute(std::span<GameEntity* const>) override
    {
        UiEntity& view = GetOrCreateUniqueView(contexts_.ui, templateId_);
        view.isCleanupAfterBattleSession(true);
        if (host::Object* corner = GetTopLeftParent(contexts_.ui)) view.gameObjectLink()->SetParent(corner);
    }

    Contexts& contexts_;
    const CurrencyType type_;
    const std::string_view templateId_;
    const bool onlyInDungeons_;
};

class BattleRewardMultiplierInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit BattleRewardMultiplierInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        constexpr double kVideoFactor = 2;
        GetStatNode(game_, {StatType::AdBoostMultiplier})->ReplaceBaseValue(kVideoFactor);
    }
    const GameContext& game_;
};

class RewardOnUnitDeathClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit RewardOnUnitDeathClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Dead()))
    {}

private:
    bool Filter(const GameEntity& unit) const override { return unit.isDead() && unit.hasReward(); }
    void Execute(std::span<GameEntity* const> units) override
    {
        for (GameEntity* unit : units) {
            unit->isClaim(true);
            if (GameEntity* reward = unit->reward().get(); reward && unit->hasRigidbody())
                reward->ReplacePosition(unit->rigidbody()->position());
        }
    }
};

/// The video was watched to its end.
class BattleCurrencyRewardedVideoSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleCurrencyRewardedVideoSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          contexts_(contexts),
          caches_(contexts.game.GetGroup(GameMatcher::ActiveBattleReward()))
    {}

private:
    bool Filter(const GameEntity& cache) const override { return cache.isClaim() && cache.isActiveBattleReward(); }
    void Execute(std::span<GameEntity* const>) override
    {
        const GameContext& game = contexts_.game;
        const double factor = GetStatValue(game, {StatType::AdBoostMultiplier});
        for (GameEntity& cache : caches_) {
            cache.EditCurrencyCache() *= factor;
            cache.isCollect(true);
        }
        contexts_.service.trackingService()->TrackDoubleBattleReward(game.currentTimeLine(), game.currentAge(), false);
    }
    Contexts& contexts_;
    ecs::Group<GameEntity>& caches_;
};

/// All caches are paid together, whichever of them was collected.
class BattleCurrencyRewardCollectSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleCurrencyRewardCollectSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Collect())),
          contexts_(contexts),
          caches_(contexts.game.GetGroup(GameMatcher::ActiveBattleReward()))
    {}

private:
    bool Filter(const GameEntity& cache) const override { return cache.isCollect() && cache.isActiveBattleReward(); }
    void Execute(std::span<GameEntity* const>) override
    {
        for (GameEntity& cache : caches_) Pay(cache);
    }
    void Pay(GameEntity& cache)
    {
        cache.isDestroyed(true);
        const double amount = cache.currencyCache();
        if (cache.currencyType() == CurrencyType::RelicShards) TrackRelicShards(amount);
        GameEntity& currency =
            AddAmountOwned(contexts_.game, cache.currencyType(), amount, CurrencySources::SharedSources::BattleReward);
        if (!cache.isParticlesSpawn()) return;
        currency.isParticlesSpawn(true);
        if (cache.hasScreenPosition()) currency.ReplaceScreenPosition(cache.screenPosition());
        if (cache.hasDelay()) currency.ReplaceDelay(cache.delay());
    }
    void TrackRelicShards(double amount)
    {
        RelicCollectionSavegame& relics = contexts_.game.gameSavegame()->RelicCollectionSavegame;
        relics.TotalBattleRelicShardDropsWithAds += amount;
        contexts_.service.trackingService()->TrackRelicShardDrops(
            relics.BattleShardDrops, amount, relics.DailyShardDrops, relics.TotalBattleRelicShardDrops,
            relics.TotalBattleRelicShardDropsWithAds);
    }
    Contexts& contexts_;
    ecs::Group<GameEntity>& caches_;
};

class InterstitialOnBattleRewardClosedSystem final : public AfterFightSystem {
public:
    explicit InterstitialOnBattleRewardClosedSystem(Contexts& contexts) : AfterFightSystem(contexts) {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        if (!IsExperimentActive(contexts_.app, Experiment::ForcedInterstitialsV2)) return;
        GameEntity& ad = game_.CreateEntity();
        ad.AddAdPlacement("forced_interstitial");
        ad.isTryGetForcedAd(true);
    }
};

} // namespace

BattleRewardsFeature::BattleRewardsFeature(Contexts& contexts)
{
    Add<BattleCoinRewardCreateSystem>(contexts);
    Add<BattleRewardViewCreateSystem>(contexts);
    Add<BattleRewardUiOpenOrInstantRewardSystem>(contexts);
    AddNamed<CacheViewCreateSystem>("BattleCurrencyCacheViewCreateSystem", contexts, CurrencyType::Coins,
                                    "BattleCurrencyCacheUiView", false);
    AddNamed<CacheViewCreateSystem>("DungeonCurrencyCacheViewCreateSystem", contexts, CurrencyType::RelicShards,
                                    "DungeonCurrencyCacheUiView", true);
    Add<BattleRewardMultiplierInitializeSystem>(contexts);
    Add<RewardOnUnitDeathClaimSystem>(contexts);
    Add<MultiGoldOnUnitDeathSystem>(contexts);
    Add<FoodOnDeathSystem>(contexts);
    Add<BattleCurrencyRewardedVideoSystem>(contexts);
    Add<BattleCurrencyRewardCollectSystem>(contexts);
    Add<InterstitialOnBattleRewardClosedSystem>(contexts);
}
