/*
 * Takes the player from the normal game into an event and back. `EnterEvent` flags the event, a
 * system turns the flag into a `ChangeGameMode` request, and the overlay system answers the
 * request with a view that refers to it; `SwitchGameMode` then makes the change. `ExitEvent`
 * creates the request directly. Several systems watch the server time, the connection and the end
 * of the event, and send the player home when one of them fails. The game mode entity is the
 * shared state: it holds the mode, the event it belongs to and whether a switch is pending.
 */
#include "events/entering.h"

#include "ages/ages.h"
#include "analytics/content_tracking.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/logging.h"
#include "backend/grace_period.h"
#include "backend/server_time.h"
#include "battle/earnings/earnings.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/age_config.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "ecs/bases.h"
#include "events/panels.h"
#include "platform/account_popup.h"
#include "platform/sign_in.h"
#include "savegame/records/savegame.h"
#include "ui/popup.h"
#include "ui/unique_views.h"

namespace {

constexpr char kOfflineNotice[] = "OfflineErrorNoticePopup";
constexpr char kServerTimeNotice[] = "ServerTimeErrorNoticePopup";
constexpr char kKickNotice[] = "NoConnectionEventKickPopup";

GameMode GetActiveEventGameMode(const GameEntity& event)
{
    // Stories and the race have modes of their own. A league is played in the normal one, so it
    // gets `Normal` without the log entry.
    if (IsStoryEventActive(event)) return GameMode::EventStory;
    if (IsEventActive(event, EventNames::Race)) return GameMode::EventRace;
    if (!IsVanguardLeaguesEventActive(event)) Logger::Log("GetActiveEventGameMode: No active event found");
    return GameMode::Normal;
}

/// The battle's coins are in the record of their mode already. Everything else that it has earned is paid later in this
/// frame, when the mode may have changed.
void AbandonBattle(GameContext& game)
{
    // The flag has to go before the collection, or the coins would be counted a second time.
    if (GameEntity* coins = FindBattleCache(game, CurrencyType::Coins)) coins->isActiveBattleReward(false);
    CollectBattleRewards(game);
    game.isActiveBattle(false);
    // Without a session there is nothing to report, so this may run twice for one departure, as it
    // does in `ExitEvent` and then in `SwitchGameMode`.
    if (GameEntity* session = game.battleSessionEntity()) {
        session->isAbandonContent(true);
        session->isBattleSession(false); // game.isBattleSession(false) would destroy it before it is reported
        session->isDestroyed(true);
    }
}

/// The first entry starts the clock by which a run is judged.
void BeginStoryVisit(GameEntity& event, EventStorySavegame& story)
{
    // Later visits find the date set and leave it alone, so leaving and coming back doesn't
    // restart the clock.
    if (auto& run = story.EventStoryCompletionSavegame; run && !run->EventFirstEnterDateUtc)
        run->EventFirstEnterDateUtc = DateTimeProvider::UtcNow();
    if (!event.hasContentId())
        event.AddContentId(ContentId::Create(ContentTypes::StoryEventContentType(event.eventName())));
    // Set on every visit, while the content id above is made once per entity. `SwitchGameMode`
    // stops the ticking when the player leaves.
    event.isStartContent(true);
    event.isAutoTickContent(true);
}

/// Takes the progress from the record of the present mode.
void ChangeProgress(GameContext& game)
{
    // A reference into the savegame, so the limits below correct the record itself. With six ages
    // the last index is 5, and a saved 7 becomes 5.
    AgeSavegame& age = GetCurrentAgeSavegame(game);
    const int32_t last = int32_t(GetTimeLineConfig(game, age.TimelineId).Ages.size()) - 1;
    age.AgeId = std::min(age.AgeId, last);
    age.MaxBattle = std::min(age.MaxBattle, last);
    game.ReplaceCurrentAge(age.AgeId);
    game.ReplaceCurrentTimeLine(age.TimelineId);
    game.ReplaceCurrentBattle(age.MaxBattle);
    game.ReplaceMaxBattle(age.MaxBattle);
    // The normal game keeps its best battle of the timeline in a field of its own; for an event,
    // the record's battle serves, already limited above.
    game.ReplaceMaxBattleInTimeline(IsGameMode(game, GameMode::Normal)
                                        ? game.gameSavegame()->AgesSavegame.MaxBattleInCurrentTimeline
                                        : age.MaxBattle);
    game.currentBattleEntity()->isMaxed(age.AllBattlesWon);
    // Now, or the other mode's coins would be saved in this one's record.
    ReplaceCurrencyAmount(game, CurrencyType::Coins, age.CoinsAmount);
}

/// Each mode has its own next age and timeline: its badges call for them until the player has looked, and whoever has
/// refused to skip one is asked again.
void ForgetNextStep(GameContext& game)
{
    for (GameEntity* step : {game.GetEntityWithFeature(Features::Evolve), game.currentTimeLineEntity()}) {
        step->isAffordable(false);
        step->isDiscovered(false);
        step->isDisabled(false);
    }
}

void CloseAllButNotices(UiContext& ui)
{
    // Views without a game object count as ordinary ones and are closed. A notice must stay, since
    // closing it is what sends the player home.
    for (UiEntity& open : ui.GetGroup(UiMatcher::Open()))
        open.isOpen(open.hasGameObjectLink() && open.gameObjectLink()->get<Notice>());
}

void SendHome(Contexts& contexts)
{
    // There is no such event in the normal game, so the systems below may call this at any time.
    GameEntity* event = TryGetGameModeEventEntity(contexts.game);
    if (!event) return;
    ExitEvent(contexts, event);
    TryCloseCurrentEventPanel(contexts.ui);
}

struct EnterEventSystem final : GameReaction {
    explicit EnterEventSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::EnterEvent())) {}
    // The event may have ended between the flag and this system; then no request is made.
    bool Accepts(const GameEntity& event) const override { return event.isActiveEvent(); }
    void Execute(GameEntities events) override
    {
        game.CreateEntity().AddChangeGameMode(GetActiveEventGameMode(*events.front()), events.front());
    }
};

struct RemoveEventRefOnExitEvent final : GameReaction {
    explicit RemoveEventRefOnExitEvent(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    bool Accepts(const GameEntity& mode) const override { return IsGameMode(mode, GameMode::Normal); }
    // `SwitchGameMode` sets the reference for an event but doesn't take it away for the normal
    // game; that happens here.
    void Execute(GameEntities modes) override { modes.front()->TryRemoveEventRef(); }
};

struct LeaveEventOnOutOfSyncAfterNoticeSystem final : UiReaction {
    explicit LeaveEventOnOutOfSyncAfterNoticeSystem(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override
    {
        return IsUniqueView(view, kOfflineNotice) || IsUniqueView(view, kServerTimeNotice) ||
               IsUniqueView(view, kKickNotice);
    }
    void Execute(UiEntities) override
    {
        // Judged anew when the notice closes: if time and connection have recovered meanwhile, the
        // player stays in the event.
        if (!IsServerTimeInSyncAndReliable(game) || !IsOnlineOrWithinGracePeriod(game)) SendHome(contexts);
    }
};

struct LeaveEventWhenOutOfSyncSystem final : GameReaction {
    explicit LeaveEventWhenOutOfSyncSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::ServerTimeStatus()))
    {}
    void Execute(GameEntities) override
    {
        // While a new server time is being asked for, the status says nothing final, and leaving
        // now could throw the player out for no reason.
        if (game.serverTimeFeatureEntity()->isPending()) return; // the answer decides
        if (!IsServerTimeInSyncAndReliable(game)) SendHome(contexts);
    }
};

/// A notice comes first; the player leaves by closing it.
struct LeaveEventWhenOfflineSystem final : GameReaction {
    // The trigger is a parameter because the system is added twice, once for `Maxed` and once for
    // the end of a battle.
    LeaveEventWhenOfflineSystem(Contexts& all, const ecs::Trigger& trigger) : GameReaction(all, trigger) {}
    bool Accepts(const GameEntity&) const override
    {
        return TryGetGameModeEventEntity(game) && !IsOnlineOrWithinGracePeriod(game);
    }
    void Execute(GameEntities) override
    {
        // One open notice is enough: closing any of the three leads to the same test in
        // `LeaveEventOnOutOfSyncAfterNoticeSystem`.
        if (FindOpenView(ui, kOfflineNotice) || FindOpenView(ui, kServerTimeNotice) || FindOpenView(ui, kKickNotice))
            return;
        OpenUniqueView(ui, kKickNotice);
        TryCloseCurrentEventPanel(ui);
    }
};

/// This switch can't wait for the overlay: without its record, the event's progress would be written to the main
/// game's.
struct LeaveEventOnEventEnded final : GameReaction {
    explicit LeaveEventOnEventEnded(Contexts& all) : GameReaction(all, Lost(GameMatcher::ActiveEvent())) {}
    // Compared by address, so the end of some other event doesn't disturb the one being played.
    bool Accepts(const GameEntity& event) const override { return &event == TryGetGameModeEventEntity(game); }
    void Execute(GameEntities events) override
    {
        // Must come first, as it does nothing once the mode is normal. Its request still brings up
        // the overlay, and a second switch to the normal game then finds the views already dealt
        // with.
        ExitEvent(contexts, events.front());
        SwitchGameMode(contexts, {GameMode::Normal, events.front()});
    }
};

struct CloseEventPanelOnOutOfSyncSystem final : GameReaction {
    explicit CloseEventPanelOnOutOfSyncSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::OfflineError()), AddedOrRemoved(GameMatcher::ServerTimeStatus()))
    {}
    void Execute(GameEntities) override
    {
        // Also needed in the normal game, where an event panel may be open and `SendHome` does
        // nothing.
        if (!IsServerTimeInSyncAndReliable(game)) TryCloseCurrentEventPanel(ui);
    }
};

struct EventEnterAndExitOverlaySystem final : GameReaction {
    explicit EventEnterAndExitOverlaySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ChangeGameMode())) {}
    void Execute(GameEntities requests) override
    {
        game.gameModeEntity()->isPending(true); // until the switch
        // Null if the exit was asked for without an event; the default overlay is used then. An
        // exit that names its event shows the same overlay as its entry.
        const GameEntity* event = requests.front()->changeGameMode().EventEntity.get();
        UiEntity& overlay = ui.CreateEntity();
        overlay.AddGameEntityRef(requests.front());
        AddPrefab(overlay, event ? GetBaseEventConfig(*event).OverlayView : "DefaultSwitchGameModeOverlayUiView",
                  ui.mainCanvasEntity()->gameObjectLink().get());
        overlay.isOpen(true); // so that popups don't open below it
    }
};

} // namespace

bool CheckEventConditions(const GameEntity& event)
{
    return !EventNames::IsOnlineEvent(event.eventName()) || HasUser();
}

void EnterEvent(Contexts& contexts, GameEntity& event)
{
    const EventSavegame* record = GetEventSavegame(event);
    // No record means that the event isn't running. An `EnterEvent` already set means that an
    // entry is on its way, and a second one would make another request.
    if (!record || contexts.game.isEnterEvent()) return;
    if (!CheckEventConditions(event)) return OpenSignInRequiredPopup(contexts.ui);
    if (IsClockWrong(contexts.game)) { // the next server time would send the player home, also out of a battle
        OpenUniqueView(contexts.ui, kServerTimeNotice);
        return;
    }
    // Noted on entry, so that the board can still be found and paid after the event. Until its end
    // date has passed, the results check skips it.
    AddToPastEvents(contexts.game, *record);
    event.isEnterEvent(true);
}

void ExitEvent(Contexts& contexts, GameEntity* event)
{
    if (IsGameMode(contexts.game, GameMode::Normal)) return;
    // The battle ends at once instead of behind the overlay, so it can't be won or lost while the
    // screen is being covered.
    AbandonBattle(contexts.game);
    contexts.game.CreateEntity().AddChangeGameMode(GameMode::Normal, event);
}

// The order matters: what belongs to the old mode is ended first, then the mode changes, and only
// then is progress loaded.
void SwitchGameMode(Contexts& contexts, const ChangeGameModeComponent& change)
{
    GameContext& game = contexts.game;
    GameEntity* event = change.EventEntity.get();
    EventSavegame* record = event && event->isActiveEvent() ? GetEventSavegame(*event) : nullptr;
    const GameMode mode = record ? change.GameMode : GameMode::Normal;

    // Skipped if the mode stays the same, as when entering a league from the normal game, so open
    // views survive.
    if (!IsGameMode(game, mode)) CloseAllButNotices(contexts.ui);
    AbandonBattle(game);     // one may have begun by itself behind the overlay
    game.isBattleWon(false); // or the other mode's progress would count as just won
    RefuseNewAge(game);      // the request was meant for the mode that ends
    game.autoBattleEntity()->isActive(false);
    ForgetNextStep(game);
    // Has to run before the new mode and event are set, or it would stop the event that is just
    // starting.
    if (GameEntity* left = TryGetGameModeEventEntity(game)) left->isAutoTickContent(false);
    game.ReplaceGameMode(mode);
    game.gameModeEntity()->isPending(false);
    if (mode != GameMode::Normal) game.gameModeEntity()->ReplaceEventRef(event);
    // `record` can't be null here, because without one the mode has become `Normal`.
    if (mode == GameMode::EventStory && record->EventStorySavegame)
        BeginStoryVisit(*event, *record->EventStorySavegame);
    // Last, because the age record it reads is chosen by the mode set above.
    ChangeProgress(game);
}

void AddEventEnteringSystems(ecs::Feature& feature, Contexts& contexts)
{
    feature.Add<EnterEventSystem>(contexts);
    feature.Add<RemoveEventRefOnExitEvent>(contexts);
    feature.Add<LeaveEventOnOutOfSyncAfterNoticeSystem>(contexts);
    feature.Add<LeaveEventWhenOutOfSyncSystem>(contexts);
    feature.Add<LeaveEventWhenOfflineSystem>(contexts, Gained(GameMatcher::Maxed()));
    feature.AddNamed<LeaveEventWhenOfflineSystem>("LeaveEventWhenOfflineAfterBattleSystem", contexts,
                                                  Removed(GameMatcher::BattleSession()));
    feature.Add<LeaveEventOnEventEnded>(contexts);
    feature.Add<CloseEventPanelOnOutOfSyncSystem>(contexts);
}

void AddEventOverlaySystem(ecs::Feature& feature, Contexts& contexts)
{
    // Added separately, so that `EventFeature` can put it behind the systems that create requests.
    feature.Add<EventEnterAndExitOverlaySystem>(contexts);
}
