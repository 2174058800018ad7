#include "app/pause.h"

#include "ecs/contexts.h"
#include "host/log.h"

namespace {

class AppPauseRemoveSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit AppPauseRemoveSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Removed(AppMatcher::AppPaused())),
          app_(contexts.app)
    {}

private:
    bool Filter(const AppEntity& entity) const override { return !entity.isAppPaused() && app_.hasAppPauseType(); }
    void Execute(std::span<AppEntity* const>) override
    {
        host::log().Info("<color=yellow><b>AppPause: " + std::string(host::enumName(app_.appPauseType())) +
                         "</b></color>");
        app_.RemoveAppPauseType();
        app_.isCloudSavegameWrite(true);
    }

    AppContext& app_;
};

class AppPauseSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit AppPauseSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::AppPaused())),
          contexts_(contexts)
    {}

private:
    bool Filter(const AppEntity& entity) const override { return entity.isAppPaused(); }
    void Execute(std::span<AppEntity* const>) override { contexts_.app.ReplaceAppPauseType(reason()); }

    AppPauseType reason() const
    {
        if (contexts_.game.isVideoAdPlaying()) return AppPauseType::Ad;
        if (contexts_.game.isIapPurchaseProcessing()) return AppPauseType::Shop;
        return AppPauseType::User;
    }

    Contexts& contexts_;
};

} // namespace

AppPauseFeature::AppPauseFeature(Contexts& contexts)
{
    Add<AppPauseRemoveSystem>(contexts);
    Add<AppPauseSystem>(contexts);
}
