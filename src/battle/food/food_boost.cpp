/*
 * Pays the player extra food in battle, a limited number of times a day. One unique boost entity
 * carries the state between the systems and the view: setup creates it, UpdateFoodBoost copies the
 * saved count onto it, and the spawn proxies of a numbered battle bring first the reward amount
 * and then the view. A tap only sets TryGetReward; the food is added when Claim appears on the
 * entity, which also hides the boost until the next battle session. The count lives in both the
 * savegame and the entity, so the two have to change together.
 */
#include "battle/food/food_boost.h"

#include "ads/ad_info.h"
#include "app/date_time_provider.h"
#include "app/game_mode.h"
#include "app/time_text.h"
#include "battle/flow/battle.h"
#include "config/coin_sprites.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "ui/button.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

constexpr int32_t kBoostsADay = 2;
constexpr double kSecondsOfProduction = 25;

/// Any other date is a new day, an earlier one too.
void UpdateFoodBoost(GameContext& game)
{
    // The saved record is the source and the entity its copy. Within the same day the count is
    // only copied, so a player who has used one of two still has one after a restart.
    FoodBoostSavegame& record = game.gameSavegame()->FoodBoostSavegame;
    if (IsNextDayLocalTime(record.LastDailyFoodBoost)) {
        // The date is stamped together with the refill; otherwise the next call would refill the
        // count again.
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

struct FoodBoostSetupSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Raising the flag creates the unique entity that the next line dereferences.
        game.isFoodBoost(true);
        GameEntity& boost = *game.foodBoostEntity();
        boost.AddAdPlacement(AdPlacements::FoodBoost);
        boost.AddBattleCountUnlock(BattleCountUnlocks::FoodBoostAd);
        // Comes after the unlock condition is added, as the check is given this entity.
        boost.isLocked(!Unlocks::ShouldBeUnlocked(boost));
        UpdateFoodBoost(game);
    }
};

/// A new day has begun.
struct FoodBoostTimerEndSystem final : GameReaction {
    explicit FoodBoostTimerEndSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isFoodBoost(); }
    void Execute(GameEntities) override { UpdateFoodBoost(game); }
};

/// Waits until there are units to buy food for.
struct FoodBoostRewardAmountSystem final : GameReaction {
    explicit FoodBoostRewardAmountSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::UnitSpawnProxy())) {}
    bool Accepts(const GameEntity& proxy) const override
    {
        // Proxy 0 stands for the whole set, so the work is done once and not for each unit.
        return proxy.unitSpawnProxy() == 0 && IsNumberedBattle(game);
    }
    void Execute(GameEntities) override
    {
        // A production of 1.5 gives 37.5. The fraction is kept here, and both the label and the
        // claim cut it to 37. The amount must be set before the view is created, because the
        // view's Setup reads it.
        game.foodBoostEntity()->ReplaceRewardAmount(GetStatValue(game, {StatType::FoodProduction}) *
                                                    kSecondsOfProduction);
        GetOrCreateUniqueView(ui, "FoodBoostUiView").isCleanupAfterBattle(true);
    }
};

struct FoodBoostClaimSystem final : GameReaction {
    explicit FoodBoostClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& boost) const override
    {
        // A claim that comes after the battle has ended, or before an amount is set, pays nothing.
        return boost.isFoodBoost() && boost.hasRewardAmount() && boost.hasCount() && game.isActiveBattle();
    }
    void Execute(GameEntities boosts) override
    {
        GameEntity& boost = *boosts.front();
        // From 2 the count goes to 1 and the boost stays active; from 1 it goes to 0 and the boost
        // is inactive until a new day refills it.
        const int32_t left = std::max(boost.count() - 1, 0);
        boost.isHidden(true);
        boost.ReplaceCount(left);
        boost.isActive(left > 0);
        game.gameSavegame()->FoodBoostSavegame.DailyFoodBoostCount = left;
        game.ReplaceFood(game.food() + int32_t(boost.rewardAmount()));
    }
};

/// The boost can be taken once in each battle.
struct FoodBoostBattleStartSystem final : GameReaction {
    explicit FoodBoostBattleStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleSession())) {}
    // Count and Active are left alone, so with none left today the boost still isn't shown.
    void Execute(GameEntities) override { game.foodBoostEntity()->isHidden(false); }
};

class FoodBoostUiView final : public UiPrismView {
    /// A banner lifts the panel, which would push the offer above it onto the road: the offer moves to the sky.
    static constexpr host::Vec2 kFromRoadToSky{0, 650};

    void Setup() override
    {
        GameEntity& boost = *contexts().game.foodBoostEntity();
        button_->AddClickListener([&boost] { boost.isTryGetReward(true); });
        foodAmount_->SetText("+" + std::to_string(int32_t(boost.rewardAmount())));
        foodIcon_->sprite = GetCurrentCoinSpriteConfig(contexts().game).Food;
        if (const GameEntity* story = TryGetGameModeEventEntity(contexts().game, GameMode::EventStory))
            offer_->SetText(contexts().game.eventConfigs()->GetInstanced(story->eventName()).EventFoodName.Text());
        object().SetSiblingIndex(0); // its rays end behind the panel
        // Auto battle may begin while the player taps on the home screen, where a task had its "Claim".
        IgnoreFirstTaps(*object().get<host::CanvasGroup>(), kGlanceSeconds);
        Watch<IHiddenListener, IHiddenRemovedListener>(boost, [&] { Show(boost); });
        // The place is captured once, at setup: a repeated banner event sets the same raised
        // position instead of adding the offset again.
        Watch<IAnyShowBannerListener>([this, place = target_->anchoredPosition()] {
            if (contexts().game.isShowBanner()) target_->SetAnchoredPosition(place + kFromRoadToSky);
        });
    }
    void Show(const GameEntity& boost)
    {
        target_->SetActive(boost.isActive() && !boost.isLocked() && !boost.isHidden());
    }

    host::Child<PrismButton> button_{*this, "RewardedAdUiButton"};
    host::Child<host::Text> foodAmount_{*this, "FoodAmount"};
    host::Child<host::Image> foodIcon_{*this, "FoodIcon"};
    host::Child<host::Text> offer_{*this, "Offer/Label"};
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
