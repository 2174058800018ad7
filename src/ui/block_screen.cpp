#include "ui/block_screen.h"

#include "host/data/record.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

constexpr float kFadeSeconds = 0.3f;

class BlockScreenView final : public UiPrismView,
                              public host::IFrame,
                              IAnyIapPurchaseProcessingListener,
                              IAnyIapPurchaseProcessingRemovedListener,
                              IAnyVideoAdPlayingListener,
                              IAnyVideoAdPlayingRemovedListener,
                              IAnyAuthenticationInProgressListener,
                              IAnyAuthenticationInProgressRemovedListener {
    void Setup() override
    {
        Listen<IAnyIapPurchaseProcessingListener>(*this);
        Listen<IAnyIapPurchaseProcessingRemovedListener>(*this);
        Listen<IAnyVideoAdPlayingListener>(*this);
        Listen<IAnyVideoAdPlayingRemovedListener>(*this);
        Listen<IAnyAuthenticationInProgressListener>(*this);
        Listen<IAnyAuthenticationInProgressRemovedListener>(*this);
        object().SetActive(false);
    }
    void Describe(host::Fields& fields) override { fields("Speed", speed_); }

    void OnAnyIapPurchaseProcessing(GameEntity&) override { Update(); }
    void OnAnyIapPurchaseProcessingRemoved(GameEntity&) override { Update(); }
    void OnAnyVideoAdPlaying(GameEntity&) override { Update(); }
    void OnAnyVideoAdPlayingRemoved(GameEntity&) override { Update(); }
    void OnAnyAuthenticationInProgress(UiEntity&) override { Update(); }
    void OnAnyAuthenticationInProgressRemoved(UiEntity&) override { Update(); }

    /// As long as one of the causes holds.
    void Update()
    {
        const bool blocks = contexts().game.isIapPurchaseProcessing() || contexts().game.isVideoAdPlaying() ||
                            contexts().ui.isAuthenticationInProgress();
        if (blocks == object().isActive()) return;
        object().SetLastSibling();
        object().SetActive(blocks);
    }
    void OnEnable() override
    {
        auto& group = *object().get<host::CanvasGroup>();
        fade_.Kill();
        group.alpha = 0;
        fade_ = host::FadeTo(group, 1, kFadeSeconds);
    }
    void OnFrame(float seconds) override { loadingIcon_->SetRotation(loadingIcon_->rotation() - speed_ * seconds); }

    host::Child<host::Object> loadingIcon_{*this, "LoadingIcon"};
    float speed_ = 90; // degrees per second
    host::Tween fade_;
};

HOST_BEHAVIOUR(BlockScreenView);

struct BlockScreenInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { AddPrefab(ui.CreateEntity(), "BlockInputView"); }
};

} // namespace

BlockScreenFeature::BlockScreenFeature(Contexts& contexts) { Add<BlockScreenInitializeSystem>(contexts); }
