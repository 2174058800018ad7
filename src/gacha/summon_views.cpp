// Views of summoning: packages, the summoning level and its odds.

#include "app/feature_names.h"
#include "config/card_collection_config.h"
#include "config/relic_collection_config.h"
#include "currency/price_button.h"
#include "gacha/item_view.h"
#include "gacha/odds.h"
#include "ui/default_colors.h"

namespace {

// Only these three types have a summoning feature here. Any other, companions included, throws, so
// views that call this can't be used for them.
GameEntity& SummoningOf(GameContext& game, GachaType type)
{
    if (type == GachaType::Cards) return *game.GetEntityWithFeature(Features::CardSummoning);
    if (type == GachaType::Skills) return *game.GetEntityWithFeature(Features::SkillSummoning);
    if (type == GachaType::Relics) return *game.GetEntityWithFeature(Features::RelicSummoning);
    throw host::ArgumentOutOfRangeError("type");
}

class SummonPackageUiView final : public GachaItemView {
    void Setup() override
    {
        price_->Init(item(), contexts());
        description_->SetText(Description(int32_t(item().rewardAmount())));
        GameEntity& summoning = SummoningOf(contexts().game, item().gachaType());
        // Both watches below share this function. It works out the whole state from the two
        // entities each time, so it doesn't matter which of them changed or in what order.
        const auto show = [this, &summoning] {
            // Either the summoning or the package itself can end the sale. The price and the maxed
            // sign exclude each other, so exactly one of them is switched on.
            const bool isMaxed = summoning.isPotentialToMax() || item().isMaxed();
            object().SetActive(!item().isHidden());
            price_->object().SetActive(!isMaxed);
            maxed_->SetActive(isMaxed);
            // Both must be in the tutorial: the summoning as a whole, and this package as the one
            // to point at.
            tutorialIndicator_->SetActive(summoning.isTutorial() && item().isTutorial());
        };
        // A flag reports its setting and its removal through separate listeners, so both are
        // named; with only one, the view would keep an outdated state.
        Watch<ITutorialListener, ITutorialRemovedListener, IMaxedListener, IMaxedRemovedListener, IHiddenListener,
              IHiddenRemovedListener>(item(), show);
        Watch<IPotentialToMaxListener, IPotentialToMaxRemovedListener, ITutorialListener, ITutorialRemovedListener>(
            summoning, show);
    }
    // Whatever is neither cards nor skills is called relics. SummoningOf throws for the types to
    // which that wouldn't apply.
    std::string Description(int32_t amount) const
    {
        if (item().gachaType() == GachaType::Cards) return Translate("Cards", "XCards", amount);
        if (item().gachaType() == GachaType::Skills) return Translate("Skills", "XSkills", amount);
        return Translate("Relics", "XRelics", amount);
    }
    host::Child<PriceButtonView> price_{*this, "PriceButton"};
    host::Child<host::Text> description_{*this, "Description"};
    host::Child<host::Object> maxed_{*this, "Maxed"};
    host::Child<host::Object> tutorialIndicator_{*this, "TutorialIndicator"};
};

/// While there is no package to buy, the list gets the space of their panel.
class SummonAreaUiView final : public host::Behaviour, public host::ILateFrame {
    void OnLateFrame() override
    {
        // This is asked in each frame because the packages switch themselves on and off in their
        // own views. Without children the answer is no, and the area is hidden.
        area_->SetActive(std::ranges::any_of(packages_->children(), &host::Object::isActive));
    }
    host::Child<host::Object> area_{*this, "TotalSummonArea"};
    host::Child<host::Object> packages_{*this, "SummonParent"};
};

/// The progress to the next summoning level. Cards show it from level 2 on.
class SummonLevelProgressUiView final : public UiPrismView {
    void Describe(host::Fields& fields) override { fields("Type", type_); }
    void Setup() override
    {
        GameEntity& summoning = SummoningOf(contexts().game, type_);
        // The count, its maximum and the level are all watched, since a new level can change the
        // bar as well as the number.
        Watch<ICountListener, IMaxCountListener, ILevelListener>(summoning, [this, &summoning] {
            ShowProgress(*bar_, summoning);
            level_->SetText(summoning.level());
            // At level 1 the cards hide this part, while skills and relics show it from the start.
            parent_->SetActive(type_ != GachaType::Cards || summoning.level() > 1);
        });
    }
    host::Child<host::Object> bar_{*this, "SummonProgress"};
    host::Child<host::Text> level_{*this, "SummonLevel"};
    host::Child<host::Object> parent_{*this, "LevelParent"};
    GachaType type_ = GachaType::Cards;
};

/// The odds of every summoning level, beginning with the player's.
class SummonLevelInfoUiView final : public UiPrismView {
    void Describe(host::Fields& fields) override { fields("Type", type_)("Prefab", row_); }
    void Setup() override
    {
        // The level is read when the button is clicked, so each click goes one step from what is
        // on display then.
        previous_->AddClickListener([this] { Show(shown_ - 1); });
        next_->AddClickListener([this] { Show(shown_ + 1); });
        Show(reached());
    }
    // This is read from the game on each call and not kept, so a level gained while the view is
    // open counts from the next Show on.
    int32_t reached() const { return SummoningOf(contexts().game, type_).level(); }
    void Show(int32_t level)
    {
        const GameContext& game = contexts().game;
        // Each type other than Cards reads the relic sheet.
        const SummonSheetConfig& sheet = type_ == GachaType::Cards
                                             ? game.cardCollectionConfig()->SummonCardsSheetConfig
                                             : game.relicCollectionConfig()->SummonRelicsSheetConfig;
        // The limits are applied here, so callers may pass a level just outside them: with 10
        // levels, 0 becomes 1 and 11 becomes 10. What follows uses the limited value, so this must
        // come first.
        shown_ = std::clamp(level, 1, sheet.GetMaxLevel());
        // At either end the button that would lead further is switched off; with a single level
        // both are.
        Enable(*previous_, shown_ > 1);
        Enable(*next_, shown_ < sheet.GetMaxLevel());
        level_->SetText(Translate("General", "Level", shown_));
        // White marks the level the player has reached, and grey the ones they are only looking
        // at.
        level_->color = shown_ == reached() ? DefaultColors::White : DefaultColors::LightGrey;
        ShowOdds(*rows_, row_, sheet.GetPercentages(shown_));
    }
    static void Enable(PrismButton& button, bool isOn)
    {
        button.SetInteractable(isOn);
        // The button's object needs a CanvasGroup of its own, since the fading covers the button
        // with all that is on it.
        button.object().get<host::CanvasGroup>()->alpha = isOn ? 1 : 0.5f;
    }

    host::Child<PrismButton> previous_{*this, "PreviousButton"};
    host::Child<PrismButton> next_{*this, "NextButton"};
    host::Child<host::Text> level_{*this, "Level"};
    host::Child<host::Object> rows_{*this, "Odds"};
    GachaType type_ = GachaType::Cards;
    std::string row_;
    int32_t shown_ = 1;
};

HOST_BEHAVIOUR(SummonPackageUiView);
HOST_BEHAVIOUR(SummonAreaUiView);
HOST_BEHAVIOUR(SummonLevelProgressUiView);
HOST_BEHAVIOUR(SummonLevelInfoUiView);

} // namespace
