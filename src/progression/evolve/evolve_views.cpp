// EvolveUiView: the page of the next age. It leads to the map of all ages.

#include "ages/age_picture.h"
#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/strings.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "config/age_config.h"
#include "config/event_configs.h"
#include "config/evolve_config.h"
#include "currency/currencies.h"
#include "currency/price_button.h"
#include "host/scene/template.h"
#include "host/widgets/graphic.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/colors.h"
#include "ui/unique_views.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

/// What evolving costs and brings. Made again each time it opens.
class EvolveUiView final : public UiPrismView {
    void Describe(host::Fields& f) override { f("HighlightColor", highlightColor_); }

    // Reads the state once and registers no listener of its own, so the choice of buttons and the
    // texts stay as they were when the page opened.
    void Setup() override
    {
        GameContext& game = contexts().game;
        GameEntity& evolve = *game.GetEntityWithFeature(Features::Evolve);
        ShowPrice(game, evolve);
        ShowReward(game);
        ShowAges(game, evolve);
    }

    // Three cases. With a price, the price button shows along with a hint on how to evolve for
    // free. Without one, the free button takes its place. At the last age, neither button shows.
    void ShowPrice(const GameContext& game, GameEntity& evolve)
    {
        const bool isNormal = IsGameMode(game, GameMode::Normal);
        const UiColorConfig& colors = GetCurrentColorConfig(game);
        // Normal mode uses the colour set on this view, and the other modes take theirs from the
        // current colour config.
        const host::Color active = isNormal ? highlightColor_ : colors.ButtonActive;
        buttonObject_->SetActive(evolve.hasPrice() && !evolve.isMaxed());
        freeButton_->object().SetActive(!evolve.hasPrice() && !evolve.isMaxed());
        freeEvolveDescription_->object().SetActive(evolve.hasPrice());
        if (evolve.hasPrice()) {
            priceButton_->Init(evolve, contexts());
            priceButton_->SetColors(active, colors.UiBackground);
            // Ages count from 0 but battles are shown from 1: at age 2 the text names battle 3,
            // the one to win for a free step. The coloured name is then put into the longer
            // sentence.
            const std::string battle = Translate("General", "BattleX", game.currentAge() + 1);
            freeEvolveDescription_->SetText(
                Translate("Timelines", "FreeEvolveBattleX", Colorize(battle, highlightColor_)));
        } else {
            freeButtonBackground_->color = active;
            // There is nothing to pay, so the click sets the claim directly. The price button gets
            // the same entity in `Init` instead. The handler holds on to the entity and not to
            // this view.
            freeButton_->AddClickListener([&evolve] { evolve.isClaim(true); });
        }
    }

    void ShowReward(GameContext& game)
    {
        // Trophies need both the unlocked leagues and the present right to earn them, while
        // potions depend on their unlock alone.
        const bool hasTrophies = IsFeatureUnlocked(game, Features::VanguardLeagues) && CanEarnTrophies(contexts());
        const bool hasPotions = IsFeatureUnlocked(game, Features::BluePotionEvolveReward);
        const bool isNormal = IsGameMode(game, GameMode::Normal);
        const EventVanguardLeaguesConfig& league = game.eventConfigs()->EventVanguardLeaguesConfig;
        rewardText_->SetText(FormatSkillPotions(game.evolveConfig()->SkillPotionsOnEvolve));
        rewardText2_->SetText(InlineSprites::Trophy +
                              std::to_string(isNormal ? league.TrophiesForNormalEvolve
                                                      : league.TrophiesForStoryEventEvolve * (game.currentAge() + 1)));
        rewardText_->object().SetActive(hasPotions);
        rewardText2_->object().SetActive(hasTrophies);
        // Parent of both lines, so it overrides their own switches: outside normal mode neither is
        // visible. In normal mode one kind of reward is enough to show it.
        reward_->SetActive((hasTrophies || hasPotions) && isNormal);
    }

    void ShowAges(GameContext& game, const GameEntity& evolve)
    {
        const AgeConfig& current = GetCurrentPlayerAgeConfig(game);
        currentAgeImage_->Show(current);
        currentAgeName_->SetText(current.Name.Text());
        // Must leave before the next age is looked up, because after the last one there is no
        // config at `currentAge() + 1`. The picture of the next age then stays as the template has
        // it.
        if (evolve.isMaxed()) {
            description_->SetText(Translate("Timelines", "NewEvolutionsSoon"));
            nextAgeName_->SetText(Translate("Timelines", "Unknown"));
            return;
        }
        const AgeConfig& next = GetAgeConfig(game, game.currentTimeLine(), game.currentAge() + 1);
        nextAgeImage_->Show(next);
        nextAgeName_->SetText(next.Name.Text());
        // With this rune applied the battles aren't reset, so the text that warns of the reset
        // would be wrong. Both texts take the word for coins as their argument.
        const bool keepsBattles = IsRuneApplied(game, RuneType::NoBattleReset);
        description_->SetText(Translate("Timelines",
                                        keepsBattles ? "EvolutionDescription" : "EvolutionDescriptionBattlesReset",
                                        Translate("General", "Coins")));
    }

    host::Child<host::Object> buttonObject_{*this, "ButtonObject"};
    host::Child<PriceButtonView> priceButton_{*this, "ButtonObject/PriceButtonView"};
    host::Child<PrismButton> freeButton_{*this, "FreeButton"};
    host::Child<host::Graphic> freeButtonBackground_{*this, "FreeButton/Face"};
    host::Child<host::Text> freeEvolveDescription_{*this, "FreeEvolveDescription"};
    host::Child<AgePicture> currentAgeImage_{*this, "CurrentAgeImage"};
    host::Child<host::Text> currentAgeName_{*this, "CurrentAgeName"};
    host::Child<AgePicture> nextAgeImage_{*this, "NextAgeImage"};
    host::Child<host::Text> nextAgeName_{*this, "NextAgeName"};
    host::Child<host::Text> description_{*this, "Description"};
    host::Child<host::Object> reward_{*this, "Reward"};
    host::Child<host::Text> rewardText_{*this, "Reward/RewardText"};
    host::Child<host::Text> rewardText2_{*this, "Reward/RewardText2"};
    // In normal mode it colours the active button; in every mode it marks the battle within the
    // hint.
    host::Color highlightColor_;
};

/// All ages of the timeline in a row: those that the player has reached, and locks for the others. A tap opens the map.
class EvolveMapOpenView final : public UiPrismView {
    // Built once from the current state, without listening for a new age.
    void Setup() override
    {
        // Adds no animation to the map, so the map stands still at the present age and its button
        // merely closes it.
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, "EvolveMapUiView"); });
        // Removes what the template may hold, so that there is exactly one step for each age.
        steps_->DestroyChildren();
        const GameContext& game = contexts().game;
        for (int32_t age = 0; age < int32_t(GetCurrentTimeLineConfig(game).Ages.size()); ++age) {
            host::Object& step = host::Instantiate(*host::FindTemplate("EvolveMapStep"), steps_.get());
            // The present age counts as reached: at age 2 of a timeline with 5 ages, three steps
            // are reached and two are locked.
            const bool isReached = age <= game.currentAge();
            step.GetChild("Reached").SetActive(isReached);
            step.GetChild("Locked").SetActive(!isReached);
        }
    }

    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Object> steps_{*this, "Button/Steps"};
};

HOST_BEHAVIOUR(EvolveUiView);
HOST_BEHAVIOUR(EvolveMapOpenView);

} // namespace
