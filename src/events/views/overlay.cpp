// Event overlay: armies march across the screen while the game changes its mode behind them.

#include "app/game_mode.h"
#include "events/entering.h"
#include "host/scene/input.h"
#include "host/widgets/graphic.h"
#include "ui/view.h"

namespace {

/// Also the default one, for an event that is gone.
class EventStoryEnterOverlayUiView : public UiPrismView {
protected:
    void Setup() override
    {
        constexpr float kFade = 0.3f, kMarch = 160;
        const ChangeGameModeComponent change = entity().gameEntityRef()->changeGameMode(); // it lives for one frame
        object().SetLastSibling();
        host::input().PointerLost(); // or a price button that is still held would spend the other mode's coins
        // At the end of an event the switch is made already, and must not be seen.
        group_->alpha = IsGameMode(contexts().game, change.GameMode) ? 1 : 0.5f;
        host::Sequence passage(object());
        passage.Append(host::FadeTo(*group_, 1, kFade))
            .Wait(0.3f)
            .Call([this, change] { SwitchGameMode(contexts(), change); })
            .Wait(0.1f)
            .Append(host::FadeTo(*group_, 0, kFade))
            .Call([this] { entity().isDestroyed(true); });

        marching_ = Slide(*bands_, kMarch);
        passage_ = passage.IgnoreTimeScale();
    }
    static host::Tween Slide(host::Object& part, float way)
    {
        constexpr float kSeconds = 1; // of the whole passage
        return host::SlideXTo(part, part.anchoredPosition().x + way, kSeconds)
            .With(host::Ease::Linear)
            .IgnoreTimeScale();
    }

private:
    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Object> bands_{*this, "Bands"};
    Motion passage_, marching_;
};

class EventRaceEnterOverlayUiView final : public EventStoryEnterOverlayUiView {
    void Setup() override
    {
        constexpr float kChequer = 192;
        EventStoryEnterOverlayUiView::Setup();
        running_ = Slide(*chequers_, -kChequer);
    }
    host::Child<host::Object> chequers_{*this, "Chequers"};
    Motion running_;
};

HOST_BEHAVIOUR(EventStoryEnterOverlayUiView);
HOST_BEHAVIOUR(EventRaceEnterOverlayUiView);

} // namespace
