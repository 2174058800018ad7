/*
 * Offers the next age, or the journey to another timeline, on a button of the home screen, and
 * keeps the badge on it up to date. One feature entity is the shared state: its flags drive the
 * badge, and its base value remembers from where the evolution was opened. Systems write to this
 * entity when ages, locks, affordability or open views change, while the views work out from the
 * game state whether the button shows and which popup it opens. The entity has to be created
 * before any of them runs, because they look it up without a test for null.
 */
#include "progression/evolve/evolve_on_home.h"

#include "ages/ages.h"
#include "analytics/experiments.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "ui/button.h"
#include "ui/notifications.h"
#include "ui/unique_views.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

// The popups that `OpenPopup` can open. Opening one counts as coming from home and settles the
// badge.
constexpr std::string_view kHomePopups[] = {"EvolvePopupUiView", "TimelinePopupUiView", "EventStoryEvolvePopupUiView"};
constexpr std::string_view kHomeOffers[] = {"TimeLineSkipUiView"}; // open by themselves, so the badge stays
constexpr std::string_view kTabViews[] = {"EvolveUiView", "EventStoryEvolveUiView", "TimeLineUiView"};

// A view without a prefab id belongs to no list. Ids must match in full.
bool IsOneOf(std::span<const std::string_view> templateIds, const UiEntity& view)
{
    return view.hasPrefabId() && std::ranges::count(templateIds, view.prefabId()) > 0;
}

/// The feature of the button.
GameEntity& GetHomeFeature(const GameContext& game) { return *game.GetEntityWithFeature(Features::EvolveOnHome); }

// Only here do the reactions to unlocking and affordability touch `Discovered`; at later ages they
// leave it as it is.
bool IsAtVeryFirstAge(const GameContext& game) { return game.currentAge() == 0 && game.currentTimeLine() == 0; }

// The badge pointed to the step that has now been taken. It comes back when a next step becomes
// affordable.
struct EvolveOnHomeEvolveNotificationSystem final : GameReaction {
    explicit EvolveOnHomeEvolveNotificationSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrentAge()))
    {}
    void Execute(GameEntities) override { GetHomeFeature(game).isNotification(false); }
};

struct EvolveOnHomeInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { game.CreateEntity().AddFeature(Features::EvolveOnHome); }
};

struct EvolveSourceScreenSystem final : UiReaction {
    explicit EvolveSourceScreenSystem(Contexts& all) : UiReaction(all, Added(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override
    {
        return IsOneOf(kHomePopups, view) || IsOneOf(kHomeOffers, view) || IsOneOf(kTabViews, view);
    }
    void Execute(UiEntities views) override
    {
        // If several views open together, the last one decides. Whatever isn't a page of the tab
        // counts as home, the offer included. The map itself isn't accepted, so the value survives
        // until its `Continue` reads it.
        GetHomeFeature(game).ReplaceBaseValue(IsOneOf(kTabViews, *views.back()) ? 0 : 1);
    }
};

struct EvolveOnHomeUnlockedSystem final : GameReaction {
    explicit EvolveOnHomeUnlockedSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Locked())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::EvolveTab); }
    void Execute(GameEntities) override
    {
        // Unlocking the tab raises the badge even if the player can't pay for the next age yet.
        GetHomeFeature(game).isNotification(true);
        if (IsAtVeryFirstAge(game)) GetHomeFeature(game).isDiscovered(false);
    }
};

struct EvolveOnHomeAffordableSystem final : GameReaction {
    explicit EvolveOnHomeAffordableSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Affordable())) {}
    // Either step is worth a badge: the next age or the next timeline.
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::Evolve) || IsFeature(entity, Features::TimeLine);
    }
    void Execute(GameEntities) override
    {
        GetHomeFeature(game).isNotification(true);
        // At the very first age, normal mode marks the button as not yet discovered, and the other
        // modes mark it as discovered.
        if (IsAtVeryFirstAge(game)) GetHomeFeature(game).isDiscovered(!IsGameMode(game, GameMode::Normal));
    }
};

struct EvolveOnHomeDiscoverSystem final : UiReaction {
    explicit EvolveOnHomeDiscoverSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsOneOf(kHomePopups, view); }
    void Execute(UiEntities) override
    {
        GameEntity& feature = GetHomeFeature(game);
        // Has to read the badge before the next line clears it. A popup opened without a badge
        // leaves `Discovered` alone.
        if (feature.isNotification()) feature.isDiscovered(true);
        feature.isNotification(false);
    }
};

struct EvolveOnHomeClosePopupSystem final : UiReaction {
    explicit EvolveOnHomeClosePopupSystem(Contexts& all)
        : UiReaction(all, AddedOrRemoved(UiMatcher::MainScreenType()), Added(UiMatcher::EvolveMapAnimation()))
    {}
    // The trigger also fires when the type of the main screen is removed. Such an entity has no
    // type left, so it passes only if it carries the animation of the map.
    bool Accepts(const UiEntity& entity) const override
    {
        return (entity.hasMainScreenType() && entity.mainScreenType() != MainScreenType::Home) ||
               entity.hasEvolveMapAnimation();
    }
    void Execute(UiEntities) override
    {
        // A popup of the home screen must not stay above another main screen, or above the map
        // that shows the new age.
        TryDestroyUniqueView(ui, "EvolvePopupUiView");
        TryDestroyUniqueView(ui, "EventStoryEvolvePopupUiView");
    }
};

/// The button itself: there when the next step can be taken.
class EvolveOnHomeUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        Watch<IPriceListener, IAffordableListener, IAffordableRemovedListener>(
            *game.GetEntityWithFeature(Features::Evolve), [this] { UpdateUi(); });
        Watch<ICompleteListener>(*game.currentTimeLineEntity(), [this] { UpdateUi(); });
        badge_->Init(GetHomeFeature(game));
        button_->AddClickListener([this] { OpenPopup(); });
        Watch<IAnyCurrentAgeListener>([this] { UpdateUi(); });
    }

    void UpdateUi()
    {
        const GameContext& game = contexts().game;
        const GameEntity& evolve = *game.GetEntityWithFeature(Features::Evolve);
        const bool isStory = IsGameMode(game, GameMode::EventStory);
        // Without a price the step is free, but not in an event story: there it has to be
        // affordable.
        const bool canPay = evolve.isAffordable() || (!isStory && !evolve.hasPrice());
        const bool canEvolve = canPay && HasNextAge(game);
        // Needs the opposite of `HasNextAge` from the line above, so at most one of the two
        // contents shows. With neither, the button is hidden.
        const bool canTravel = !isStory && AllMainGameBattlesWon(game) && !HasNextAge(game);
        evolveContent_->SetActive(canEvolve);
        travelContent_->SetActive(canTravel);
        button_->object().SetActive(canEvolve || canTravel);
    }

    // The story has its own popup and is tested first. In the other modes the popup for evolving
    // needs both a next age and a battle still to win; otherwise the one for the timeline opens.
    void OpenPopup()
    {
        const GameContext& game = contexts().game;
        if (IsGameMode(game, GameMode::EventStory))
            OpenUniqueView(contexts().ui, "EventStoryEvolvePopupUiView");
        else if (!HasNextAge(game) || AllMainGameBattlesWon(game))
            OpenUniqueView(contexts().ui, "TimelinePopupUiView");
        else
            OpenUniqueView(contexts().ui, "EvolvePopupUiView");
    }

    host::Child<PrismButton> button_{*this, "Target/Button"};
    host::Child<host::Object> evolveContent_{*this, "Target/Button/EvolveContent"};
    host::Child<host::Object> travelContent_{*this, "Target/Button/TravelContent"};
    host::Child<NotificationView> badge_{*this, "Target/Button/Badge"};
};

/// Shows its target to players inside the experiment once evolution is open, or only to the others.
class EvolveOnHomeActiveUiView final : public UiPrismView {
    void Describe(host::Fields& f) override { f("EnableOnExperimentActive", enableOnExperimentActive_); }
    void Setup() override
    {
        Watch<ILockedRemovedListener>(*contexts().game.GetEntityWithFeature(Features::EvolveTab),
                                      [this] { UpdateUi(); });
        Watch<IAnyCurrentAgeListener>([this] { UpdateUi(); });
    }

    void UpdateUi()
    {
        const bool isActive = IsExperimentActive(contexts().app, Experiment::EvolveOnHomeV2);
        const bool isOpen = IsFeatureUnlocked(contexts().game, Features::EvolveTab);
        // Two objects with opposite settings can share a place. Inside the experiment the one set
        // to true shows once the tab is unlocked, and before that neither does; outside it the
        // other shows, locked or not.
        object().SetActive(enableOnExperimentActive_ ? isActive && isOpen : !isActive);
    }

    bool enableOnExperimentActive_ = true;
};

HOST_BEHAVIOUR(EvolveOnHomeUiView);
HOST_BEHAVIOUR(EvolveOnHomeActiveUiView);

} // namespace

EvolveOnHomeV2Feature::EvolveOnHomeV2Feature(Contexts& contexts)
{
    Add<EvolveOnHomeEvolveNotificationSystem>(contexts);
    Add<EvolveOnHomeInitSystem>(contexts);
    Add<EvolveSourceScreenSystem>(contexts);
    Add<EvolveOnHomeUnlockedSystem>(contexts);
    Add<EvolveOnHomeAffordableSystem>(contexts);
    Add<EvolveOnHomeDiscoverSystem>(contexts);
    Add<EvolveOnHomeClosePopupSystem>(contexts);
}
