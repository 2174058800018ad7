// Story evolve: the page of the next age inside a story, where it costs no coins, but needs a victory over the present
// age.

#include "ages/age_picture.h"
#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "currency/inline_sprites.h"
#include "events/views/event_view.h"
#include "ui/colors.h"
#include "unlocks/unlocks.h"

namespace {

// The page is filled once, in Setup, from the state of the game at that moment; nothing is
// watched. It shows either the step to the next age or, in the last one, the present age alone.
class EventStoryEvolveUiView final : public EventUiView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const AgeConfig& age = GetCurrentPlayerAgeConfig(game);
        currentAgeImage_->Show(age);
        currentAgeName_->SetText(age.Name.Text());
        nextStep_->SetActive(HasNextAge(game));
        lastAge_->SetActive(!HasNextAge(game));
        if (HasNextAge(game))
            ShowNextStep(game);
        else
            currentAge_->SetAnchoredPosition({0, currentAge_->anchoredPosition().y});
    }

    void ShowNextStep(const GameContext& game)
    {
        // The index past the present age is valid only because Setup calls this after HasNextAge.
        const AgeConfig& next = GetAgeConfig(game, game.currentTimeLine(), game.currentAge() + 1);
        nextAgeImage_->Show(next);
        nextAgeName_->SetText(next.Name.Text());
        description_->SetText(Translate("Timelines", "EvolutionDescriptionBattlesReset",
                                        StoryConfigOf(*event()).InstancedEventConfig.EventCurrencyName.Text()));

        const int32_t trophies = game.eventConfigs()->EventVanguardLeaguesConfig.TrophiesForStoryEventEvolve;
        // Trophies are promised only if the leagues are unlocked and the player can earn some at
        // present.
        reward_->SetActive(IsFeatureUnlocked(game, Features::VanguardLeagues) && CanEarnTrophies(contexts()));
        // Ages count from 0, and the reward grows by the configured amount with each: with 5 in
        // the config, age 0 brings 5 trophies and age 2 brings 15.
        rewardText_->SetText(InlineSprites::Trophy + std::to_string(trophies * (game.currentAge() + 1)));

        // The furthest battle must lie beyond the present age. In age 0 with maxBattle 0 the
        // button is inactive and the text asks for battle 1; with maxBattle 1 the way is open.
        const bool canEvolve = game.currentAge() < game.maxBattle();
        const UiColorConfig& colors = GetCurrentColorConfig(game);
        winBattleText_->SetText(canEvolve ? "" : Translate("Events", "WinBattleX", game.currentAge() + 1));
        claimButtonImage_->color = canEvolve ? colors.ButtonActive : colors.UiBackground;
        claimButton_->SetInteractable(canEvolve);
        claimButton_->AddClickListener([this] {
            // Locked before the claim is set, so that a second tap does not claim again. The tap
            // only marks the Evolve entity; the age is not changed here.
            claimButton_->SetInteractable(false);
            contexts().game.GetEntityWithFeature(Features::Evolve)->isClaim(true);
            contexts().audio.CreateEntity().AddHapticFeedback(HapticFeedback::MediumImpact);
        });
    }

    host::Child<host::Object> currentAge_{*this, "CurrentAgeArea"};
    host::Child<AgePicture> currentAgeImage_{*this, "CurrentAgeImage"};
    host::Child<host::Text> currentAgeName_{*this, "CurrentAgeName"};
    host::Child<host::Object> lastAge_{*this, "LastAge"};
    host::Child<host::Object> nextStep_{*this, "NextStep"};
    host::Child<AgePicture> nextAgeImage_{*this, "NextAgeImage"};
    host::Child<host::Text> nextAgeName_{*this, "NextAgeName"};
    host::Child<host::Text> description_{*this, "Description"};
    host::Child<host::Object> reward_{*this, "Reward"};
    host::Child<host::Text> rewardText_{*this, "RewardText"};
    host::Child<PrismButton> claimButton_{*this, "ClaimButton"};
    host::Child<host::Image> claimButtonImage_{*this, "ClaimButton/Face"};
    host::Child<host::Text> winBattleText_{*this, "WinBattleText"};
};

HOST_BEHAVIOUR(EventStoryEvolveUiView);

} // namespace
