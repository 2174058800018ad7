/*
 * Shows the loading template until the app's systems report that they are initialized, then
 * removes it. The view subscribes to that report, which starts one sequence: the bar fills, a
 * still picture replaces the layers, the canvas group fades and the object is switched off.
 */
#include "ui/loading_screen.h"

#include "ecs/contexts.h"
#include "ecs/subscriptions.h"
#include "host/data/record.h"
#include "host/draw/painter.h"
#include "host/draw/renderer.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"

namespace {

/// A wave of gold runs along its chevrons, for as long as it takes.
class LoadingBar final : public host::Graphic, public host::IFrame {
public:
    host::Tween Fill(float seconds)
    {
        // From here on the tween alone writes lit_; OnFrame would otherwise keep moving and
        // wrapping it.
        isFilling_ = true;
        return host::Change(object(), lit_, kChevrons, seconds, [this](float lit) { lit_ = lit; });
    }
    void OnFrame(float seconds) override
    {
        constexpr float kChevronsPerSecond = 24, kRest = 6;
        // The wave counts past the 14 chevrons up to 20, so all of them stay lit from 13 to 20:
        // about 0.3 seconds of a round of 0.83.
        if (!isFilling_) lit_ = std::fmod(lit_ + seconds * kChevronsPerSecond, kChevrons + kRest);
    }

private:
    static constexpr int kChevrons = 14;

    void Describe(host::Fields& f) override { f("Sprite", sprite_); }
    void Draw(host::Painter& painter) override
    {
        const host::Rect rect = object().rect();
        // Both ends touch the edges: in a rect 400 wide with chevrons 10 wide, 13 steps of 30 put
        // the last one at 390.
        const float width = rect.h * sprite_.size().x / sprite_.size().y, step = (rect.w - width) / (kChevrons - 1);
        for (int i = 0; i < kChevrons; ++i)
            painter.Draw(sprite_, {rect.x + step * float(i), rect.y, width, rect.h},
                         host::Color::Hex(float(i) <= lit_ ? 0xFFC144 : 0x42495B));
    }

    host::Sprite sprite_;
    float lit_ = 0;
    bool isFilling_ = false;
};

/// Shows layers as one picture: fading each by itself, they would shine through each other.
class LoadingStill final : public host::Graphic {
public:
    void TakeOver(host::CanvasGroup& layers)
    {
        layers_ = &layers.object();
        layers.alpha = 0;
        object().SetActive(true);
    }
    void OnDisable() override { picture_.reset(); }

private:
    void Draw(host::Painter& painter) override
    {
        // The picture is painted at the first draw and then kept, so later changes to the layers
        // don't show. A lost texture is painted again.
        if (!picture_ || picture_->isLost()) {
            // Takes this object's own transform out of the painter's, which leaves the way from
            // world space to the target.
            const host::Affine toPicture = painter.transform * object().toWorld().inverse();
            picture_.emplace(int(painter.clip().w), int(painter.clip().h));
            picture_->Paint([&](host::Painter& copy) {
                for (const auto& layer : layers_->children()) host::DrawTree(*layer, copy, toPicture);
            });
        }
        picture_->DrawTo(painter, object().rect());
    }

    const host::Object* layers_ = nullptr;
    std::optional<host::RenderTexture> picture_;
};

class LoadingScreenView final : public host::Behaviour {
public:
    void Initialize(Contexts& contexts)
    {
        subscriptions_.Listen<IAnyAppSystemsInitializedListener>(contexts, [this] { Leave(); });
        canvasGroup_->alpha = 1;
        // Leave doesn't clear this, so touches stay blocked during the fade, until the object is
        // inactive.
        canvasGroup_->blocksTouches = true;
    }

private:
    void Leave()
    {
        constexpr float kFillSeconds = 0.15f, kFadeSeconds = 0.45f;
        // The bar has to be full before the still takes over, because the picture doesn't follow
        // it afterwards.
        host::Sequence(object())
            .Append(bar_->Fill(kFillSeconds))
            .Call([this] { still_->TakeOver(*layers_); })
            .Append(host::FadeTo(*canvasGroup_, 0, kFadeSeconds).With(host::Ease::Linear))
            .Call([this] { object().SetActive(false); });
    }

    host::Child<host::CanvasGroup> canvasGroup_{*this, "."};
    host::Child<host::CanvasGroup> layers_{*this, "Layers"};
    host::Child<LoadingBar> bar_{*this, "Layers/Bar"};
    host::Child<LoadingStill> still_{*this, "Still"};
    Subscriptions subscriptions_;
};

HOST_BEHAVIOUR(LoadingStill);
HOST_BEHAVIOUR(LoadingScreenView);
HOST_BEHAVIOUR(LoadingBar);

} // namespace

void ShowLoadingScreen(Contexts& contexts)
{
    const host::Template* screen = host::FindTemplate("LoadingScreenView");
    host::Instantiate(*screen, nullptr).get<LoadingScreenView>()->Initialize(contexts);
}
