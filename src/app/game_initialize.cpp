#include "app/game_initialize.h"

#include "app/barriers.h"
#include "ecs/contexts.h"
#include "host/engine.h"
#include "host/log.h"

namespace {

constexpr double kInitializeTimeoutSeconds = 2;

/// The game doesn't wait for ever for advertising.
class AppSystemsInitializeTimeOutSystem final : public ecs::ReactiveSystem<AppEntity>, public ecs::InitializeSystem {
public:
    explicit AppSystemsInitializeTimeOutSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Removed(AppMatcher::Timer())),
          app_(contexts.app)
    {}

private:
    void Initialize() override
    {
        AppEntity& entity = app_.CreateEntity();
        entity.isAppSystemsInitializeTimeout(true);
        entity.AddTimer(kInitializeTimeoutSeconds);
    }
    bool Filter(const AppEntity& entity) const override
    {
        return entity.isAppSystemsInitializeTimeout() && !entity.hasTimer() && !app_.isAppSystemsInitialized();
    }
    void Execute(std::span<AppEntity* const>) override
    {
        app_.isAppSystemsInitialized(true);
        if (!app_.isAdFeatureInitialized()) host::log().Error("[APP_INIT_TIMEOUT] Ad not initialized in Time");
    }

    AppContext& app_;
};

class AppSystemsInitializedSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit AppSystemsInitializedSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::AdFeatureInitialized())),
          app_(contexts.app)
    {}

private:
    void Execute(std::span<AppEntity* const>) override { app_.isAppSystemsInitialized(true); }
    AppContext& app_;
};

class GameSystemsCreateSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    GameSystemsCreateSystem(Contexts& contexts, std::function<std::shared_ptr<ecs::Feature>()> makeGame)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::AppSystemsInitialized())),
          app_(contexts.app),
          makeGame_(std::move(makeGame))
    {}

private:
    void Execute(std::span<AppEntity* const>) override
    {
        app_.gameBarrier()->Add(makeGame_(), "GameSystems");
        app_.beforeGameBarrier()->Initialize();
        app_.gameBarrier()->Initialize();
        app_.afterGameBarrier()->Initialize();
    }

    AppContext& app_;
    std::function<std::shared_ptr<ecs::Feature>()> makeGame_;
};

class DynamicScreenSizeSystem final : public ecs::System, public ecs::InitializeSystem, public ecs::ExecuteSystem {
public:
    explicit DynamicScreenSizeSystem(Contexts& contexts) : app_(contexts.app) {}

private:
    void Initialize() override { Store(host::engine().screenSize()); }
    void Execute() override
    {
        const host::Vec2i size = host::engine().screenSize();
        const DynamicScreenSizeComponent& known = app_.dynamicScreenSize();
        if (known.ScreenHeight == float(size.y) && known.ScreenWidth == float(size.x)) return;
        host::log().Info("Updated safe area");
        Store(size);
    }
    void Store(host::Vec2i size) { app_.ReplaceDynamicScreenSize(float(size.y), float(size.x)); }

    AppContext& app_;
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
