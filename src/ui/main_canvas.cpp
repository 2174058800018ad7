/*
 * Fits the interface to the screen and keeps it clear of notches and the banner. SafeAreaSystem
 * measures the margins and stores them in the ui context; SafeAreaView listens for them and for
 * the banner flag, and moves its areas. MainCanvas adapts its match value to the aspect of the
 * screen, while the initialize system gives it the reference resolution and puts the safe area
 * under it.
 */
#include "ui/main_canvas.h"

#include "host/engine.h"
#include "host/scene/screen.h"
#include "ui/prefabs.h"
#include "ui/view_proxy.h"

namespace {

constexpr float kBannerHeight = 168;
constexpr float kDesignAspect = 0.46153846f; // of a 1080 × 2340 screen, for which the match value is written

class MainCanvas final : public UiPrismView {
public:
    // Kept before Setup changes the match, so that each new screen size starts from the template's
    // value and factors don't pile up.
    void OnWake() override { originalMatch_ = canvas().match(); }
    void SetReferenceResolution(host::Vec2 resolution) { canvas().SetReferenceResolution(resolution); }

private:
    void Setup() override
    {
        // MainCanvasInitializeSystem reaches the canvas through the entity with this flag.
        entity().isMainCanvas(true);
        Listen<IAnyDynamicScreenSizeListener>([this] {
            const DynamicScreenSizeComponent& screen = contexts().app.dynamicScreenSize();
            // An aspect of 0.4615 leaves the match as it was; a 3:4 screen multiplies it by 1.625.
            canvas().SetMatch(screen.ScreenWidth / screen.ScreenHeight * originalMatch_ / kDesignAspect);
        });
    }
    host::Canvas& canvas() const { return *object().get<host::Canvas>(); }

    float originalMatch_ = 0;
};

/// Holds all of the interface, clear of notches and of the banner.
class SafeAreaView final : public UiPrismView {
    void Setup() override
    {
        entity().AddSafeAreaParent(*safeAreaParent_);
        entity().AddOverlayAreaParent(*overlayParent_);
        Watch<IAnySafeAreaListener, IAnyShowBannerListener, IAnyShowBannerRemovedListener>([this] { MakeRoom(); });
    }

    void MakeRoom()
    {
        const SafeAreaComponent& margins = contexts().ui.safeArea();
        safeArea_->SetOffsets(safeArea_->offsetMin(), {safeArea_->offsetMax().x, -margins.TopPadding});
        // The bottom margin is added to the banner's own height: a margin of 32 gives 200.
        bannerSafeArea_->SetSizeDelta({bannerSafeArea_->sizeDelta().x, margins.BottomPadding + kBannerHeight});
        const bool isShown = contexts().game.isShowBanner();
        bannerSafeArea_->SetActive(isShown);
        // Reads the banner's size, so it has to come after the new size is set. A hidden banner
        // takes no room, not even the bottom margin.
        safeAreaParent_->SetOffsets({0, isShown ? bannerSafeArea_->size().y : 0}, {});
    }

    host::Child<host::Object> safeArea_{*this, "SafeArea"};
    host::Child<host::Object> safeAreaParent_{*this, "SafeAreaParent"};
    host::Child<host::Object> overlayParent_{*this, "OverlayParent"};
    host::Child<host::Object> bannerSafeArea_{*this, "BannerSafeArea"};
};

HOST_BEHAVIOUR(MainCanvas);
HOST_BEHAVIOUR(SafeAreaView);

struct SafeAreaSystem final : AppReaction, ecs::InitializeSystem {
    explicit SafeAreaSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::DynamicScreenSize())) {}
    void Initialize() override { Measure(); }
    void Execute(AppEntities) override { Measure(); }

    /// Converts the margins from pixels to units of the canvas.
    void Measure()
    {
        const host::Rect safe = host::engine().safeArea();
        const float height = float(host::engine().screenSize().y);
        const float reference = game.mainCanvasConfig()->ReferenceResolution.y;
        // With a screen 2340 high, a reference of 1170 and a safe area from 100 to 2200, the top
        // margin is 140 pixels or 70 units, and the bottom one 100 pixels or 50 units.
        ui.ReplaceSafeArea((height - safe.top()) / height * reference, safe.y / height * reference);
    }
};

struct MainCanvasInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        host::Object& canvas = *ui.mainCanvasEntity()->gameObjectLink().get();
        canvas.get<MainCanvas>()->SetReferenceResolution(game.mainCanvasConfig()->ReferenceResolution);
        AddPrefab(ui.CreateEntity(), "SafeArea", &canvas);
    }
};

} // namespace

MainCanvasFeature::MainCanvasFeature(Contexts& contexts)
{
    Add<SafeAreaSystem>(contexts);
    Add<MainCanvasInitializeSystem>(contexts);
}
