// Battle selection: the home screen's button that begins the next battle, and the arrows to those that were won before.

#include "battle/flow/battle.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

class HomeScreenUiView final : public UiPrismView {
    void Setup() override
    {
        startMatchButton_->AddClickListener([this] { TryStartABattle(contexts(), contexts().game.gameMode()); });
    }

    host::Child<PrismButton> startMatchButton_{*this, "StartMatchButton"};
};

/// Lets the player choose a battle that was won before.
class BattleSelectUiView final : public UiPrismView {
    void Setup() override
    {
        previous_->AddClickListener([this] { Select(-1); });
        next_->AddClickListener([this] { Select(1); });
        light_ = blink_->object();
        light_->SetParent(object().parent()); // on the field, under the buttons of all bars
        light_->SetSiblingIndex(0);
        Watch<IAnyCurrentAgeListener, IAnyCurrentBattleListener>([this] { Update(); });
    }
    void Cleanup() override
    {
        if (light_) light_->Destroy();
    }

    int current() const { return contexts().game.currentBattle(); }
    int max() const { return contexts().game.maxBattle(); }

    void Select(int step)
    {
        contexts().game.ReplaceCurrentBattle(std::clamp(current() + step, 0, max()));
        Blink();
    }
    /// The field of the next battle appears out of a flash. There is a pause between flashes, or quick taps would make
    /// them flicker.
    void Blink()
    {
        if (blinking_.isPlaying()) return;
        blink_->color.a = 0.5f;
        blinking_ = host::Sequence(object()).Append(host::FadeTo(*blink_, 0, 0.25f)).Wait(0.5f);
    }
    void Update()
    {
        battleButtons_->SetActive(max() != 0);
        Show(*previous_, *previousGroup_, current() > 0);
        Show(*next_, *nextGroup_, current() < max());
    }
    static void Show(PrismButton& button, host::CanvasGroup& group, bool usable)
    {
        group.alpha = usable ? 1 : 0;
        button.SetInteractable(usable);
    }

    host::Child<host::Graphic> blink_{*this, "Blink"};
    host::ObjectRef light_; // its object, no longer below this one
    host::Child<host::Object> battleButtons_{*this, "BattleButtons"};
    host::Child<PrismButton> previous_{*this, "PreviousBattleButton"};
    host::Child<host::CanvasGroup> previousGroup_{*this, "PreviousBattleButton"};
    host::Child<PrismButton> next_{*this, "NextBattleButton"};
    host::Child<host::CanvasGroup> nextGroup_{*this, "NextBattleButton"};
    Motion blinking_;
};

HOST_BEHAVIOUR(HomeScreenUiView);
HOST_BEHAVIOUR(BattleSelectUiView);

} // namespace
