/*
 * Decides which panel stands for an event, and opens and closes it. GetEventPanelAsset makes that
 * choice from the event's kind and the player's present state, and the open, remind and look-up
 * paths all ask it again instead of storing the answer. One system opens a panel when an event
 * starts, another reminds of it when the server time's status arrives, and a third closes panels
 * when events end. The first two share the conditions in MayPanelOpenByItself.
 */
#include "events/panels.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "backend/server_time.h"
#include "calendar/events.h"
#include "ecs/bases.h"
#include "events/entering.h"
#include "home/navigation.h"
#include "home/screens.h"
#include "platform/app_version.h"
#include "ui/popup.h"
#include "unlocks/unlocks.h"

namespace {

// The order sets the priority: an outdated client comes first for online events, then unmet
// conditions, and only then the event's own kind. The answer for a race changes with the game
// mode, and any kind not named here gets the story panel.
std::string_view GetEventPanelAsset(const GameContext& game, const GameEntity& event)
{
    const std::string& name = event.eventName();
    if (game.isClientUpdatedRequiredForLeaderboards() && EventNames::IsOnlineEvent(name))
        return EventPanels::UpdateClient;
    if (!CheckEventConditions(event)) return EventPanels::SignIn;
    if (EventNames::IsLeaguesEvent(name)) return EventPanels::League;
    if (EventNames::IsRaceEvent(name))
        return IsGameMode(game, GameMode::EventRace) ? EventPanels::Race : EventPanels::RaceWelcome;
    return EventNames::IsSlayerEvent(name) ? EventPanels::Season : EventPanels::Story;
}

// SignIn and UpdateClient are left out because several events share them.
// TryCloseCurrentEventPanel therefore leaves them open, and IsEventPanel answers false for them.
constexpr const char* kOwnPanels[]{EventPanels::Story, EventPanels::League, EventPanels::Season, EventPanels::Race,
                                   EventPanels::RaceWelcome};

// Results are shown after the event, so its end doesn't close them. They still count as open and
// hold back the hourly reminder.
constexpr const char* kResultPanels[]{EventPanels::RaceResult, EventPanels::LeagueResult};

bool IsAnyPanelOpen(UiContext& ui)
{
    const auto isOpen = [&](const char* panel) { return FindOpenView(ui, panel); };
    return std::ranges::any_of(kOwnPanels, isOpen) || std::ranges::any_of(kResultPanels, isOpen);
}

bool MayPanelOpenByItself(const GameContext& game)
{
    return IsFeatureUnlocked(game, Features::Event) && IsGameMode(game, GameMode::Normal) && !game.isBattleSession() &&
           IsServerTimeInSyncAndReliable(game) && IsValidAppVersion(game);
}

/// Opens it after all other popups, since it may lead away from them. Half a second is enough for most results to
/// arrive.
void OpenPanelByItself(UiContext& ui, GameEntity& event)
{
    // A single entity with TryClaim is enough for the longer wait, which lets a result panel take
    // its turn first.
    const bool awaitsResult = !ui.contexts().game.GetGroup(GameMatcher::TryClaim()).isEmpty();
    AwaitTurn(OpenEventPanel(ui, event), awaitsResult ? 0.5f : 0.01f);
}

struct EventPanelCloseSystem final : GameReaction {
    explicit EventPanelCloseSystem(Contexts& all) : GameReaction(all, Removed(GameMatcher::ActiveEvent())) {}
    void Execute(GameEntities ended) override
    {
        TryCloseCurrentEventPanel(ui);
        for (const char* invitation : {EventPanels::SignIn, EventPanels::UpdateClient}) {
            UiEntity* view = GetUniqueView(ui, invitation); // it may be another event's
            // The view closes only if its event is among those that ended. A missing view is
            // skipped, and one without an event gives a null pointer, which matches none of them.
            if (view && std::ranges::count(ended, view->eventRefOr(nullptr).get())) view->isOpen(false);
        }
    }
};

struct EventPanelOpenSystem final : GameReaction {
    explicit EventPanelOpenSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ActiveEvent())) {}
    bool Accepts(const GameEntity& event) const override
    {
        return !EventNames::IsMainGameEvent(event.eventName()) && MayPanelOpenByItself(game);
    }
    void Execute(GameEntities events) override
    {
        // Events that start together open one panel, for the first of them, because opening a
        // second would close the first. On other screens nothing opens, and this system doesn't
        // try again.
        if (IsMainScreenTypeOpen(ui, MainScreenType::Home) && !GetUniqueView(ui, Screens::TimeTravel))
            OpenPanelByItself(ui, *events.front());
    }
};

/// Reminds of an event that still has something to give, once an hour at most. It never replaces an open panel.
struct EventPanelOpenOnServerTimeSystem final : GameReaction {
    explicit EventPanelOpenOnServerTimeSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::ServerTimeStatus()))
    {}
    bool Accepts(const GameEntity&) const override
    {
        return IsAnyNonMainGameEventActive(game) && MayPanelOpenByItself(game) &&
               DateTimeProvider::UtcNow() >= nextOpening_;
    }
    void Execute(GameEntities) override
    {
        GameEntity* event = GetInstancedEventEntity(game);
        const bool isShown = FindOpenView(ui, GetEventPanelAsset(game, *event)); // it may just have begun
        // Leaves before the time is set, so the reminder isn't used up by a panel that was in the
        // way and can come with the next status.
        if (!isShown && IsAnyPanelOpen(ui)) return;
        // The hour also starts when the panel is already shown or has nothing left to give. After
        // 10:00 the next check that counts is at 11:00.
        nextOpening_ = DateTimeProvider::UtcNow() + host::TimeSpan::Hours(1);
        // An event without both counts is taken to have something left. With 5 of 5 the panel
        // stays closed, with 4 of 5 it opens.
        const bool hasGivenAll = event->hasCount() && event->hasMaxCount() && event->count() >= event->maxCount();
        if (!isShown && !hasGivenAll) OpenPanelByItself(ui, *event);
    }

    // Lives in memory only, so the hour doesn't carry over to the next start of the game.
    host::DateTime nextOpening_;
};

} // namespace

UiEntity& OpenEventPanel(UiContext& ui, GameEntity& event)
{
    // Has to come before the new panel opens, or the event's own panel would stay beside one for
    // signing in.
    TryCloseCurrentEventPanel(ui);
    const std::string_view panel = GetEventPanelAsset(ui.contexts().game, event);
    TryDestroyUniqueView(ui, panel); // those that two events share may still show the other one
    return OpenUniqueView(ui, panel, [&](UiEntity& view) { view.AddEventRef(event); });
}

void TryCloseCurrentEventPanel(UiContext& ui)
{
    for (const char* panel : kOwnPanels) TryCloseUniqueView(ui, panel);
}

bool IsEventPanel(std::string_view templateId)
{
    return std::ranges::count(kOwnPanels, templateId) + std::ranges::count(kResultPanels, templateId) > 0;
}

GameEntity* TryGetEventWithPanel(GameContext& game, std::string_view templateId)
{
    // Compares with what would open at this moment, so the same event can match another panel
    // after a change of game mode. If two events share a panel the first one found wins, and
    // without a match the result is null.
    for (GameEntity& event : game.GetGroup(GameMatcher::ActiveEvent()))
        if (GetEventPanelAsset(game, event) == templateId) return &event;
    return nullptr;
}

void AddEventPanelCloseSystem(ecs::Feature& feature, Contexts& contexts)
{
    feature.Add<EventPanelCloseSystem>(contexts);
}

void AddEventPanelOpenSystems(ecs::Feature& feature, Contexts& contexts)
{
    feature.Add<EventPanelOpenSystem>(contexts);
    feature.Add<EventPanelOpenOnServerTimeSystem>(contexts);
}
