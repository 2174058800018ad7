// Battle selection: the home screen's button that begins the next battle, and the arrows to those that were won before.

#include "battle/flow/battle.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "ui/button.h"
#include "ui/step_button.h"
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
        previous_.SetUsable(current() > 0);
        next_.SetUsable(current() < max());
    }

    host::Child<host::Graphic> blink_{*this, "Blink"};
    host::ObjectRef light_; // its object, no longer below this one
    host::Child<host::Object> battleButtons_{*this, "BattleButtons"};
    StepButton previous_{*this, "PreviousBattleButton"};
    StepButton next_{*this, "NextBattleButton"};
    Motion blinking_;
};

HOST_BEHAVIOUR(HomeScreenUiView);
HOST_BEHAVIOUR(BattleSelectUiView);

} // namespace
