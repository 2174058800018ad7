/*
 * Two paths lead to the same flag, AppSystemsInitialized: the advertising flag, or the loss of a
 * timer started at initialization. Gaining that flag builds the game, puts it into the game
 * barrier and initializes the barriers in order. Independently, a frame system keeps the screen
 * size in the app context.
 */
#include "app/game_initialize.h"

#include "app/barriers.h"
#include "ecs/bases.h"
#include "host/engine.h"
#include "host/log.h"

namespace {

constexpr double kInitializeTimeoutSeconds = 2;

/// The game doesn't wait for ever for advertising.
struct AppSystemsInitializeTimeOutSystem final : AppReaction, ecs::InitializeSystem {
    // Losing the Timer component is the sign that the time is up.
    explicit AppSystemsInitializeTimeOutSystem(Contexts& all) : AppReaction(all, Lost(AppMatcher::Timer())) {}
    void Initialize() override
    {
        AppEntity& entity = app.CreateEntity();
        entity.isAppSystemsInitializeTimeout(true);
        entity.AddTimer(kInitializeTimeoutSeconds);
    }
    // Other timers of the app context are ignored, and so is this one when the app became ready
    // first.
    bool Accepts(const AppEntity& entity) const override
    {
        return entity.isAppSystemsInitializeTimeout() && !app.isAppSystemsInitialized();
    }
    void Execute(AppEntities) override
    {
        app.isAppSystemsInitialized(true);
        if (!app.isAdFeatureInitialized()) host::log().Error("[APP_INIT_TIMEOUT] Ad not initialized in Time");
    }
};

struct AppSystemsInitializedSystem final : AppReaction {
    explicit AppSystemsInitializedSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::AdFeatureInitialized())) {}
    void Execute(AppEntities) override { app.isAppSystemsInitialized(true); }
};

struct GameSystemsCreateSystem final : AppReaction {
    GameSystemsCreateSystem(Contexts& all, std::function<std::shared_ptr<ecs::Feature>()> makeGame)
        : AppReaction(all, Added(AppMatcher::AppSystemsInitialized())),
          makeGame_(std::move(makeGame))
    {}
    void Execute(AppEntities) override
    {
        // The game has to be in its barrier before that barrier is initialized, or its systems
        // would miss the call.
        app.gameBarrier()->Add(makeGame_(), "GameSystems");
        // Systems in the first barrier can prepare what the game's need, and those in the last can
        // rely on the game being initialized.
        app.beforeGameBarrier()->Initialize();
        app.gameBarrier()->Initialize();
        app.afterGameBarrier()->Initialize();
    }

    std::function<std::shared_ptr<ecs::Feature>()> makeGame_;
};

struct DynamicScreenSizeSystem final : FrameSystem, ecs::InitializeSystem {
    using FrameSystem::FrameSystem;
    // Stored at once, because Execute reads the component for its comparison.
    void Initialize() override { Store(host::engine().screenSize()); }
    void Execute() override
    {
        const host::Vec2i size = host::engine().screenSize();
        const DynamicScreenSizeComponent& known = app.dynamicScreenSize();
        // Without this check the component would be replaced in every frame, and reactions to it,
        // such as the camera's, would run each time.
        if (known.ScreenHeight == float(size.y) && known.ScreenWidth == float(size.x)) return;
        host::log().Info("Updated safe area");
        Store(size);
    }
    // Height comes first: a screen of 1080 by 1920 is stored as 1920, 1080.
    void Store(host::Vec2i size) { app.ReplaceDynamicScreenSize(float(size.y), float(size.x)); }
};

} // namespace

GameInitializeFeature::GameInitializeFeature(Contexts& contexts,
                                             std::function<std::shared_ptr<ecs::Feature>()> makeGame)
{
    Add<AppSystemsInitializeTimeOutSystem>(contexts);
    Add<AppSystemsInitializedSystem>(contexts);
    Add<GameSystemsCreateSystem>(contexts, std::move(makeGame));
    Add<DynamicScreenSizeSystem>(contexts);
}
