/*
 * Makes the leaderboards service for the session, connects it to rejected uploads and to the
 * moment before an account is left, and disposes of it at the end. Around it, a sign-out leaves
 * the boards of running events, and the push token is handed to the service as soon as both exist.
 * The service has to be set before the other systems use it, so its system is added first.
 */
#include "leaderboards/leaderboards.h"

#include "backend/leaderboards/leaderboards_service.h"
#include "ecs/bases.h"
#include "events/boards/boards.h"
#include "host/outside/outside.h"
#include "leaderboards/global_leaderboard.h"
#include "savegame/records/savegame.h"

namespace {

struct LeaderboardsServiceInitializeSystem final : SetupSystem, ecs::TearDownSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const auto service = std::make_shared<LeaderboardsService>(contexts);
        // Both calls get the id, whichever board it belongs to: the second ignores an id that
        // isn't the global board's.
        service->OnScoreUploadRejected = [this](const std::string& id) {
            PurgeSavedLeaderboardData(contexts, id);
            RejoinGlobalLeaderboard(contexts, id);
        };
        contexts.service.ReplaceLeaderboardsService(service);
        // This hook lives outside the contexts, yet shares the service and refers to app. TearDown
        // therefore has to clear it.
        host::outside().accounts.beforeLeaving = [&app = app, service] {
            if (app.hasPushToken() && !app.pushToken().empty()) service->RemoveNotificationToken();
        };
    }
    void TearDown() override
    {
        // Cleared before the service is disposed of, so that leaving an account later can't call
        // into it.
        host::outside().accounts.beforeLeaving = nullptr;
        if (contexts.service.hasLeaderboardsService()) contexts.service.leaderboardsService()->Dispose();
    }
};

/// A division belongs to the account: the next player who signs in joins again.
struct RemoveLeaderboardIdOnLogoutSystem final : AppReaction {
    explicit RemoveLeaderboardIdOnLogoutSystem(Contexts& all) : AppReaction(all, Lost(AppMatcher::LoggedIn())) {}
    void Execute(AppEntities) override
    {
        // Just the boards of events. The global board is destroyed by its own system on the same
        // signal.
        for (const auto& event : game.gameSavegame()->EventsSavegame.ActiveEvents)
            if (HasLeaderboard(*event)) LeaveBoard(*event);
    }
};

/// Also after a sign-in: the backend keeps the token by account.
struct UpdateNotificationTokenOnTokenReceivedSystem final : AppReaction {
    explicit UpdateNotificationTokenOnTokenReceivedSystem(Contexts& all)
        : AppReaction(all, Gained(AppMatcher::PushToken()), Gained(AppMatcher::LoggedIn()))
    {}
    // A sign-in before the token has come is skipped; the token's arrival then triggers the
    // update.
    bool Accepts(const AppEntity&) const override { return app.hasPushToken(); }
    void Execute(AppEntities) override
    {
        contexts.service.leaderboardsService()->UpdateNotificationToken(app.pushToken());
    }
};

/// For a token that came before the game's features were made.
struct UpdateNotificationTokenOnLeaderboardServiceInitializedSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        if (app.hasPushToken()) contexts.service.leaderboardsService()->UpdateNotificationToken(app.pushToken());
    }
};

} // namespace

LeaderboardsFeature::LeaderboardsFeature(Contexts& contexts)
{
    // The order matters: the last system's Initialize uses the service that this one sets.
    Add<LeaderboardsServiceInitializeSystem>(contexts);
    Add<RemoveLeaderboardIdOnLogoutSystem>(contexts);
    Add<UpdateNotificationTokenOnTokenReceivedSystem>(contexts);
    Add<UpdateNotificationTokenOnLeaderboardServiceInitializedSystem>(contexts);
}
