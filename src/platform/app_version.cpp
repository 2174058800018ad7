/*
 * Opens a notice popup when the version check fails, at two moments: when the cloud provider
 * becomes ready and when the app returns from a pause. Both cases are one system class added
 * twice, differing in trigger and name. The popup's update button and the separate store button
 * reach the store through the same call, so the way there is kept in one place.
 */
#include "platform/app_version.h"

#include "app/device.h"
#include "ecs/bases.h"
#include "ui/button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

struct AppVersionCheckSystem final : AppReaction {
    AppVersionCheckSystem(Contexts& all, const auto& trigger) : AppReaction(all, trigger) {}
    bool Accepts(const AppEntity&) const override { return !IsValidAppVersion(game); }
    void Execute(AppEntities) override { OpenUniqueView(ui, "AppVersionNoticePopup"); }
};

/// Both buttons end the game.
class AppVersionNoticeUiView final : public UiPrismView {
    void Setup() override
    {
        quitButton_->AddClickListener(CloseApplication);
        // The store is asked for first, because the second call ends the game.
        updateButton_->AddClickListener([] {
            OpenStore();
            CloseApplication();
        });
    }
    host::Child<PrismButton> quitButton_{*this, "QuitButton"};
    host::Child<PrismButton> updateButton_{*this, "UpdateButton"};
};

class OpenStoreButtonView final : public host::Behaviour {
    void OnWake() override { button_->AddClickListener(OpenStore); }
    host::Child<PrismButton> button_{*this, "."};
};

HOST_BEHAVIOUR(AppVersionNoticeUiView);
HOST_BEHAVIOUR(OpenStoreButtonView);

} // namespace

void OpenStore() { Rate(); }

AppVersionFeature::AppVersionFeature(Contexts& contexts)
{
    // The explicit names tell the two instances of the same class apart.
    AddNamed<AppVersionCheckSystem>("AppVersionCheckInitializeSystem", contexts,
                                    Gained(AppMatcher::CloudProviderInit()));
    AddNamed<AppVersionCheckSystem>("AppVersionCheckOnAppPauseSystem", contexts, Lost(AppMatcher::AppPaused()));
}
