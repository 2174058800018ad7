// Food views: the lower part of the screen in battle: the player's food, and the units that it can buy.

#include "ages/unit_picture.h"
#include "battle/flow/battle_speed.h"
#include "config/coin_sprites.h"
#include "config/unit_config.h"
#include "currency/currencies.h"
#include "home/tutorial.h"
#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "sound/audio.h"
#include "ui/button.h"
#include "ui/colors.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

/// The bar fills with each piece of food. When that comes too fast to be seen, stripes run along it instead.
class FoodProductionUiView final : public UiPrismView, public host::IFrame {
    // Listeners only cover later changes, so ChooseMode and the label are also set here once.
    // ChooseMode needs food_, which is why that is assigned first.
    void Setup() override
    {
        GameContext& game = contexts().game;
        background_->color = GetCurrentColorConfig(game).UiBackground;
        icon_->sprite = GetCurrentCoinSpriteConfig(game).Food;
        food_ = game.foodEntity();
        Listen<IAnyFoodListener>([this] { ShowFood(); });
        Listen<IGameTimerListener>(*food_.get(), [this] { Fill(); });
        ChooseMode();
        foodLabel_->SetText(game.food());
    }

    void ShowFood()
    {
        constexpr float kPunch = 0.15f, kSeconds = 0.15f;
        foodLabel_->SetText(contexts().game.food());
        // Completes a punch that is still running, so that the new one starts from the label's
        // normal scale and quick gains don't add up to a growing label.
        punch_.Complete();
        punch_ = host::PunchScale(foodLabel_->object(), kPunch, kSeconds);
        if (period() != shownPeriod_) ChooseMode(); // the battle runs faster or slower now
    }

    /// Seconds for a piece of food.
    double period() const { return food_->cooldownOr(food_->timerOr(0)); }
    // Picks between the filling bar and the stripes. A period of 0.25 is below the limit and gets
    // stripes; exactly 0.5 still gets the bar. At battle speed 2, that 0.25 is shown as a rate of
    // 1 / 0.25 / 2 = 2. A period of 0 hides the rate, which also avoids the division by zero.
    void ChooseMode()
    {
        constexpr double kTooFast = 0.5;
        shownPeriod_ = period();
        isContinuous_ = shownPeriod_ < kTooFast;
        continuous_->SetActive(isContinuous_);
        progress_->object().SetActive(!isContinuous_);
        rateLabel_->object().SetActive(shownPeriod_ > 0);
        // In the battle's own time: a faster battle gives the same food for the same fight.
        if (shownPeriod_ > 0)
            rateLabel_->SetText(FormatMultiplier(1 / shownPeriod_ / GetBattleSpeed(contexts().game), 2) + "/s");
        Fill();
    }
    // Animates the rest of the current piece from where the timer stands. With a cooldown of 2 and
    // 0.5 left, the bar starts at 1 - 0.5 / 2 = 0.75 and reaches 1 in half a second. Without a
    // cooldown it starts empty.
    void Fill()
    {
        // Killed before the early return, so that a switch to stripes or a missing timer also
        // stops the old motion.
        filling_.Kill();
        if (isContinuous_ || !food_ || !food_->hasTimer()) return;
        const auto left = float(food_->timer());
        const float done = food_->hasCooldown() ? 1 - left / float(food_->cooldown()) : 0;
        filling_ = host::Change(object(), done, 1, left, [this](float part) {
                       progress_->fillAmount = part;
                   }).With(host::Ease::Linear);
    }
    void OnFrame(float seconds) override
    {
        constexpr float kPaceOfStripes = 0.5f;
        if (!isContinuous_ || !isLinked()) return;
        // The offset goes from 0 to 1 in two seconds and starts again. With a stripe width of 40,
        // an offset of 0.25 shifts the stripes by 10.
        offset_ += kPaceOfStripes * seconds;
        if (offset_ > 1) offset_ = 0;
        stripes_->SetAnchoredPosition({stripeWidth_ * offset_, 0});
    }
    // The width is set nowhere else in this class; at its default of 0 the stripes would stand
    // still.
    void Describe(host::Fields& f) override { f("StripeWidth", stripeWidth_); }

    host::Child<host::Graphic> background_{*this, "Panel/Background"};
    host::Child<host::Image> icon_{*this, "FoodBar/FoodIcon"};
    host::Child<host::Text> foodLabel_{*this, "FoodBar/FoodLabel"};
    host::Child<host::Text> rateLabel_{*this, "FoodBar/RateLabel"};
    host::Child<host::Image> progress_{*this, "FoodBar/FoodProductionProgress"};
    host::Child<host::Object> continuous_{*this, "FoodBar/FoodProductionContinuousProgress"};
    host::Child<host::Object> stripes_{*this, "FoodBar/Stripes"};
    GameEntityRef food_;
    bool isContinuous_ = false;
    // The period for which the mode and the rate label were last chosen. ShowFood compares it with
    // the current one to notice a change.
    double shownPeriod_ = 0;
    float stripeWidth_ = 0;
    float offset_ = 0;
    Motion filling_;
    Motion punch_;
};

/// Buys one kind of unit. Its entity refers to what can be bought.
class UnitBuyUiView final : public UiPrismView {
    // The entity must already refer to its proxy, which is dereferenced here without a check. The
    // cost is read once and captured by value, so a later change of it would not reach the label
    // or the comparison.
    void Setup() override
    {
        GameEntity& proxy = *entity().gameEntityRef().get();
        buyButton_->AddClickListener([this] { Buy(); });
        unitIcon_->Show(*proxy.unitConfig(), true);
        foodIcon_->sprite = GetCurrentCoinSpriteConfig(contexts().game).Food;
        costLabel_->SetText(proxy.foodCost());
        Watch<IAnyFoodListener>([this, cost = proxy.foodCost()] {
            // Drops a lighting that is still waiting. With a cost of 10, food that reaches 10 and
            // is spent at once leaves the button dark, without a flash.
            lighting_.Kill();
            const bool isEnough = contexts().game.food() >= cost;
            // Going dark is shown at once, and so is the very first state, while isAffordable_ is
            // still empty. Only the change from dark to lit is put off.
            if (!isEnough || !isAffordable_) return ShowAffordable(isEnough);
            // An auto battle buys in the next frame: the button would only flash.
            if (!*isAffordable_) lighting_ = host::DelayedCall(object(), 0, [this] { ShowAffordable(true); });
        });
        // While the button is held, there is one click for each unit that comes, also on a full road.
        Watch<IEnoughFoodListener, IEnoughFoodRemovedListener>(proxy,
                                                               [&] { clickHelper_->SetMuted(!proxy.isEnoughFood()); });
        tutorial_->Init(contexts(), proxy, proxy.unitSpawnProxy());
    }

    // Only asks for a unit by setting TrySpawn; no food is taken here. The reference is looked up
    // again at each click, and a proxy that is gone or lacks EnoughFood makes the click do
    // nothing.
    void Buy()
    {
        GameEntity* proxy = entity().gameEntityRef().get();
        if (!proxy || !proxy->isEnoughFood()) return;
        proxy->isTrySpawn(true);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
        Pop();
    }
    /// Shows only whether the food is enough, also when the road is full.
    void ShowAffordable(bool affordable)
    {
        // Stores the new state and leaves if it is the old one, so the button pops once when it
        // lights up and not with each piece of food. An empty optional equals neither true nor
        // false, so the first call is carried out in full.
        if (std::exchange(isAffordable_, affordable) == affordable) return;
        const UiColorConfig& colors = GetCurrentColorConfig(contexts().game);
        buyButtonImage_->color = affordable ? colors.ButtonActive : colors.UiBackground;
        window_->color = affordable ? windowColor_ : InCurrentColors(contexts().game, closedWindowColor_);
        costLabel_->color = affordable ? host::kWhite : tooExpensiveColor_;
        unitIcon_->grey = !affordable;
        unitIcon_->color = affordable ? host::kWhite : greyColor_;
        if (affordable) Pop();
    }
    void Pop()
    {
        constexpr float kPop = 1.1f, kSeconds = 0.1f;
        // Starts from the normal size even if an earlier pop was cut short. The button grows to
        // 1.1 and returns within 0.2 seconds.
        object().SetScale(1);
        pop_ = host::Sequence(object())
                   .Append(host::ScaleTo(object(), kPop, kSeconds))
                   .Append(host::ScaleTo(object(), 1, kSeconds));
    }
    void Describe(host::Fields& f) override
    {
        f("WindowColor", windowColor_)("ClosedWindowColor", closedWindowColor_);
        f("TooExpensiveColor", tooExpensiveColor_)("GreyColor", greyColor_);
    }

    host::Child<PrismButton> buyButton_{*this, "."};
    host::Child<ClickHelperView> clickHelper_{*this, "."};
    host::Child<UnitBuyTutorialView> tutorial_{*this, "."};
    host::Child<host::Graphic> buyButtonImage_{*this, "Face"};
    host::Child<host::Graphic> window_{*this, "Window"};
    host::Child<UnitPicture> unitIcon_{*this, "UnitIcon"};
    host::Child<host::Image> foodIcon_{*this, "FoodIcon"};
    host::Child<host::Text> costLabel_{*this, "CostLabel"};
    host::Color windowColor_;
    host::Color closedWindowColor_;
    host::Color tooExpensiveColor_;
    host::Color greyColor_;
    // Empty until the first state has been shown.
    std::optional<bool> isAffordable_;
    Motion lighting_;
    Motion pop_;
};

// Makes one buy button for each spawn proxy that exists at setup. A proxy created later gets no
// button from here.
class UnitsSpawnUiView final : public UiPrismView {
    void Setup() override
    {
        for (GameEntity& proxy : contexts().game.GetGroup(GameMatcher::UnitSpawnProxy())) {
            UiEntity& button = contexts().ui.CreateEntity();
            // Added before the prefab, since UnitBuyUiView::Setup reads this reference.
            button.AddGameEntityRef(proxy);
            AddPrefab(button, "UnitBuyUiView", &*units_);
            AttachSubUi(entity(), button);
        }
    }
    host::Child<host::Object> units_{*this, "Units"};
};

HOST_BEHAVIOUR(FoodProductionUiView);
HOST_BEHAVIOUR(UnitBuyUiView);
HOST_BEHAVIOUR(UnitsSpawnUiView);

} // namespace
