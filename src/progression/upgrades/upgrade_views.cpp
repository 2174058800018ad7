// Upgrade views: the rows of their panel.

#include "app/game_mode.h"
#include "app/translate.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "currency/price_button.h"
#include "progression/upgrades/upgrades.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "stats/stat_tree.h"
#include "ui/colors.h"
#include "ui/view.h"

namespace {

/// One upgrade: its level, what it gives, what the next level would give, and what that costs.
class StatUpgradeUiView final : public UiPrismView {
    void Describe(host::Fields& f) override
    {
        f("StatType", statType_)("ShowAsInt", showAsInt_)("PerSecond", perSecond_);
    }
    void Setup() override
    {
        GameContext& game = contexts().game;
        GameEntity& upgrade = *game.GetEntityWithUpgradeStat(statType_);
        upgrade_ = upgrade;
        // Taken before the level listener is added, so that the level found on opening does not
        // count as bought.
        shownLevel_ = upgrade.level();
        // The value text comes from the stat node and the level text from the upgrade. Either may
        // change without the other, so both events repaint the row.
        Listen<IBaseValueListener>(*GetStatNode(game, {statType_}), [this] { Update(); });
        Listen<ILevelListener>(upgrade, [this, &upgrade] { ShowLevel(upgrade.level()); });
        // A held button stops repeating once the upgrade is no longer affordable or its entity is
        // gone.
        clickHelper_->AddStopCondition([this] { return !upgrade_ || !upgrade_->isAffordable(); });
        priceButton_->Init(upgrade, contexts());
        const UiColorConfig& colors = GetCurrentColorConfig(game);
        priceButton_->SetColors(colors.ButtonActive, colors.UiBackground);
        const GameEntity* story = TryGetGameModeEventEntity(game, GameMode::EventStory);
        // In a story the food row takes its name and picture from the event; the other rows keep
        // those of the scene.
        if (story && statType_ == StatType::FoodProduction)
            ShowFood(game.eventConfigs()->GetStory(story->eventName()).InstancedEventConfig);
        Update();
    }
    void ShowLevel(int32_t level)
    {
        // A rise alone is celebrated. When the level falls, say from 12 to 0, the texts change and
        // shownLevel_ follows, so the next purchase is noticed again.
        const bool isBought = level > shownLevel_;
        Update();
        shownLevel_ = level;
        if (isBought) Celebrate();
    }

    /// Starts again with each level while the button is held.
    void Celebrate()
    {
        constexpr float kSeconds = 0.35f;
        AudioHelper::PlaySfx(contexts().game.audioConfig()->SfxConfig.CardUpgrade, 0.5f);
        // The start values are set outright, so a run that interrupts another begins from the same
        // picture and still ends at scale 1 without a flash.
        flash_->color.a = 0.45f;
        value_->object().SetScale(1.5f);
        cell_->SetScale(1.2f);
        celebration_ = host::Sequence(object())
                           .Append(host::FadeTo(*flash_, 0, kSeconds))
                           .Join(host::ScaleTo(value_->object(), 1, kSeconds).With(host::Ease::OutBack))
                           .Join(host::ScaleTo(*cell_, 1, kSeconds).With(host::Ease::OutBack));
    }

    /// Each event has food of its own.
    void ShowFood(const InstancedEventConfig& event)
    {
        name_->SetText(Translate("General", "XProduction", event.EventFoodName.Text()));
        icon_->sprite = event.CoinSpriteConfig.Food;
    }
    void Update()
    {
        if (!upgrade_) return;
        const GameContext& game = contexts().game;
        const int32_t level = upgrade_->level();
        level_->SetText(Translate("General", "Level", level));
        value_->SetText(Format(GetStatNode(game, {statType_})->baseValue()));
        // Computed for level + 1, because the stat node read above holds the present value.
        nextValue_->SetText(Format(GetUpgradeBaseValue(game, statType_, level + 1)));
    }
    std::string Format(double value) const
    {
        const std::string number = showAsInt_ ? FormatMultiplier(value, 0) : FormatMultiplier3(value);
        return perSecond_ ? number + "/" + Translate("General", "SecondsAbbr") : number;
    }

    host::Child<host::Text> level_{*this, "LevelText"};
    host::Child<host::Text> value_{*this, "ValueText"};
    host::Child<host::Text> nextValue_{*this, "NextValueText"};
    host::Child<host::Text> name_{*this, "NameText"};
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<PriceButtonView> priceButton_{*this, "PriceButton"};
    host::Child<ClickHelperView> clickHelper_{*this, "PriceButton"};
    host::Child<host::Graphic> flash_{*this, "Flash"};
    host::Child<host::Object> cell_{*this, "Cell"};
    Motion celebration_;
    int32_t shownLevel_ = 0;
    StatType statType_{};
    bool showAsInt_ = false;
    bool perSecond_ = false;
    GameEntityRef upgrade_;
};

/// Tells a player who taps again and again that the button can be held.
class HoldToUpgradeHintUiView final : public UiPrismView {
    static constexpr int kClicksToShowHint = 3;
    static constexpr int kUpgradesLeftToShowHint = 5;

    void Setup() override
    {
        GameEntity& upgrade = *contexts().game.GetEntityWithUpgradeStat(StatType::FoodProduction);
        upgrade_ = upgrade;
        // Coins may arrive after the third tap, so gaining affordability checks again; losing it
        // takes the hint away.
        Listen<IAffordableListener>(upgrade, [this] { Check(); });
        Listen<IAffordableRemovedListener>(upgrade, [this] {
            // Deactivated after the fade and not before, or the fade would not be seen. Until then
            // isActive() also keeps Check from showing the hint again.
            if (hint_->isActive()) Fade(0, 0.5f).OnComplete([this] { hint_->SetActive(false); });
        });
        button_->AddClickListener([this] {
            ++clicks_;
            Check();
        });
        // The click listener counts the repeats of a held button too. This takes them off again,
        // so two taps and a hold with ten repeats leave clicks_ at 2.
        clickHelper_->OnFakeClick = [this] { --clicks_; };
    }

    void Check()
    {
        // The count is not reset, so after three taps the hint can come back whenever the other
        // conditions hold.
        if (clicks_ < kClicksToShowHint || hint_->isActive() || !upgrade_) return;
        if (GetCurrencyAmountOwned(contexts().game, CurrencyType::Coins) < GetUpgradeCost()) return;
        hint_->SetActive(true);
        hintGroup_->alpha = 0;
        hint_->SetScale(0.5f);
        Fade(1, 1);
    }
    double GetUpgradeCost() const
    {
        double cost = 0;
        // Adds the prices from the present level on: at level 7 those for levels 7 to 11. The hint
        // thus appears when five upgrades in a row can be paid.
        for (int32_t i = 0; i < kUpgradesLeftToShowHint; ++i)
            cost += GetUpgradePrice(contexts().game, StatType::FoodProduction, upgrade_->level() + i);
        return cost;
    }
    host::Tween& Fade(float alpha, float scale)
    {
        // Held in a member so that a new fade takes the place of the running one, and returned so
        // that the caller can add what happens at its end.
        fade_ = host::Sequence(object())
                    .Append(host::FadeTo(*hintGroup_, alpha, 0.1f))
                    .Join(host::ScaleTo(*hint_, scale, 0.1f));
        return fade_;
    }

    host::Child<PrismButton> button_{*this, "PriceButton"};
    host::Child<ClickHelperView> clickHelper_{*this, "PriceButton"};
    host::Child<host::Object> hint_{*this, "Hint"};
    host::Child<host::CanvasGroup> hintGroup_{*this, "Hint"};
    GameEntityRef upgrade_;
    int clicks_ = 0; // real ones: those of a held button are subtracted
    Motion fade_;
};

HOST_BEHAVIOUR(StatUpgradeUiView);
HOST_BEHAVIOUR(HoldToUpgradeHintUiView);

} // namespace
