#include "ui/loading_screen.h"

#include "ecs/contexts.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "ui/subscriptions.h"

namespace {

constexpr float kLoadingFadeSeconds = 0.6f;

class LoadingScreenView final : public host::Behaviour, IAnyAppSystemsInitializedListener {
public:
    void Initialize(Contexts& contexts)
    {
        subscriptions_.Add<IAnyAppSystemsInitializedListener>(contexts, *this);
        canvasGroup_->alpha = 1;
        canvasGroup_->blocksTouches = true;
    }

private:
    void OnAnyAppSystemsInitialized(AppEntity&) override
    {
        host::FadeTo(*canvasGroup_, 0, kLoadingFadeSeconds).With(host::Ease::Linear).OnComplete([this] {
            object().SetActive(false);
        });
    }

    host::Child<host::CanvasGroup> canvasGroup_{*this, "."};
    Subscriptions subscriptions_;
};

/// A wave of gold runs along its chevrons, for as long as it takes.
class LoadingBar final : public host::Behaviour, public host::IFrame {
    void OnFrame(float seconds) override
    {
        time_ += seconds;
        const int count = int(object().children().size());
        const int lit = int(time_ * kChevronsPerSecond) % (count + kRest);
        for (int i = 0; i < count; ++i)
            object().children()[size_t(i)]->get<host::Graphic>()->color =
                host::Color::Hex(i <= lit ? 0xFFC144 : 0x42495B);
    }

    static constexpr float kChevronsPerSecond = 24;
    static constexpr int kRest = 6;
    float time_ = 0;
};

HOST_BEHAVIOUR(LoadingScreenView);
HOST_BEHAVIOUR(LoadingBar);

} // namespace

void ShowLoadingScreen(Contexts& contexts)
{
    const host::Template* screen = host::findTemplate("LoadingScreenView");
    host::Instantiate(*screen, nullptr).get<LoadingScreenView>()->Initialize(contexts);
}
