#include "ui/loading_screen.h"

#include "ecs/contexts.h"
#include "host/graphic.h"
#include "host/template.h"
#include "host/tween.h"
#include "ui/subscriptions.h"

namespace {

constexpr float kFadeSeconds = 0.6f;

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
        host::FadeTo(*canvasGroup_, 0, kFadeSeconds).With(host::Ease::Linear).OnComplete([this] {
            object().SetActive(false);
        });
    }

    host::Child<host::CanvasGroup> canvasGroup_{*this, "."};
    Subscriptions subscriptions_;
};

HOST_BEHAVIOUR(LoadingScreenView);

} // namespace

void ShowLoadingScreen(Contexts& contexts)
{
    const host::Template* screen = host::findTemplate("LoadingScreenView");
    host::Instantiate(*screen, nullptr).get<LoadingScreenView>()->Initialize(contexts);
}
