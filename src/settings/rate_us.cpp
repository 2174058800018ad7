/*
 * Asks for a rating after early victories and records the answer. A won battle raises the
 * isOpenRateUs flag, and a home screen reaction uses it up by opening one of two panels. In the
 * newer panel five stars lead to Rate, fewer to a written opinion sent through
 * SubmitFeedbackAsync. Going to rate sets isRated, which a last reaction stores as HasRated, and
 * that ends the asking. The tracked panels share a base that reports how they ended.
 */
#include "settings/rate_us.h"

#include "analytics/tracking_service.h"
#include "app/device.h"
#include "app/game_mode.h"
#include "app/translate.h"
#include "app/version.h"
#include "ecs/bases.h"
#include "home/home_screen.h"
#include "host/device.h"
#include "host/log.h"
#include "host/widgets/input_field.h"
#include "host/widgets/text.h"
#include "host/world/puppet.h"
#include "platform/remote_config.h"
#include "savegame/records/savegame.h"
#include "settings/feedback.h"
#include "ui/button.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

void OpenRateUsPanel(Contexts& contexts)
{
    AwaitTurn(OpenUniqueView(contexts.ui, ShouldShowNewPanel(contexts) ? "RateTheGameView" : "RateUsView"));
}

struct TriggerRateUsSystem final : GameReaction {
    explicit TriggerRateUsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::MaxBattleInTimeline())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        if (!game.isBattleWon() || !IsGameMode(game, GameMode::Normal)) return false;
        const int32_t timeline = game.currentTimeLine(), battle = entity.maxBattleInTimeline();
        // True for battles 1 and 2 of timeline 0 and for battle 1 of timeline 1, so a player who
        // hasn't rated can be asked again.
        const bool isEarly = (timeline <= 1 && battle == 1) || (timeline == 0 && battle == 2);
        return isEarly && !game.gameSavegame()->RateUsSavegame.HasRated;
    }
    void Execute(GameEntities) override { ui.isOpenRateUs(true); }
};

struct OpenRateUsPanelSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        if (!ui.isOpenRateUs()) return;
        OpenRateUsPanel(contexts);
        // Lowered after opening, or the next run of this system would open the panel again.
        ui.isOpenRateUs(false);
    }
};

struct RateUsSavegameSystem final : UiReaction {
    explicit RateUsSavegameSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Rated())) {}
    // Follows from going to rate, whatever happens there. One to four stars don't lead here, so
    // such a player may be asked again.
    void Execute(UiEntities) override { game.gameSavegame()->RateUsSavegame.HasRated = true; }
};

/// Reports one outcome for each time that it was opened.
class RatingPanel : public UiPrismView {
protected:
    /// Without an outcome the next panel reports it.
    void Finish(std::optional<RatingInteraction> outcome)
    {
        // Set before the view closes, because Cleanup reports a cancel for a panel that is still
        // untracked.
        isTracked_ = true;
        entity().isOpen(false);
        if (outcome) contexts().service.trackingService()->TrackRating(*outcome);
    }

private:
    void Cleanup() override
    {
        // Still untracked when the panel closes without Finish. The service is checked because it
        // may be absent by then.
        if (!isTracked_ && contexts().service.hasTrackingService())
            contexts().service.trackingService()->TrackRating(RatingInteraction::Cancel);
    }
    bool isTracked_ = false;
};

void GoAndRate(UiContext& ui)
{
    Rate();
    ui.isRated(true);
}

class RateTheGameView final : public RatingPanel {
    void Setup() override
    {
        stars5Text_->SetText("5 " + Translate("Settings/Stars"));
        stars1to4Text_->SetText("1-4 " + Translate("Settings/Stars"));
        stars5_->AddClickListener([this] {
            Finish(RatingInteraction::FiveStars);
            GoAndRate(contexts().ui);
        });
        stars1to4_->AddClickListener([this] {
            // Reports nothing here, so the answer isn't counted twice: OpinionView reports
            // OneToFourStars on submit, or Cancel when closed.
            Finish({});
            OpenUniqueView(contexts().ui, "OpinionView");
        });
    }

    host::Child<PrismButton> stars5_{*this, "Stars5"};
    host::Child<PrismButton> stars1to4_{*this, "Stars1to4"};
    host::Child<host::Text> stars5Text_{*this, "Stars5/Label"};
    host::Child<host::Text> stars1to4Text_{*this, "Stars1to4/Label"};
};

class OpinionView final : public RatingPanel {
    void Setup() override
    {
        submitButton_->AddClickListener([this] {
            // Comes before the check for text, so an empty letter still counts as one to four
            // stars but sends nothing.
            Finish(RatingInteraction::OneToFourStars);
            if (field_->text().empty()) return;
            // The continuation captures nothing of the view, which may be gone when the answer
            // arrives.
            SubmitFeedbackAsync(contexts(), field_->text()).Then([](const host::Task<>& sent) {
                if (!sent.isDone()) host::log().Warning("The feedback could not be sent");
            });
        });
        field_->changed().Listen(object(), [this] { placeholder_->SetActive(field_->text().empty()); });
    }
    void OnStart() override { field_->Activate(); }

    host::Child<PrismButton> submitButton_{*this, "SubmitButton"};
    host::Child<host::InputField> field_{*this, "InputField"};
    host::Child<host::Object> placeholder_{*this, "Placeholder"};
};

class RateUsView final : public UiPrismView {
    void Setup() override
    {
        no_->AddClickListener([this] { entity().isOpen(false); });
        rate_->AddClickListener([this] {
            GoAndRate(contexts().ui);
            entity().isOpen(false);
        });
    }

    host::Child<PrismButton> rate_{*this, "Rate"};
    host::Child<PrismButton> no_{*this, "No"};
};

/// The stars bounce in from the left while the drummer drums once.
class RatingFanfare final : public host::Behaviour {
    void OnStart() override
    {
        float wait = 0.1f;
        for (const auto& star : stars_->children()) {
            // Scaled to nothing at once, so no star shows during its wait. The first starts at 0.1
            // seconds, the next at 0.18, the third at 0.26.
            star->SetScale(0);
            host::ScaleTo(*star, 1, 0.35f).With(host::Ease::OutBack).After(wait);
            wait += 0.08f;
        }
        drummer_->Play("attack");
    }

    host::Child<host::Object> stars_{*this, "Stars"};
    host::Child<host::Puppet> drummer_{*this, "Drummer"};
};

HOST_BEHAVIOUR(RateTheGameView);
HOST_BEHAVIOUR(OpinionView);
HOST_BEHAVIOUR(RateUsView);
HOST_BEHAVIOUR(RatingFanfare);

} // namespace

bool ShouldShowNewPanel(const Contexts& contexts)
{
    // A remote version of 1.5 gives true for 1.4 and 1.5 but not for 1.6. If either text can't be
    // parsed, the result is false.
    const auto newest = Version::Parse(contexts.service.remoteConfigService()->data().NewestGameVersion);
    const auto own = Version::Parse(host::device().version);
    return newest && own && *newest >= *own;
}

GameRateUsFeature::GameRateUsFeature(Contexts& contexts)
{
    Add<TriggerRateUsSystem>(contexts);
    Add<OpenRateUsPanelSystem>(contexts);
    Add<RateUsSavegameSystem>(contexts);
}
