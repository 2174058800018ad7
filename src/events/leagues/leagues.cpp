/*
 * Runs the weekly league as a set of small reactions, which the feature at the end registers in
 * the order they must run. When a week starts, the league's entity gets its league type, unless
 * last week's result is still unclaimed; joining is tried, and a division id on the active event
 * leads to a refresh, which loads the scores. Closing a result panel drives the rest: further days
 * are opened, and once the final result is claimed, the next league is worked out, saved and put
 * on the entity, which brings the button back. The systems don't call one another but share the
 * league's entity and the savegame's event records. So a system that reads what another writes on
 * the same trigger has to be added after it.
 */
#include "events/leagues/leagues.h"

#include "ages/ages.h"
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/logging.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "events/boards/boards.h"
#include "events/boards/results.h"
#include "events/leagues/hints.h"
#include "events/leagues/league_board.h"
#include "events/leagues/league_rewards.h"
#include "events/panels.h"
#include "home/navigation.h"
#include "platform/push_notifications.h"
#include "platform/sign_in.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"
#include "unlocks/unlocks.h"

namespace {

/// Reacts to changes of entities that have the league's name.
struct LeagueReaction : GameReaction {
    using GameReaction::GameReaction;
    bool Accepts(const GameEntity& entity) const override { return IsEvent(entity, EventNames::VanguardLeagues); }
};

/// Reacts when the table or a result has closed.
struct LeaguePanelClosedReaction : UiReaction {
    // Reacts to the loss of Open, so it runs after a panel has closed and not when it is asked
    // for.
    explicit LeaguePanelClosedReaction(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override
    {
        return IsView(view, EventPanels::League) || IsView(view, EventPanels::LeagueResult);
    }
};

/// Reacts when the result of the last ended week has been claimed.
struct LeagueSettledReaction : LeaguePanelClosedReaction {
    using LeaguePanelClosedReaction::LeaguePanelClosedReaction;
    // A day's result carries a reference to its game entity, the week's final result doesn't, and
    // that tells the two apart. The last check guarantees that an ended week exists, so systems
    // built on this one may dereference TryGetLastLeaguesPastEventSavegame in Execute without
    // testing it.
    bool Accepts(const UiEntity& view) const override
    {
        return IsView(view, EventPanels::LeagueResult) && !view.hasGameEntityRef() &&
               !HasUnclaimedVanguardLeaguesPastEvents(game) && TryGetLastLeaguesPastEventSavegame(game);
    }
};

using LeagueCall = CallSystem<LeagueReaction>;

// ---- Taking part

struct VanguardLeaguesEventFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& feature = game.CreateEntity();
        feature.AddFeature(Features::VanguardLeagues);
        feature.AddAgeReachedUnlock(0, AgeCountUnlocks::VanguardLeaguesEvent);
        // The feature starts locked. Removing this flag is the signal on which
        // VanguardLeaguesJoinOnUnlockSystem joins the board.
        feature.isLocked(true);
    }
};

/// While a week is unclaimed, nobody knows in which league the next one is played.
void AddLeagueType(Contexts& contexts)
{
    GameEntity* league = TryGetVanguardLeaguesEventEntity(contexts.game);
    // Leaving here is normal: the function runs at the start of a week and again after the claim,
    // and the second call fills in what the first had to skip.
    if (!league || HasUnclaimedVanguardLeaguesPastEvents(contexts.game)) return;
    const EventSavegame* record = GetEventSavegameUntilStopped(*league);
    if (!record || !record->EventVanguardLeaguesSavegame) return Logger::LogError("Event Savegame not found");
    // The button's creation also reacts to this component, so setting it brings the button to the
    // home screen after a claim.
    league->ReplaceLeagueType(record->EventVanguardLeaguesSavegame->LeagueType);
}

/// The new week's record may be there before its entity.
struct VanguardLeaguesAddLeagueTypeOnPanelClosedSystem final : LeagueSettledReaction {
    using LeagueSettledReaction::LeagueSettledReaction;
    void Execute(UiEntities) override
    {
        EventsSavegame& events = game.gameSavegame()->EventsSavegame;
        // The pointer can be dereferenced because Accepts has checked it. The new league is stored
        // first, since both the records below and the view of the league change take it from here.
        events.ActiveLeagueType = GetLeagueAfter(game, *TryGetLastLeaguesPastEventSavegame(game));
        for (const auto& week : events.ActiveEvents) {
            // Skips events of other kinds and weeks that aren't running, so an ended week keeps
            // the league it was played in.
            if (!week->EventVanguardLeaguesSavegame || !IsEventActive(*week)) continue;
            week->EventVanguardLeaguesSavegame->LeagueType = events.ActiveLeagueType;
            // The running week may already have been entered among the past events with the old
            // league. Its past record is brought in line, because next week's comparison of old
            // and new league reads from there.
            if (PastEventSavegame* past = GetPastEventSavegame(game, *week))
                past->EventVanguardLeaguesPastSavegame = week->EventVanguardLeaguesSavegame;
        }
        // Must follow the loop: it reads the league type from the record that the loop has just
        // changed. If the week's entity doesn't exist yet, this does nothing, and the call at the
        // start of the event does the work.
        AddLeagueType(contexts);
    }
};

void FollowSignIn(Contexts& contexts)
{
    // Called at the start of an event as well as on sign-in and sign-out, since a league that
    // begins while nobody is signed in would otherwise miss its Disabled flag.
    if (GameEntity* league = TryGetVanguardLeaguesEventEntity(contexts.game))
        league->isDisabled(!contexts.app.isLoggedIn());
}

void AddLeagueToPastEvents(Contexts& contexts)
{
    // Needs the event to be both active and enabled. Either can come last, so this is called on
    // the start of the event and on the loss of Disabled; a signed-out player's week isn't
    // entered.
    const GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(contexts.game);
    if (const EventSavegame* record = league ? GetEventSavegame(*league) : nullptr)
        AddToPastEvents(contexts.game, *record);
}

/// Trophies that were earned without a connection are sent now.
void JoinWhenOnline(Contexts& contexts)
{
    GameContext& game = contexts.game;
    // An unknown connection counts as offline here; the reaction to PlayerOnline calls again once
    // it is known.
    if (!game.playerOnlineOr(false)) return;
    // Joining is tried before the score is queued. The score is the record's whole amount, not
    // what was added since the last one.
    TryJoinVanguardLeaguesLeaderboard(contexts);
    const GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(game);
    if (const EventSavegame* record = league ? GetEventSavegame(*league) : nullptr)
        QueueBoardScore(contexts, *record, CreatePlayerScore(game, {GetLeaguesTrophyAmount(record)}));
}

struct VanguardLeaguesJoinOnUnlockSystem final : GameReaction {
    // Locked is lost by other entities too, so Accepts narrows the reaction to the league's own
    // feature.
    explicit VanguardLeaguesJoinOnUnlockSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Locked())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::VanguardLeagues); }
    void Execute(GameEntities) override { JoinWhenOnline(contexts); }
};

struct LoadEventVanguardLeaguesLeaderboardScoresOnDivisionIdSystem final : LeagueReaction {
    // Asks for both components, so it fires whichever of the two arrives last: a division joined
    // during the week, or an event that starts with its division known.
    explicit LoadEventVanguardLeaguesLeaderboardScoresOnDivisionIdSystem(Contexts& all)
        : LeagueReaction(all, Gained(ecs::AllOf(GameMatcher::DivisionId(), GameMatcher::ActiveEvent())))
    {}
    void Execute(GameEntities leagues) override { leagues.front()->isRefresh(true); }
};

struct LoadEventVanguardLeaguesLeaderboardScoresOnRefreshSystem final : LeagueReaction {
    // A refresh asked for before the board has a division loads nothing at first; it takes effect
    // when the division id arrives.
    explicit LoadEventVanguardLeaguesLeaderboardScoresOnRefreshSystem(Contexts& all)
        : LeagueReaction(all, Gained(ecs::AllOf(GameMatcher::Refresh(), GameMatcher::DivisionId())))
    {}
    void Execute(GameEntities boards) override
    {
        for (GameEntity* board : boards)
            LoadBoardScores(contexts, *board, GetVanguardLeaguesPlayerScoreData(game, *board));
    }
};

// ---- Rewards

void NotifyOfDailyReward(Contexts& contexts)
{
    // Marks the feature and opens nothing. The day's reward is opened by a touch on the button, or
    // when a league panel closes, so the player isn't interrupted; during a battle the mark isn't
    // set either.
    GameContext& game = contexts.game;
    if (!game.isBattleSession() && TryGetVanguardLeaguesActiveAndEnabledEntity(game))
        game.GetEntityWithFeature(Features::VanguardLeagues)->isNotification(true);
}

/// Opens the rewards of the days one after the other.
struct VanguardLeaguesOpenDailyRewardOnDailyRewardsClaimedSystem final : LeaguePanelClosedReaction {
    using LeaguePanelClosedReaction::LeaguePanelClosedReaction;
    void Execute(UiEntities panels) override
    {
        // Panels without a game entity, such as the week's final result, are passed over, and so
        // are days already claimed. The clean-up comes before the next day is opened, so that the
        // replaced day doesn't stay behind with its rewards.
        for (const UiEntity* panel : panels) // a day whose panel was replaced is made again
            if (GameEntity* day = panel->hasGameEntityRef() ? panel->eventRef().get() : nullptr;
                day && !day->isClaimed())
                DestroyWithRewards(*day);
        // Closing the table leads here as well, so a day that is still waiting opens after it,
        // though not in a battle.
        if (!game.isBattleSession()) TryProcessDailyLeagueRewardSnapshots(contexts);
    }
};

struct VanguardLeaguesOpenLeagueAnimationsOnPanelClosedSystem final : LeagueSettledReaction {
    using LeagueSettledReaction::LeagueSettledReaction;
    // The view compares the ended week's league with the saved one, so the new league must be
    // saved by now. The order in which the feature adds its systems sees to that.
    void Execute(UiEntities) override { OpenUniqueView(ui, EventPanels::LeagueChange); }
};

// ---- Trophies

/// Before the age changes.
struct VanguardLeaguesEvolveClaimSystem final : GameReaction {
    explicit VanguardLeaguesEvolveClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // In the last age there is nothing to evolve to, so a claim there earns no trophies.
        return IsFeature(entity, Features::Evolve) && HasNextAge(game) && CanEarnTrophies(contexts);
    }
    void Execute(GameEntities) override
    {
        const EventVanguardLeaguesConfig& config = game.eventConfigs()->EventVanguardLeaguesConfig;
        // In the story event the amount grows with the age: if the config says 10 and the current
        // age is 2, 10 * (2 + 1) = 30 trophies are added. The + 1 lets age 0 pay the plain amount
        // instead of nothing. In the normal game the amount is the same in all ages.
        AddTrophiesToVanguardLeagues(game, IsGameMode(game, GameMode::EventStory)
                                               ? config.TrophiesForStoryEventEvolve * (game.currentAge() + 1)
                                               : config.TrophiesForNormalEvolve);
    }
};

/// Sends the currency's amount: the league's record gets it later in the frame.
struct VanguardLeaguesUploadScoreSystem final : GameReaction {
    explicit VanguardLeaguesUploadScoreSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::AmountOwned())) {}
    bool Accepts(const GameEntity& currency) const override
    {
        // An amount of zero isn't sent, so emptying the currency doesn't queue a score of 0.
        return currency.hasCurrency(CurrencyType::Trophy) && currency.amountOwned() > 0;
    }
    void Execute(GameEntities trophies) override
    {
        const GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(game);
        if (const EventSavegame* record = league ? GetEventSavegame(*league) : nullptr)
            QueueBoardScore(contexts, *record, CreatePlayerScore(game, {int64_t(trophies.front()->amountOwned())}));
    }
};

// ---- The button

void TryCreateVanguardLeaguesEventBubble(Contexts& contexts)
{
    GameContext& game = contexts.game;
    UiContext& ui = contexts.ui;
    GameEntity* league = TryGetVanguardLeaguesEventEntity(game);
    // Last week's result comes first. But only a signed-in player can see it, and the button leads to the sign-in.
    const bool awaitsResult = HasUser() && HasUnclaimedVanguardLeaguesPastEvents(game);
    // Several triggers lead here, often for the same button, so the last check keeps it to one.
    // The others leave it out while there is no league, in a race, while a result waits, or away
    // from the home screen.
    if (!league || IsGameMode(game, GameMode::EventRace) || awaitsResult ||
        !IsMainScreenTypeOpen(ui, MainScreenType::Home) || GetUniqueView(ui, kLeagueButtonView))
        return;
    UiEntity& button = ui.CreateEntity();
    button.isUniqueView(true);
    // The button's view reads its league through this reference.
    button.AddEventRef(league);
    AddPrefab(button, kLeagueButtonView, GetTopRightParent(ui));
}

void DestroyLeagueButton(Contexts& contexts) { TryDestroyUniqueView(contexts.ui, kLeagueButtonView); }

void DestroyLeagueButtonInRace(Contexts& contexts)
{
    if (IsGameMode(contexts.game, GameMode::EventRace)) DestroyLeagueButton(contexts);
}

void DestroyLeagueButtonAwayFromHome(Contexts& contexts)
{
    if (!IsMainScreenTypeOpen(contexts.ui, MainScreenType::Home)) DestroyLeagueButton(contexts);
}

// ---- Around the table

/// For a player who had never been in a league when the game started.
struct OpenLeaguesInfoOnPanelSystem final : UiReaction, ecs::InitializeSystem {
    explicit OpenLeaguesInfoOnPanelSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::UniqueView())) {}
    // Looked up once, at the start. Weeks entered among the past events later in the session don't
    // change the answer, so the info still opens for a player whose first week has just begun.
    void Initialize() override { isNew_ = GetAllPastSavegamesForEvent(game, EventNames::VanguardLeagues).empty(); }
    bool Accepts(const UiEntity& view) const override { return isNew_ && IsUniqueView(view, EventPanels::League); }
    void Execute(UiEntities) override
    {
        // Cleared before the info opens, so later visits to the table in this session don't bring
        // it up again.
        isNew_ = false;
        OpenUniqueView(ui, "VanguardLeaguesInfoUiView");
    }

    bool isNew_ = false;
};

/// Asks once a week.
struct VanguardLeaguesOpenEnableNotificationPanelSystem final : UiReaction {
    explicit VanguardLeaguesOpenEnableNotificationPanelSystem(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open()))
    {}
    bool Accepts(const UiEntity& view) const override
    {
        // Without a push service there is nothing to ask for, and Execute relies on this check
        // when it uses the service.
        return IsView(view, EventPanels::League) && contexts.service.hasPushNotificationService();
    }
    void Execute(UiEntities) override
    {
        const GameEntity* league = TryGetVanguardLeaguesEventEntity(game);
        EventSavegame* record = league ? GetEventSavegame(*league) : nullptr;
        // The exchange sets the flag and returns its old value in one step, and it is reached only
        // when the record exists. The flag is set even if notifications turn out to be on, so
        // switching them off later in the week brings no question until the next one.
        if (!record || !record->EventVanguardLeaguesSavegame ||
            std::exchange(record->EventVanguardLeaguesSavegame->EnableNotificationPanelShown, true))
            return;
        if (!contexts.service.pushNotificationService()->AreNotificationsEnabled())
            OpenUniqueView(ui, "VanguardLeaguesEnableNotificationsPanel");
    }
};

} // namespace

void OpenMostRelevantEventPopup(Contexts& contexts)
{
    GameContext& game = contexts.game;
    contexts.service.trackingService()->TrackVanguardLeaguesOpen();
    // Cleared on every touch, whatever opens below, even when there is no league.
    game.GetEntityWithFeature(Features::VanguardLeagues)->isNotification(false);
    GameEntity* league = TryGetVanguardLeaguesEventEntity(game);
    if (!league) return;
    // A client that must be updated gets that panel in place of both the day's reward and the
    // table. Otherwise the table opens only if no day's reward could be opened.
    if (game.isClientUpdatedRequiredForLeaderboards())
        OpenUniqueView(contexts.ui, "UpdateClientToJoinLeaguesLeaderboardsPanel",
                       [&](UiEntity& panel) { panel.AddEventRef(league); });
    else if (!TryProcessDailyLeagueRewardSnapshots(contexts))
        OpenEventPanel(contexts.ui, *league);
}

VanguardLeaguesFeature::VanguardLeaguesFeature(Contexts& contexts)
{
    // Triggers and functions used several times below are named once, so that systems meant to
    // react to the same thing can't drift apart.
    const ecs::Trigger started = Gained(GameMatcher::ActiveEvent());
    const ecs::Trigger screenChanged = Gained(UiMatcher::MainScreenType());
    const auto join = TryJoinVanguardLeaguesLeaderboard;
    const auto openFinal = TryOpenFinalVanguardLeaguesRewards;
    const auto createButton = TryCreateVanguardLeaguesEventBubble;

    Add<VanguardLeaguesEventFeatureInitializeSystem>(contexts);
    AddNamed<LeagueCall>("VanguardLeaguesAddLeagueTypeOnActiveEvent", contexts, AddLeagueType, started);
    // Has to stay ahead of VanguardLeaguesOpenLeagueAnimationsOnPanelClosedSystem: both react to
    // the same closing panel, and the animation shows the league saved here.
    Add<VanguardLeaguesAddLeagueTypeOnPanelClosedSystem>(contexts);
    AddNamed<AppCall>("VanguardLeaguesEnableOrDisableEventOnLoggedInSystem", contexts, FollowSignIn,
                      AddedOrRemoved(AppMatcher::LoggedIn()));
    // Comes before the entry among the past events on the same trigger, which must find Disabled
    // already set for a signed-out player.
    AddNamed<LeagueCall>("VanguardLeaguesEnableOrDisableEventOnActiveEventSystem", contexts, FollowSignIn, started);
    AddNamed<LeagueCall>("VanguardLeaguesEventAddToPastEventsOnEnable", contexts, AddLeagueToPastEvents,
                         Lost(GameMatcher::Disabled()));
    AddNamed<LeagueCall>("VanguardLeaguesEventAddToPastEventsOnActiveEvent", contexts, AddLeagueToPastEvents, started);

    // Joining has several conditions, and any of them may be the last to come true, so it is tried
    // after sign-in, connection, unlock, the start of the event and a claim.
    AddNamed<AppCall>("VanguardLeaguesJoinOnLoginSystem", contexts, join, Gained(AppMatcher::LoggedIn()));
    AddNamed<GameCall>("VanguardLeaguesJoinOnOnlineSystem", contexts, JoinWhenOnline,
                       Gained(GameMatcher::PlayerOnline()));
    Add<VanguardLeaguesJoinOnUnlockSystem>(contexts);
    AddNamed<LeagueCall>("VanguardLeaguesJoinOnActiveEventSystem", contexts, join, started);
    AddNamed<LeagueCall>("VanguardLeaguesJoinOnClaimedPastEventsSystem", contexts, join, Gained(GameMatcher::Claim()));
    Add<LoadEventVanguardLeaguesLeaderboardScoresOnDivisionIdSystem>(contexts);
    Add<LoadEventVanguardLeaguesLeaderboardScoresOnRefreshSystem>(contexts);

    AddNamed<LeagueCall>("VanguardLeaguesOpenDailyRewardOnSnapshotsSystem", contexts, NotifyOfDailyReward,
                         Gained(GameMatcher::LeaderboardSnapshots()));
    // Stands before the opening of the final result, which reacts to the same closing panel, so
    // that waiting days come first.
    Add<VanguardLeaguesOpenDailyRewardOnDailyRewardsClaimedSystem>(contexts);
    // The final result needs its scores, the home screen and no other league panel. Three systems
    // try to open it, one for the arrival of each.
    AddNamed<LeagueCall>("VanguardLeaguesOpenFinalRewardsOnScoresSystem", contexts, openFinal,
                         Gained(GameMatcher::LeaderboardScores()));
    AddNamed<UiCall>("VanguardLeaguesOpenFinalRewardsOnMainScreenSystem", contexts, openFinal, screenChanged);
    AddNamed<CallSystem<LeaguePanelClosedReaction>>("VanguardLeaguesOpenFinalRewardsOnPanelClosedSystem", contexts,
                                                    openFinal);
    Add<VanguardLeaguesEvolveClaimSystem>(contexts);
    Add<VanguardLeaguesUploadScoreSystem>(contexts);
    Add<VanguardLeaguesOpenLeagueAnimationsOnPanelClosedSystem>(contexts);

    AddNamed<UiCall>("VanguardLeaguesEventBubbleCreateOnMainScreenSystem", contexts, createButton, screenChanged);
    // The start of the event may come while last week's result is unclaimed, and then no button is
    // made. The league type set after the claim gives it a second chance.
    AddNamed<LeagueCall>("VanguardLeaguesEventBubbleCreateOnClaimedAllSystem", contexts, createButton,
                         Gained(GameMatcher::LeagueType()));
    AddNamed<GameCall>("VanguardLeaguesEventBubbleDestroyOnBattleSystem", contexts, DestroyLeagueButton,
                       Gained(GameMatcher::ActiveBattle()));
    AddNamed<LeagueCall>("VanguardLeaguesEventBubbleDestroyOnEventEndedSystem", contexts, DestroyLeagueButton,
                         Lost(GameMatcher::ActiveEvent()));
    AddNamed<GameCall>("VanguardLeaguesEventBubbleDestroyOnGameModeChangeSystem", contexts, DestroyLeagueButtonInRace,
                       Gained(GameMatcher::GameMode()));
    // Shares its trigger with the button's creation above, but the two can't undo each other: one
    // acts only on the home screen, the other only away from it.
    AddNamed<UiCall>("VanguardLeaguesEventBubbleDestroyOnMainScreenSwitchSystem", contexts,
                     DestroyLeagueButtonAwayFromHome, screenChanged);
    AddNamed<LeagueCall>("VanguardLeaguesEventBubbleCreateOnEventStartedSystem", contexts, createButton, started);

    Add<OpenLeaguesInfoOnPanelSystem>(contexts);
    Add<VanguardLeaguesOpenEnableNotificationPanelSystem>(contexts);
    Add<VanguardLeaguesBubblesFeature>(contexts);
}
