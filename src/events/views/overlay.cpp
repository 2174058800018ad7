// Event overlay: armies march across the screen while the game changes its mode behind them.

#include "app/game_mode.h"
#include "events/entering.h"
#include "host/widgets/graphic.h"
#include "ui/view.h"

namespace {

class EventEnterOverlayUiView final : public UiPrismView {
    void Setup() override
    {
        constexpr float kFade = 0.3f, kMarch = 160, kChequer = 192;
        const ChangeGameModeComponent change = entity().gameEntityRef()->changeGameMode(); // it lives for one frame
        object().SetLastSibling();
        // At the end of an event the switch is made already, and must not be seen.
        group_->alpha = IsGameMode(contexts().game, change.GameMode) ? 1 : 0.5f;
        host::Sequence passage(object());
        passage.Append(host::FadeTo(*group_, 1, kFade))
            .Wait(0.2f)
            .Call([this] { CloseAllOthers(); })
            .Wait(0.1f)
            .Call([this, change] { SwitchGameMode(contexts(), change); })
            .Wait(0.1f)
            .Append(host::FadeTo(*group_, 0, kFade))
            .Call([this] { entity().isDestroyed(true); });

        const float seconds = passage.duration();
        const auto slide = [&](host::Object& part, float way) {
            passage.Insert(0, host::SlideXTo(part, part.anchoredPosition().x + way, seconds).With(host::Ease::Linear));
        };
        slide(*bands_, kMarch);
        if (chequers_) slide(*chequers_, -kChequer);
        passage_ = passage.IgnoreTimeScale();
    }
    void CloseAllOthers()
    {
        for (UiEntity& open : contexts().ui.GetGroup(UiMatcher::Open())) open.isOpen(false);
    }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Object> bands_{*this, "Bands"};
    host::Child<host::Object> chequers_{*this, "Chequers", host::kOptional};
    Motion passage_;
};

HOST_BEHAVIOUR(EventEnterOverlayUiView);

} // namespace
