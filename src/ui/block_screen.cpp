/*
 * Covers the screen while a purchase, a video or a sign-in is under way. The setup system creates
 * one entity with the prefab, whose view watches the start and end of all three. Each change leads
 * to Update, which reads the whole state afresh, so it doesn't matter which one fired.
 */
#include "ui/block_screen.h"

#include "host/data/record.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

constexpr float kFadeSeconds = 0.3f;

class BlockScreenView final : public UiPrismView, public host::IFrame {
    void Setup() override
    {
        Watch<IAnyIapPurchaseProcessingListener, IAnyIapPurchaseProcessingRemovedListener, IAnyVideoAdPlayingListener,
              IAnyVideoAdPlayingRemovedListener, IAnyAuthenticationInProgressListener,
              IAnyAuthenticationInProgressRemovedListener>([this] { Update(); });
    }
    void Describe(host::Fields& fields) override { fields("Speed", speed_); }

    /// Shows the screen as long as one of its causes holds.
    void Update()
    {
        const bool isBusy = contexts().game.isIapPurchaseProcessing() || contexts().game.isVideoAdPlaying();
        const bool isSigningIn = contexts().ui.isAuthenticationInProgress();
        // A purchase or video moves the screen to the front at each update. A sign-in does so only
        // when the screen first appears, so that a popup opened later stays above it.
        if (isBusy || (isSigningIn && !object().isActive()))
            object().SetLastSibling();
        else if (wasBusy_)
            object().SetSiblingIndex(0); // a sign-in may wait for an answer in a popup that lay above before
        // Remembers only purchase and video. When one ends during a sign-in, the next update sends
        // the screen to the back, though it stays active.
        wasBusy_ = isBusy;
        // Comes last, because the test above needs to know whether the screen was active before
        // this update.
        object().SetActive(isBusy || isSigningIn);
    }
    void OnEnable() override
    {
        auto& group = *object().get<host::CanvasGroup>();
        // Starts from transparent at each showing; hiding has no fade.
        group.alpha = 0;
        fade_ = host::FadeTo(group, 1, kFadeSeconds);
    }
    void OnFrame(float seconds) override { loadingIcon_->SetRotation(loadingIcon_->rotation() - speed_ * seconds); }

    host::Child<host::Object> loadingIcon_{*this, "LoadingIcon"};
    float speed_ = 90; // degrees per second
    Motion fade_;
    bool wasBusy_ = false;
};

HOST_BEHAVIOUR(BlockScreenView);

struct BlockScreenInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { AddPrefab(ui.CreateEntity(), "BlockInputView"); }
};

} // namespace

BlockScreenFeature::BlockScreenFeature(Contexts& contexts) { Add<BlockScreenInitializeSystem>(contexts); }
