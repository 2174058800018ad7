// Help views: hints for a player who is stuck.

#include "ages/ages.h"
#include "app/translate.h"
#include "config/age_config.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "host/world/stronghold.h"
#include "progression/help/help.h"
#include "ui/button.h"
#include "ui/landscape.h"
#include "ui/view.h"

namespace {

/// Points at the way back to easier battles.
class StuckBattleSelectionUiView final : public UiPrismView {
    void Setup() override
    {
        // The view can lose its link during this tenth of a second, so the link is tested before
        // contexts() is used.
        host::DelayedCall(object(), 0.1f, [this] {
            if (isLinked() && ShouldHintAtBattleSelection(contexts().game)) Show();
        });
    }
    void Show()
    {
        // The listener is added only together with the hint, so a tap while no arrow swings
        // doesn't touch the hint's state.
        button_->AddClickListener([this] {
            Stop();
            HideBattleSelectionHint(contexts().game);
        });
        // Read before the swing begins, because both ends are reckoned from it: from x = 50 the
        // arrow goes to 30 and back, 0.2 seconds a round, until Stop().
        restX_ = arrowTransform_->anchoredPosition().x;
        hint_ = host::Sequence(object())
                    .Append(host::SlideXTo(*arrowTransform_, restX_ - 20, 0.1f))
                    .Append(host::SlideXTo(*arrowTransform_, restX_, 0.1f))
                    .Repeat(host::kEndless);
    }
    void Stop()
    {
        // A swing can be cut off anywhere between its ends, so the arrow is put back to its
        // resting x; y stays as it is.
        if (hint_.isPlaying()) arrowTransform_->SetAnchoredPosition({restX_, arrowTransform_->anchoredPosition().y});
        hint_.Kill();
    }

    host::Child<PrismButton> button_{*this, "PreviousBattleButton"};
    host::Child<host::Object> arrowTransform_{*this, "PreviousBattleButton/Icon"};
    Motion hint_;
    float restX_ = 0;
};

class StuckMainUiView final : public UiPrismView {
    void Setup() override { levelLabel_->SetText(Translate("General", "Level", 1)); }
    host::Child<host::Text> levelLabel_{*this, "LevelLabel"};
};

/// From the second age on, the player may also go back to battles of an earlier age.
class StuckMainUiView_new final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        // The list of ages must not be empty here.
        const AgeConfig& first = *GetCurrentTimeLineConfig(game).Ages.front();
        // Ages count from 0: the panel is hidden in age 0 and shown from age 1 on.
        previousBattleInfo_->SetActive(game.currentAge() > 0);
        landscape_->SetMap(first.MapPrefab);
        stronghold_->SetPicture(first.BasePrefab, host::Side::Enemy);
    }
    host::Child<host::Object> previousBattleInfo_{*this, "PreviousBattleInfo"};
    host::Child<Landscape> landscape_{*this, "PreviousBattleInfo/Landscape"};
    host::Child<host::Stronghold> stronghold_{*this, "PreviousBattleInfo/Stronghold"};
};

HOST_BEHAVIOUR(StuckBattleSelectionUiView);
HOST_BEHAVIOUR(StuckMainUiView);
HOST_BEHAVIOUR(StuckMainUiView_new);

} // namespace
