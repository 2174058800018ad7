/*
 * Decides when the season's button stands on the home screen and runs that button. Changes of
 * battle, event, game mode, main screen or tracks all lead to `UpdateBubble`, which asks
 * `IsBubbleDue` about the present state and creates or destroys the one bubble, so the order of
 * the changes doesn't matter. The button passes skull changes to its `SkullCounter`, which calls
 * back to show the progress or to flash. A separate system closes the season's panel when a season
 * ends.
 */
#include "season/views/bubble.h"

#include "app/game_mode.h"
#include "calendar/events.h"
#include "calendar/season_look.h"
#include "config/event_configs.h"
#include "currency/inline_sprites.h"
#include "events/panels.h"
#include "events/views/event_view.h"
#include "home/navigation.h"
#include "season/season.h"
#include "season/views/skull_counter.h"
#include "ui/unique_views.h"

namespace {

constexpr char kBubble[] = "SlayerSeasonEventBubble";

bool IsBubbleDue(Contexts& contexts)
{
    return IsSlayerSeasonEventActiveAndEnabled(contexts.game) && IsGameMode(contexts.game, GameMode::Normal) &&
           !contexts.game.isActiveBattle() && IsMainScreenTypeOpen(contexts.ui, MainScreenType::Home);
}

// Can be called as often as needed: a bubble that is due and already stands is left alone, so its
// running animations aren't cut off.
void UpdateBubble(Contexts& contexts)
{
    if (!IsBubbleDue(contexts)) return TryDestroyUniqueView(contexts.ui, kBubble);
    if (GetUniqueView(contexts.ui, kBubble)) return;
    UiEntity& bubble = contexts.ui.CreateEntity();
    bubble.isUniqueView(true);
    AddPrefab(bubble, kBubble, GetTopRightParent(contexts.ui));
}

struct SlayerSeasonEventClosePanelOnEndedSystem final : SeasonEndReaction {
    using SeasonEndReaction::SeasonEndReaction;
    void End(GameEntity&) override { TryCloseUniqueView(ui, EventPanels::Season); }
};

class SlayerSeasonEventButtonView final : public MainGameEventButtonView {
public:
    SlayerSeasonEventButtonView() : MainGameEventButtonView(EventNames::SlayerSeason) {}

private:
    void Describe(host::Fields& f) override { f("TierIncreaseColor", tierIncreaseColor_); }
    void Setup() override
    {
        flash_->object().SetSiblingIndex(0); // behind the number
        MainGameEventButtonView::Setup();
        // Whether the panel covers the button depends on which views are open, so both opening and
        // closing have to refresh it.
        Watch<IAnyOpenListener, IAnyOpenRemovedListener>([this] { Refresh(); });
    }

    void OpenEvent(GameEntity& season) override
    {
        OpenEventPanel(contexts().ui, season);
        if (TakeFirstSeasonInfo(contexts().game, season)) OpenUniqueView(contexts().ui, "SlayerSeasonInfoUiView");
    }
    /// While the panel is open, the skulls fly to its counter.
    void UpdateUi(GameEntity& season) override
    {
        const bool isCovered = FindOpenView(contexts().ui, EventPanels::Season);
        particles_->SetActive(!isCovered);
        icon_->sprite = GetSeasonalSlayerSeasonConfig(contexts().game).EventIcon;
        // While the panel is open the counter isn't updated and keeps its old progress. The
        // refresh on closing then passes it the new one.
        if (!isCovered) skulls_.Update(object(), season);
    }

    // After the last tier there is no next goal to show, so the whole chip is hidden.
    void Show(const TierProgress& progress)
    {
        counterChip_->SetActive(!progress.isLast);
        counter_->SetText(InlineSprites::GetSkullSprite(contexts().game) + " " + FormatTierProgress(progress));
    }
    // The chip bounces while the colour fades in, then the colour fades out, so the flash lasts
    // twice `kTierSeconds`.
    void Flash()
    {
        flash_->color = tierIncreaseColor_;
        // Starts transparent whatever alpha the configured colour has; otherwise the first fade
        // would begin with a jump.
        flash_->color.a = 0;
        flashing_ = host::Sequence(object())
                        .Append(host::FadeTo(*flash_, 1, SkullCounter::kTierSeconds))
                        .Join(host::PunchScale(*counterChip_, 0.2f, SkullCounter::kTierSeconds, 4))
                        .Append(host::FadeTo(*flash_, 0, SkullCounter::kTierSeconds));
    }

    host::Child<host::Object> particles_{*this, "Particles"};
    host::Child<host::Image> flash_{*this, "Counter/Flash"};
    host::Color tierIncreaseColor_;
    Motion flashing_;
    // The callbacks hold `this` and use the children above, so the counter must not outlive the
    // view.
    SkullCounter skulls_{{0.95f, [this](const TierProgress& progress) { Show(progress); }, [this] { Flash(); }}};
};

HOST_BEHAVIOUR(SlayerSeasonEventButtonView);

} // namespace

void AddSeasonBubbleSystems(ecs::Feature& season, Contexts& contexts)
{
    using Is = GameMatcher;
    const ecs::Matcher& screen = UiMatcher::MainScreenType();
    const auto update = UpdateBubble; // after each of these changes, the same rule decides whether there is a bubble
    // The names tell the usual effect, but each of these calls can create as well as destroy. A
    // change back to the normal game mode, for example, brings the bubble back through a system
    // with "Destroy" in its name.
    season.AddNamed<GameCall>("SlayerSeasonEventBubbleDestroyOnBattleSystem", contexts, update,
                              Gained(Is::ActiveBattle()));
    season.AddNamed<GameCall>("SlayerSeasonEventBubbleDestroyOnEventEndedSystem", contexts, update,
                              Removed(Is::ActiveEvent()));
    season.AddNamed<GameCall>("SlayerSeasonEventBubbleDestroyOnGameModeChangeSystem", contexts, update,
                              Gained(Is::GameMode()));
    // Both the removal and the gain of the screen type are watched, so that the bubble goes when
    // the home screen is left and comes when it is entered.
    season.AddNamed<UiCall>("SlayerSeasonEventBubbleDestroyOnMainScreenSwitchSystem", contexts, update,
                            Removed(screen));
    season.AddNamed<UiCall>("SlayerSeasonEventBubbleCreateOnMainScreenSystem", contexts, update, Gained(screen));
    // A season that is unlocked while it runs gets its tracks only then.
    season.AddNamed<GameCall>("SlayerSeasonEventBubbleCreateOnActiveEventSystem", contexts, update,
                              Gained(Is::ActiveEvent()), Gained(Is::RewardTracks()));
    season.Add<SlayerSeasonEventClosePanelOnEndedSystem>(contexts);
}
