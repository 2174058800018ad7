#include "battle/food/food_boost.h"

#include "app/date_time_provider.h"
#include "app/time_text.h"
#include "battle/flow/battle.h"
#include "currency/coin_sprites.h"
#include "currency/currencies.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "progression/stats/stat_tree.h"
#include "progression/unlocks/unlocks.h"
#include "savegame/records/savegame.h"
#include "ui/button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

constexpr int32_t kBoostsADay = 2;
constexpr double kSecondsOfProduction = 25;

/// Any other date is a new day, an earlier one too.
void UpdateFoodBoost(GameContext& game)
{
    FoodBoostSavegame& record = game.gameSavegame()->FoodBoostSavegame;
    if (IsNextDayLocalTime(record.LastDailyFoodBoost)) {
        record.LastDailyFoodBoost = DateTimeProvider::Now();
        record.DailyFoodBoostCount = kBoostsADay;
    }
    GameEntity& boost = *game.foodBoostEntity();
    boost.ReplaceCount(record.DailyFoodBoostCount);
    boost.isActive(record.DailyFoodBoostCount > 0);
    boost.ReplaceEndDate(GetStartOfNextDayLocal());
    boost.isLocalTime(true);
    boost.isShowRemainingSeconds(true);
}

class FoodBoostSetupSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit FoodBoostSetupSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        game_.isFoodBoost(true);
        GameEntity& boost = *game_.foodBoostEntity();
        boost.AddAdPlacement("FoodBoost");
        boost.AddBattleCountUnlock(BattleCountUnlocks::FoodBoostAd);
        boost.isLocked(!Unlocks::ShouldBeUnlocked(boost));
        UpdateFoodBoost(game_);
    }
    GameContext& game_;
};

/// The day has turned.
class FoodBoostTimerEndSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodBoostTimerEndSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return !entity.hasTimer() && entity.isFoodBoost(); }
    void Execute(std::span<GameEntity* const>) override { UpdateFoodBoost(game_); }
    GameContext& game_;
};

/// As soon as there is somebody to be fed.
class FoodBoostRewardAmountSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodBoostRewardAmountSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::UnitSpawnProxy())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& proxy) const override
    {
        return proxy.hasUnitSpawnProxy() && proxy.unitSpawnProxy() == 0 &&
               (IsMainGameBattle(contexts_.game) || IsEventStoryBattle(contexts_.game));
    }
    void Execute(std::span<GameEntity* const>) override
    {
        const GameContext& game = contexts_.game;
        game.foodBoostEntity()->ReplaceRewardAmount(GetStatValue(game, {StatType::FoodProduction}) *
                                                    kSecondsOfProduction);
        GetOrCreateUniqueView(contexts_.ui, "FoodBoostUiView").isCleanupAfterBattle(true);
    }
    Contexts& contexts_;
};

class FoodBoostClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodBoostClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& boost) const override
    {
        return boost.isClaim() && boost.isFoodBoost() && boost.hasRewardAmount() && boost.hasCount() &&
               game_.isActiveBattle();
    }
    void Execute(std::span<GameEntity* const> boosts) override
    {
        GameEntity& boost = *boosts.front();
        const int32_t left = std::max(boost.count() - 1, 0);
        boost.isHidden(true);
        boost.ReplaceCount(left);
        boost.isActive(left > 0);
        game_.gameSavegame()->FoodBoostSavegame.DailyFoodBoostCount = left;
        game_.ReplaceFood(game_.food() + int32_t(boost.rewardAmount()));
    }
    GameContext& game_;
};

/// Once in each battle.
class FoodBoostBattleStartSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit FoodBoostBattleStartSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::BattleSession())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isBattleSession(); }
    void Execute(std::span<GameEntity* const>) override { game_.foodBoostEntity()->isHidden(false); }
    GameContext& game_;
};

class FoodBoostUiView final : public UiPrismView, IHiddenListener, IHiddenRemovedListener {
    void Setup() override
    {
        GameEntity& boost = *contexts().game.foodBoostEntity();
        Listen<IHiddenListener>(*this, boost);
        Listen<IHiddenRemovedListener>(*this, boost);
        button_->AddClickListener([&boost] { boost.isTryGetReward(true); });
        foodAmount_->SetText("+" + std::to_string(int32_t(boost.rewardAmount())));
        foodIcon_->sprite = GetCurrentCoinSpriteConfig(contexts().game).Food;
        object().SetSiblingIndex(0); // its rays end behind the panel
        Show(boost);
    }
    void OnHidden(GameEntity& boost) override { Show(boost); }
    void OnHiddenRemoved(GameEntity& boost) override { Show(boost); }
    void Show(const GameEntity& boost)
    {
        target_->SetActive(boost.isActive() && !boost.isLocked() && !boost.isHidden());
    }

    host::Child<PrismButton> button_{*this, "RewardedAdUiButton"};
    host::Child<host::Text> foodAmount_{*this, "FoodAmount"};
    host::Child<host::Image> foodIcon_{*this, "FoodIcon"};
    host::Child<host::Object> target_{*this, "Target"};
};

HOST_BEHAVIOUR(FoodBoostUiView);

} // namespace

FoodBoostFeature::FoodBoostFeature(Contexts& contexts)
{
    Add<FoodBoostSetupSystem>(contexts);
    Add<FoodBoostTimerEndSystem>(contexts);
    Add<FoodBoostRewardAmountSystem>(contexts);
    Add<FoodBoostClaimSystem>(contexts);
    Add<FoodBoostBattleStartSystem>(contexts);
}
