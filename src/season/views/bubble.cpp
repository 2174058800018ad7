#include "season/views/bubble.h"

#include "app/game_mode.h"
#include "currency/inline_sprites.h"
#include "events/event_configs.h"
#include "events/events.h"
#include "events/panels.h"
#include "events/views/event_view.h"
#include "home/navigation.h"
#include "season/season.h"
#include "season/season_look.h"
#include "season/views/skull_counter.h"
#include "ui/unique_views.h"

namespace {

constexpr char kBubble[] = "SlayerSeasonEventBubble";

bool isBubbleDue(Contexts& contexts)
{
    return IsSlayerSeasonEventActiveAndEnabled(contexts.game) && IsGameMode(contexts.game, GameMode::Normal) &&
           !contexts.game.isActiveBattle() && IsMainScreenTypeOpen(contexts.ui, MainScreenType::Home);
}

void UpdateBubble(Contexts& contexts)
{
    if (!isBubbleDue(contexts)) return TryDestroyUniqueView(contexts.ui, kBubble);
    if (GetUniqueView(contexts.ui, kBubble)) return;
    UiEntity& bubble = contexts.ui.CreateEntity();
    bubble.isUniqueView(true);
    AddPrefab(bubble, kBubble, GetTopRightParent(contexts.ui)).SetSiblingIndex(0);
}

struct SlayerSeasonEventBubbleSystem final : GameReaction {
    explicit SlayerSeasonEventBubbleSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::ActiveBattle()), Gained(GameMatcher::GameMode()),
                       AddedOrRemoved(GameMatcher::ActiveEvent()), Gained(GameMatcher::RewardTracks()))
    {}
    void Execute(GameEntities) override { UpdateBubble(contexts); }
};

struct SlayerSeasonEventBubbleOnMainScreenSystem final : UiReaction {
    explicit SlayerSeasonEventBubbleOnMainScreenSystem(Contexts& all)
        : UiReaction(all, Gained(UiMatcher::MainScreenType()))
    {}
    void Execute(UiEntities) override { UpdateBubble(contexts); }
};

struct SlayerSeasonEventClosePanelOnEndedSystem final : SeasonEndReaction {
    using SeasonEndReaction::SeasonEndReaction;
    void End(GameEntity&) override { TryDestroyUniqueView(ui, EventPanels::Season); }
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
        Watch<IAnyOpenListener, IAnyOpenRemovedListener>([this] { Refresh(); });
    }
    void Cleanup() override
    {
        MainGameEventButtonView::Cleanup();
        skulls_.Stop();
    }

    void OpenEvent(GameEntity& season) override
    {
        OpenEventPanel(contexts().ui, season);
        if (TakeFirstSeasonInfo(contexts().game, season)) OpenUniqueView(contexts().ui, "SlayerSeasonInfoUiView");
    }
    /// While the panel is open, the skulls fly to its counter.
    void UpdateUi(GameEntity& season) override
    {
        const UiEntity* panel = GetUniqueView(contexts().ui, EventPanels::Season);
        const bool isCovered = panel && panel->isOpen();
        particles_->SetActive(!isCovered);
        icon_->sprite = GetSeasonalSlayerSeasonConfig(contexts().game).EventIcon;
        if (!isCovered) skulls_.Update(object(), season);
    }

    void Show(const TierProgress& progress)
    {
        counterChip_->SetActive(!progress.isLast);
        counter_->SetText(InlineSprites::GetSkullSprite(contexts().game) + " " + FormatTierProgress(progress));
    }
    void Flash()
    {
        flash_->color = tierIncreaseColor_;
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
    SkullCounter skulls_{{0.95f, [this](const TierProgress& progress) { Show(progress); }, [this] { Flash(); }}};
};

HOST_BEHAVIOUR(SlayerSeasonEventButtonView);

} // namespace

void AddSeasonBubbleSystems(ecs::Feature& season, Contexts& contexts)
{
    season.Add<SlayerSeasonEventBubbleSystem>(contexts);
    season.Add<SlayerSeasonEventBubbleOnMainScreenSystem>(contexts);
    season.Add<SlayerSeasonEventClosePanelOnEndedSystem>(contexts);
}
