/*
 * Shows how a fight ended: a ribbon drops in, with confetti for a victory. ShowBattleOutcome only
 * requests the view, whose Setup reads the result and the session's timer and plans everything in
 * one sequence. VictoryHead uses the same DropRibbon for its own show.
 */
#include "battle/flow/outcome.h"

#include "host/scene/tween.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

constexpr float kRibbonSeconds = 0.35f;

} // namespace

// OutBack overshoots its goal, so the ribbon shrinks from 1.6 to a little below 1 and then settles
// at 1.
void DropRibbon(host::Object& ribbon, float seconds)
{
    constexpr float kFrom = 1.6f;
    ribbon.SetScale(kFrom);
    host::ScaleTo(ribbon, 1, seconds).With(host::Ease::OutBack);
}

HOST_BEHAVIOUR(VictoryHead);

void VictoryHead::Celebrate(const AgeConfig& age, const std::function<bool(int32_t)>& takesPart)
{
    DropRibbon(*ribbon_, kRibbonSeconds);
    parade_->March(age, kRibbonSeconds / 2, takesPart);
    host::DelayedCall(object(), kRibbonSeconds, [this] { confetti_->Burst(); });
}

namespace {

/// Disappears just before the popup or the home screen comes.
class BattleOutcomeUiView final : public UiPrismView {
    void Setup() override
    {
        constexpr float kAfterLastBlow = 0.4f, kFadeSeconds = 0.15f;
        const GameContext& game = contexts().game;
        const bool won = game.isBattleWon();
        victory_->SetActive(won);
        defeat_->SetActive(!won);
        group_->alpha = 0;
        // The fade-out is counted back from the session's timer: at 2 seconds the view fades in
        // from 0.4 to 0.55 and out from 1.85 to 2. The timer must therefore be set before the view
        // is made.
        host::Sequence(object())
            .Insert(kAfterLastBlow, host::FadeTo(*group_, 1, kFadeSeconds))
            .CallAt(kAfterLastBlow, [this, won] { Announce(won); })
            .Insert(float(game.battleSessionEntity()->timer()) - kFadeSeconds, host::FadeTo(*group_, 0, kFadeSeconds));
    }
    void Announce(bool won)
    {
        DropRibbon(won ? *victory_ : *defeat_, kRibbonSeconds);
        if (won) confetti_->Burst();
    }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Object> victory_{*this, "Victory"};
    host::Child<host::Object> defeat_{*this, "Defeat"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
};

HOST_BEHAVIOUR(BattleOutcomeUiView);

} // namespace

void ShowBattleOutcome(Contexts& contexts)
{
    const GameEntity* session = contexts.game.battleSessionEntity();
    if (!session || session->isStopBattle()) return; // its event is over, or the player gave up and knows
    GetOrCreateUniqueView(contexts.ui, "BattleOutcomeUiView").isCleanupAfterBattleSession(true);
}
