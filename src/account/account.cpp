/*
 * Compares the signed-in user with the state of the cloud save and brings the two together, in
 * systems that AuthFeature registers. A check at the start and one after a pause share a single
 * ProfileCheck, which waits for the cloud provider and then turns the cloud save on, or logs out
 * when that fails. The logged-in flag is worked out separately in each frame, from the current
 * user and the id seen last. After certain victories another system opens the account popup as a
 * reminder. The start check and the reminder are added to the barrier after the game, the others
 * to the feature itself.
 */
#include "account/account.h"

#include "account/cloud/cloud_save_service.h"
#include "account/profile_sheet.h"
#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/logging.h"
#include "ecs/bases.h"
#include "host/outside/outside.h"
#include "platform/account_popup.h"
#include "platform/sign_in.h"
#include "savegame/records/savegame.h"
#include "ui/popup.h"
#include "ui/unique_views.h"

namespace {

constexpr int32_t kReminderBattle = 3;
constexpr int32_t kReminderTimelines[] = {0, 1, 2, 9, 24};

/// Turns the cloud save on for a signed-in player. When that fails, logs the player out and turns it off.
class ProfileCheck {
public:
    void Start(Contexts& contexts)
    {
        // A check that still waits or runs is left alone, so a start and a return from a pause
        // can't have two under way at once.
        if (running_.isOver()) running_ = Run(contexts);
    }

private:
    static host::Task<> Run(Contexts& contexts)
    {
        auto started = host::WaitUntil([&contexts] { return contexts.app.isCloudProviderInit(); });
        co_await started;
        CloudSaveService& cloud = *contexts.service.cloudSaveService();
        // Goes on only when the two differ: a user without cloud save, or cloud save without a
        // user. An authentication under way is left to finish by itself.
        if (cloud.IsCloudSaveEnabled() == HasUser() || contexts.ui.isAuthenticationInProgress()) co_return;
        try {
            auto known = EnsureSignedInAsync();
            co_await known;
            // Reached with the cloud save on when only the user was missing; then nothing is left
            // to enable.
            if (cloud.IsCloudSaveEnabled()) co_return;
            auto enabled = cloud.EnableCloudSaveAsync();
            co_await enabled;
        } catch (...) {
            // Whatever was thrown, the user and the cloud save are both given up, so that one
            // doesn't stay without the other.
            LogOutCurrentUser(contexts);
            cloud.DisableCloudSave();
        }
    }

    host::Task<> running_;
};

struct ProfileSheetInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        host::outside().profiles.ask = [&ui = ui](int profile, auto answer) {
            OpenProfileSheet(ui, AuthProvider(profile), std::move(answer));
        };
    }
};

/// When the player changes from one account to another, the flag is off for a frame, so that features forget the old
/// one.
struct UpdateLoggedInStateSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        if (!app.isCloudProviderInit()) return;
        const auto& user = host::outside().accounts.currentUser();
        // From account A to B: in this frame the ids differ and the flag goes off, while userId_
        // still holds A. In the next frame the flag is off, so this is no switch any more; the
        // flag goes on and B is stored.
        const bool hasSwitched = app.isLoggedIn() && user && user->Id != userId_;
        app.isLoggedIn(HasUser() && !hasSwitched);
        if (app.isLoggedIn()) userId_ = user->Id;
    }
    std::string userId_;
};

struct VendorAuthWrapperExecuteSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override { host::outside().profiles.vendor.Update(); }
};

struct CheckProfileAfterAppPauseSystem final : AppReaction {
    CheckProfileAfterAppPauseSystem(Contexts& all, std::shared_ptr<ProfileCheck> check)
        : AppReaction(all, Lost(AppMatcher::AppPaused())),
          check_(std::move(check))
    {}
    // A signed-out player needs no check after a pause. The one at the start has no such
    // condition, so it also finds a cloud save that is on without a user.
    bool Accepts(const AppEntity&) const override { return HasUser(); }
    void Execute(AppEntities) override { check_->Start(contexts); }
    std::shared_ptr<ProfileCheck> check_;
};

struct CheckProfileOnAppStartSystem final : SetupSystem {
    CheckProfileOnAppStartSystem(Contexts& all, std::shared_ptr<ProfileCheck> check)
        : SetupSystem(all),
          check_(std::move(check))
    {}
    void Initialize() override { check_->Start(contexts); }
    std::shared_ptr<ProfileCheck> check_;
};

/// Only a victory counts: the same battle, restored, would bring the reminder back at every start.
struct ShowLogInReminderSystem final : GameReaction {
    explicit ShowLogInReminderSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::MaxBattleInTimeline())) {}
    // The battle has to be exactly the third, so later ones in the same timeline don't bring the
    // reminder.
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.maxBattleInTimeline() == kReminderBattle && game.isBattleWon() &&
               std::ranges::count(kReminderTimelines, game.currentTimeLine()) && app.isCloudProviderInit() &&
               !contexts.service.cloudSaveService()->IsCloudSaveEnabled();
    }
    void Execute(GameEntities) override
    {
        Logger::Log("Showing LogIn-Reminder...");
        // An account popup that is already open isn't replaced, and the time of the last reminder
        // then stays as it was.
        if (GetUniqueView(ui, kAccountPopup)) return;
        AwaitTurn(OpenUniqueView(ui, kAccountPopup, [](UiEntity& popup) { popup.isSignInReminder(true); }));
        game.gameSavegame()->ReminderSavegame.LoginForLeaderboardsReminderLastShownUtc = DateTimeProvider::UtcNow();
    }
};

} // namespace

void OpenSignUpPopup(UiContext& ui) { OpenUniqueView(ui, "SignUpPopupUiView"); }

AuthFeature::AuthFeature(Contexts& contexts)
{
    // One object for both systems, since Start can only hold back a second run of the same
    // ProfileCheck.
    const auto check = std::make_shared<ProfileCheck>();
    Add<ProfileSheetInitSystem>(contexts);
    Add<UpdateLoggedInStateSystem>(contexts);
    Add<VendorAuthWrapperExecuteSystem>(contexts);
    Add<CheckProfileAfterAppPauseSystem>(contexts, check);
    contexts.app.afterGameBarrier()->Add<CheckProfileOnAppStartSystem>(contexts, check);
    contexts.app.afterGameBarrier()->Add<ShowLogInReminderSystem>(contexts);
}
