// League views: its button, its crest, its results and the step to another league.

#include "app/translate.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "currency/counters.h"
#include "currency/currencies.h"
#include "events/boards/board_views.h"
#include "events/leagues/league_rewards.h"
#include "events/leagues/leagues.h"
#include "savegame/records/savegame.h"
#include "stats/stat_toasts.h"
#include "ui/animations.h"

namespace {

LeagueType CurrentLeague(const GameContext& game) { return game.gameSavegame()->EventsSavegame.ActiveLeagueType; }

std::string LeagueTitle(const LeagueConfig& league)
{
    return Translate("Events", "XLeague", league.LeagueDisplayName.Text());
}

class VanguardLeaguesEventButtonView final : public MainGameEventButtonView {
public:
    VanguardLeaguesEventButtonView() : MainGameEventButtonView(EventNames::VanguardLeagues) {}

private:
    void Setup() override
    {
        MainGameEventButtonView::Setup();
        // Signing in and signing out are separate events, so both are listened to; with the second
        // missing, the button would keep the look of a signed-in player.
        Watch<IAnyLoggedInListener, IAnyLoggedInRemovedListener, IAnyClientUpdatedRequiredForLeaderboardsListener>(
            [this] { Refresh(); });
    }
    // The entity passed in isn't needed: the popup looks up the league itself and prefers a
    // waiting day's reward to the table.
    void OpenEvent(GameEntity&) override { OpenMostRelevantEventPopup(contexts()); }
    void UpdateUi(GameEntity& league) override
    {
        icon_->sprite = GetEventSprite(league);
        counterChip_->SetActive(CanEarnTrophies(contexts()));
        counter_->SetText(
            FormatValue(contexts().game, GetLeaguesTrophyAmount(GetEventSavegame(league)), CurrencyType::Trophy));
    }
};

/// Crest and name of the league of its board, or of the player's own.
class VanguardLeaguesCurrentLeagueUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const GameEntity* board = entity().eventRefOr(nullptr).get();
        // A board can be without a league type: AddLeagueType leaves it off while last week's
        // result is unclaimed. The league from the savegame stands in until then.
        const LeagueConfig& league =
            GetLeagueConfig(game, board ? board->leagueTypeOr(CurrentLeague(game)) : CurrentLeague(game));
        crest_->sprite = league.LeagueIcon;
        if (name_) name_->SetText(LeagueTitle(league));
    }
    host::Child<host::Image> crest_{*this, "Crest"};
    host::Child<host::Text> name_{*this, "LeagueName", host::kOptional};
};

class VanguardLeaguesRewardUiView final : public BoardResultUiView {
    void Setup() override
    {
        BoardResultUiView::Setup();
        Listen<IAnyGameModeListener>([this] { StayAboveBars(); });
        const GameEntity& result = *event();
        // A result still marked TryClaim keeps the title it already has. Otherwise the title
        // counts whole days from the start of the result's event to its end: from Monday 00:00 to
        // Wednesday 00:00 is day 2.
        if (result.isTryClaim()) return;
        const int day = (result.endTimeRef().EndTimeUtc - result.startTimeRef().StartTimeUtc).days();
        description_->SetText(Translate("Events", "DayXResult", day));
    }
    /// A new game mode makes them again.
    void StayAboveBars()
    {
        // Put off rather than done at once, so that bars made again in answer to the same change
        // are already in place when this object moves behind the last of them.
        host::DelayedCall(object(), 0, [this] { object().SetLastSibling(); });
    }
    host::Child<host::Text> description_{*this, "Ribbon/Title"};
};

class VanguardLeaguesLeagueChangeUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const PastEventSavegame* week = TryGetLastLeaguesPastEventSavegame(game);
        // With no ended week there is nothing to compare, so the view gives itself up before it
        // touches its children.
        if (!week) return entity().isDestroyed(true);
        // The old league comes from the ended week's record, the new one from the savegame, which
        // must already hold the outcome. That is why the system that saves it is added before the
        // one that opens this view. The comparisons below need LeagueType to be ordered from the
        // lowest league to the highest.
        const LeagueType before = week->EventVanguardLeaguesPastSavegame->LeagueType, now = CurrentLeague(game);
        const LeagueConfig& league = GetLeagueConfig(game, now);
        const char* text = now > before   ? "Events/PromotedTextInfo"
                           : now < before ? "Events/DemotedTextInfo"
                                          : "Events/LeagueUnchangedInfo";
        name_->SetText(LeagueTitle(league));
        resultText_->SetText(
            host::Format(Translate(text), GetFinalLeaguesRank(*week), league.LeagueDisplayName.Text()));
        crest_->sprite = league.LeagueIcon;
        gems_->Init(contexts(), nullptr);
        // Only a rise is animated; after a fall or an unchanged league the new crest simply stands
        // there.
        if (now > before) Promote(GetLeagueConfig(game, before));
        LetToastsPlay(contexts().ui, false); // those of the week's badge would cover the crest
    }
    // Undoes what Setup did to the toasts, so they can play again however the view is closed.
    void Cleanup() override
    {
        gems_->Dispose();
        LetToastsPlayAgain(contexts().ui);
    }
    /// The new crest falls onto the old one.
    void Promote(const LeagueConfig& before)
    {
        // The new crest starts at five times its size and shrinks to normal within one second.
        constexpr float kSeconds = 1, kFromScale = 5;
        oldCrest_->sprite = before.LeagueIcon;
        oldCrest_->object().SetActive(true);
        words_->SetActive(false);
        // Starts fully transparent, as the fade below brings it in. Until it lands, the old crest
        // is what the player sees.
        crest_->color.a = 0;
        // Append waits for what came before, Join runs beside the step just appended. So fall and
        // fade share the first second, then the callback hides the old crest, shows the words and
        // celebrates, and at last the punch and the colour of the rays share 0.3 seconds. Moving
        // the callback forward would hide the old crest while the new one is still half
        // transparent.
        promotion_ = host::Sequence(object())
                         .Append(PopInSequence(crest_->object(), kFromScale, 1, kSeconds, host::Ease::InQuint))
                         .Join(host::FadeTo(*crest_, 1, kSeconds).With(host::Ease::InCirc))
                         .Call([this] {
                             oldCrest_->object().SetActive(false);
                             words_->SetActive(true);
                             Celebrate(contexts().game, object());
                         })
                         .Append(host::PunchScale(crest_->object(), 0.12f, 0.3f))
                         .Join(host::ColorTo(*rays_, promotionRays_, 0.3f));
    }
    // Nothing in this class assigns the colour of the rays, so it has to come in through this
    // field.
    void Describe(host::Fields& fields) override { fields("PromotionRays", promotionRays_); }

    host::Child<host::Image> crest_{*this, "Crest"};
    host::Child<host::Image> oldCrest_{*this, "OldCrest"};
    host::Child<host::Image> rays_{*this, "Rays"};
    host::Child<host::Object> words_{*this, "Words"};
    host::Child<host::Text> name_{*this, "Ribbon/Title"};
    host::Child<host::Text> resultText_{*this, "ResultText"};
    host::Child<CurrencyView> gems_{*this, "Gems"};
    host::Color promotionRays_;
    Motion promotion_;
};

HOST_BEHAVIOUR(VanguardLeaguesEventButtonView);
HOST_BEHAVIOUR(VanguardLeaguesCurrentLeagueUiView);
HOST_BEHAVIOUR(VanguardLeaguesRewardUiView);
HOST_BEHAVIOUR(VanguardLeaguesLeagueChangeUiView);

} // namespace
