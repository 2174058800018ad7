// Rewarded ad button: a button that plays a video is off while its placement has none. What a click does is up to the
// screen. On the screen's root, for the child "RewardedAdUiButton" unless "Button" names another:
//     "RewardedAdUiButton": { "Placement": "free_gems" }
#include "ads/ad_service.h"
#include "host/data/record.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

constexpr host::Color kNoAdColor = host::Color::Hex(0x5A627E);

class RewardedAdUiButton final : public UiPrismView {
    void Setup() override
    {
        PrismButton& button = object().GetChild<PrismButton>(button_);
        host::Image& face = button.object().GetChild<host::Image>("Face");
        Watch<IAnyAdStateListener>([this, &button, &face, color = face.color] {
            const bool isReady = IsAdReady(contexts().game, placement_);
            button.SetInteractable(isReady);
            face.color = isReady ? color : kNoAdColor;
        });
    }
    void Describe(host::Fields& fields) override { fields("Placement", placement_)("Button", button_); }

    std::string button_ = "RewardedAdUiButton";
    std::string placement_;
};

HOST_BEHAVIOUR(RewardedAdUiButton);

} // namespace
