/*
 * Reduces the state of the connection, the client's version and the clock to one trouble at a
 * time, and tells the player about it. A reaction opens a popup when that state changes, while a
 * bubble on the home screen shows an icon and opens the same popup on a click. Both ask the same
 * function afresh, so they follow the same priority. Two further views only show whether server
 * time can be relied on.
 */
#include "backend/offline_error.h"

#include "app/game_mode.h"
#include "backend/grace_period.h"
#include "backend/server_time.h"
#include "ecs/bases.h"
#include "home/navigation.h"
#include "host/widgets/image.h"
#include "ui/button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

constexpr double kFreshErrorSeconds = 20;

/// Only the first that holds is shown.
enum class Trouble { Offline, Outdated, WrongTime, None };
// Indexed by Trouble, so the order must match the enumerators. None has no entry: callers must
// rule it out before they look up a name.
constexpr const char* kNotices[] = {"OfflineErrorNoticePopup", "ClientOutdatedPopup", "ServerTimeErrorNoticePopup"};

Trouble TroubleOf(const GameContext& game)
{
    if (game.isClientOutdated() && game.isOfflineError()) return Trouble::Outdated; // it was reached, and refused
    // The fallback of true means that a missing online state isn't reported as being offline.
    if (!game.playerOnlineOr(true)) return Trouble::Offline;
    if (game.isClientOutdated()) return Trouble::Outdated;
    return IsClockWrong(game) ? Trouble::WrongTime : Trouble::None;
}

struct OfflineErrorReportedSystem final : GameReaction {
    explicit OfflineErrorReportedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::OfflineError())) {}
    // An error that already has a timer is left alone, so its countdown doesn't start again.
    bool Accepts(const GameEntity& entity) const override { return !entity.hasTimer(); }
    void Execute(GameEntities errors) override { errors.front()->AddTimer(kFreshErrorSeconds); }
};

/// Each kind of trouble explains itself once in a run. In an event, the event itself says that the player is offline,
/// after its grace period.
struct OpenErrorNoticeSystem final : GameReaction {
    // The end of a battle and a new game mode are triggers too, because trouble that arose while
    // notices were held back must be looked at again.
    explicit OpenErrorNoticeSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::PlayerOnline()), Gained(GameMatcher::ServerTimeStatus()),
                       Gained(GameMatcher::ClientOutdated()), Gained(GameMatcher::GameMode()),
                       Gained(GameMatcher::Maxed()), Lost(GameMatcher::BattleSession()))
    {}
    // Holds notices back during a battle and until there is a game mode. Nothing is queued:
    // Execute reads the trouble as it is then, so one that has passed meanwhile opens nothing.
    bool Accepts(const GameEntity&) const override { return game.hasGameMode() && !game.isBattleSession(); }
    void Execute(GameEntities) override
    {
        const Trouble trouble = TroubleOf(game);
        if (trouble == Trouble::None) return;
        bool& wasShown = wasShown_[size_t(trouble)];
        // Outside the normal mode, being offline opens no popup here. Once the grace period is
        // over it counts as shown, so the popup won't follow in the normal mode; within the period
        // it stays unmarked and may still appear there.
        if (trouble == Trouble::Offline && !IsGameMode(game, GameMode::Normal))
            wasShown |= !IsOnlineOrWithinGracePeriod(game);
        else if (!std::exchange(wasShown, true))
            OpenUniqueView(ui, kNotices[size_t(trouble)]);
    }
    bool wasShown_[std::size(kNotices)] = {};
};

struct CloseOfflineErrorPopupSystem final : GameReaction {
    // Only the offline notice goes away with the error. Notices about the version or the clock
    // stay open.
    explicit CloseOfflineErrorPopupSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::OfflineError())) {}
    void Execute(GameEntities) override { TryCloseUniqueView(ui, kNotices[size_t(Trouble::Offline)]); }
};

/// Hangs under the title of the home screen.
class ErrorStateBubbleUiView final : public UiPrismView {
    void Setup() override
    {
        // Reads the trouble at the time of the click, since it may have changed. It ignores which
        // notices were already shown, so the player can open one again and again.
        button_->AddClickListener([this] {
            const Trouble trouble = TroubleOf(contexts().game);
            if (trouble != Trouble::None) OpenUniqueView(contexts().ui, kNotices[size_t(trouble)]);
        });
        Watch<IAnyPlayerOnlineListener, IAnyServerTimeStatusListener, IAnyClientOutdatedListener,
              IAnyMainScreenTypeListener>([this] {
            const Trouble trouble = TroubleOf(contexts().game);
            // The screen type is among the watched listeners because the bubble must vanish when
            // the player leaves the home screen, even if the trouble stays.
            button_->object().SetActive(trouble != Trouble::None &&
                                        IsMainScreenTypeOpen(contexts().ui, MainScreenType::Home));
            // At most one of the three icons is on, as there is only one trouble at a time.
            noWifiIcon_->SetActive(trouble == Trouble::Offline);
            outdatedClientIcon_->SetActive(trouble == Trouble::Outdated);
            invalidTimeIcon_->SetActive(trouble == Trouble::WrongTime);
        });
    }

    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Object> noWifiIcon_{*this, "NoWifiIcon"};
    host::Child<host::Object> outdatedClientIcon_{*this, "OutdatedClientIcon"};
    host::Child<host::Object> invalidTimeIcon_{*this, "InvalidTimeIcon"};
};

// Calls Show of the derived view whenever the server time status or the offline error appears or
// goes away. Derived views only decide how to display the result, and can override Show although
// it is private.
class ServerTimeWatchingView : public UiPrismView {
    virtual void Show(bool isReliable) = 0;
    void Setup() override
    {
        Watch<IAnyServerTimeStatusListener, IAnyServerTimeStatusRemovedListener, IAnyOfflineErrorListener,
              IAnyOfflineErrorRemovedListener>([this] { Show(IsServerTimeInSyncAndReliable(contexts().game)); });
    }
};

/// The green dot beside the version.
class ServerTimeStatusView final : public ServerTimeWatchingView {
    void Show(bool isReliable) override { image_->SetEnabled(isReliable); }
    host::Child<host::Image> image_{*this, "."};
};

/// Shows its child "Online" while rules that depend on the calendar may act, and "Offline" otherwise.
class ServerTimeReliableUiView final : public ServerTimeWatchingView {
    void Show(bool isReliable) override
    {
        // Either child may be missing from the object, hence the checks.
        if (online_) online_->SetActive(isReliable);
        if (offline_) offline_->SetActive(!isReliable);
    }

    host::Child<host::Object> online_{*this, "Online", host::kOptional};
    host::Child<host::Object> offline_{*this, "Offline", host::kOptional};
};

HOST_BEHAVIOUR(ErrorStateBubbleUiView);
HOST_BEHAVIOUR(ServerTimeStatusView);
HOST_BEHAVIOUR(ServerTimeReliableUiView);

} // namespace

OfflineErrorFeature::OfflineErrorFeature(Contexts& contexts)
{
    Add<OfflineErrorReportedSystem>(contexts);
    Add<CloseOfflineErrorPopupSystem>(contexts);
    Add<OpenErrorNoticeSystem>(contexts);
}
