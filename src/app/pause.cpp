/*
 * Records why the app was paused when AppPaused appears, and when it is lost, logs and removes
 * that reason and sets isCloudSavegameWrite.
 */
#include "app/pause.h"

#include "ecs/bases.h"
#include "host/log.h"

namespace {

struct AppPauseRemoveSystem final : AppReaction {
    explicit AppPauseRemoveSystem(Contexts& all) : AppReaction(all, Lost(AppMatcher::AppPaused())) {}
    // Without a stored type there is nothing to name or remove, so the loss is ignored.
    bool Accepts(const AppEntity&) const override { return app.hasAppPauseType(); }
    void Execute(AppEntities) override
    {
        host::log().Info("<color=yellow><b>AppPause: " + std::string(host::EnumName(app.appPauseType())) +
                         "</b></color>");
        app.RemoveAppPauseType();
        app.isCloudSavegameWrite(true);
    }
};

struct AppPauseSystem final : AppReaction {
    explicit AppPauseSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::AppPaused())) {}
    void Execute(AppEntities) override { app.ReplaceAppPauseType(reason()); }

    AppPauseType reason() const
    {
        // The ad is asked first: during an ad and a purchase at once, the type is Ad.
        if (game.isVideoAdPlaying()) return AppPauseType::Ad;
        if (game.isIapPurchaseProcessing()) return AppPauseType::Shop;
        return AppPauseType::User;
    }
};

} // namespace

AppPauseFeature::AppPauseFeature(Contexts& contexts)
{
    Add<AppPauseRemoveSystem>(contexts);
    Add<AppPauseSystem>(contexts);
}
