#include "game/scene_root.h"

#include "account/cloud/cloud_save_service.h"
#include "backend/leaderboards/leaderboards_service.h"
#include "battle/earnings/earnings.h"
#include "battle/flow/battle.h"
#include "dungeons/dungeons.h"
#include "game/features.h"
#include "host/clock.h"
#include "host/data/files.h"
#include "host/guard.h"
#include "host/outside/outside.h"
#include "host/scene/template.h"
#include "platform/consent_view.h"
#include "savegame/saving.h"
#include "shop/wheel/fortune_wheel.h"
#include "ui/loading_screen.h"
#include "ui/view_proxy.h"

namespace {

/// For when the player closes the game: pays what was earned, and counts a fight that is decided.
void SettleBattle(Contexts& contexts)
{
    GameContext& game = contexts.game;
    GameEntity* session = game.battleSessionEntity();
    if (!session) return;
    if (game.isActiveBattle()) return CollectBattleRewards(game);
    const bool isPaid = game.GetGroup(GameMatcher::ActiveBattleReward()).isEmpty(); // the screen is turning black
    if (IsDungeonBattle(game) && !isPaid) EndDungeonBattleSession(contexts);
    AddConsolation(game);
    CollectBattleRewards(game);
    session->isDestroyed(true);
}

} // namespace

SceneRoot::SceneRoot() = default;
SceneRoot::~SceneRoot() = default;

void SceneRoot::Start()
{
    contexts_.ResetEntityIds();
    contexts_.AddEntityIdEventHandlers();
    contexts_.init.CreateEntity().AddAnyInitCompleteListener(*this);
    ConvertToGameEntity(contexts_, host::Instantiate(*host::FindTemplate("MainCamera"), nullptr));
    ConvertToUiEntity(contexts_, host::Instantiate(*host::FindTemplate("MainCanvas"), nullptr));
    if (!host::engine().options().scripted)
        host::outside().consent.show = ShowConsentLayer; // else it counts as refused
    systems_ = std::make_shared<InitSystems>(contexts_);
    systems_->Initialize();
    ShowLoadingScreen(contexts_);
    host::outside().Initialise("production");
}

void SceneRoot::Frame()
{
    // The hand-over to the app happens inside a pass of the init systems: they must outlive it.
    const std::shared_ptr<ecs::Feature> running = systems_;
    if (!running) return;
    const bool isStarting = !contexts_.app.isAppSystemsInitialized();
    try {
        running->Execute();
        if (running == systems_) running->Cleanup();
    } catch (const std::exception& error) {
        if (!isStarting) throw; // Cleanup is skipped, so that the requests that still wait survive
        systems_ = nullptr;     // half a game must not be saved
        host::engine().GiveUp(error);
    }
}

void SceneRoot::OnAnyInitComplete(InitEntity&)
{
    auto app = std::make_shared<AppSystems>(contexts_);
    contexts_.app.SetAppSystems(app);
    app->Initialize();
    contexts_.init.Reset();
    systems_ = std::move(app);
    isInitPhase_ = false;
}

void SceneRoot::Pause(bool paused)
{
    if (!isInitPhase_) contexts_.app.isAppPaused(paused);
    if (!paused) return;
    Frame(); // saves before the system may end us
    UploadLast();
}

/// Uploads the progress and the score of the last victory, without waiting for a slow connection.
void SceneRoot::UploadLast()
{
    constexpr int kMostTurns = 20;

    if (!systems_ || !contexts_.app.isAppSystemsInitialized() || IsDeliveringPurchase(contexts_.game)) return;
    host::Guarded([this] {
        CloudSaveService& cloud = *contexts_.service.cloudSaveService();
        const auto ignore = [](const host::Task<>&) {}; // a failure isn't reported
        const host::Task<> uploads[]{cloud.IsCloudSaveEnabled() ? cloud.UploadLast().Then(ignore) : host::Task<>(),
                                     contexts_.service.leaderboardsService()->SendQueuedScoresNow()};
        for (int i = 0; i < kMostTurns && !std::ranges::all_of(uploads, &host::Task<>::isOver); ++i) {
            host::clock().Advance(0);
            host::fileWriter().Wait();
            host::Tasks::current().Update();
        }
    });
}

/// A request that passes several systems takes a frame for each of them that runs earlier in the frame than the one
/// before. Until a purchase is delivered, the savegame isn't written.
void SceneRoot::RunLastFrames()
{
    constexpr int kFrames = 4, kMostForPurchases = 100;
    for (int i = 0; i < kFrames || (i < kMostForPurchases && IsDeliveringPurchase(contexts_.game)); ++i)
        host::Guarded([this] { Frame(); });
}

void SceneRoot::Quit()
{
    if (contexts_.app.isAppSystemsInitialized()) {
        host::clock().Advance(0); // nothing moves any more, and no fight is decided by its end
        RunLastFrames();          // for the last touch
        host::Guarded([this] { SettleBattle(contexts_); });
        host::Guarded([this] { EndSpins(contexts_.game); });
        RunLastFrames();
        UploadLast();
        RunLastFrames(); // other tasks may have ended meanwhile, a purchase among them
    }
    if (isInitPhase_)
        contexts_.init.Reset();
    else if (systems_)
        systems_->TearDown();
    systems_ = nullptr;
}
