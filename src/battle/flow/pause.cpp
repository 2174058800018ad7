/*
 * Gives the player a button during a battle that opens a panel for giving up. The button is made
 * when a battle starts, if the feature is unlocked, and the panel closes itself when the fight
 * ends. Giving up marks the session as stopped and lost, and then ends the fight by removing
 * ActiveBattle, to which other systems react.
 */
#include "battle/flow/pause.h"

#include "app/barriers.h"
#include "app/feature_names.h"
#include "home/navigation.h"
#include "ui/button.h"
#include "ui/popup.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

class PauseButtonUiView final : public UiPrismView {
    void Setup() override
    {
        // The other thumb may still be buying units where "Give up" appears.
        button_->AddClickListener(
            [this] { IgnoreFirstTaps(OpenUniqueView(contexts().ui, "PauseMenuiUiView"), kGlanceSeconds); });
    }
    host::Child<PrismButton> button_{*this, "Button"};
};

/// Offers to give up.
class PausePanelUiView final : public UiPrismView {
    void Setup() override
    {
        Listen<IAnyActiveBattleRemovedListener>([this] { entity().isOpen(false); });
        button_->AddClickListener([this] { GiveUp(); });
        constexpr float kWave = 6, kWaveSeconds = 0.5f;
        flag_->SetRotation(-kWave);
        // Starting from -6 degrees, the flag swings evenly about its upright position; there and
        // back takes one second.
        host::TurnTo(*flag_, kWave, kWaveSeconds)
            .With(host::Ease::InOutSine)
            .Repeat(host::kEndless, host::Loop::BackAndForth);
    }
    void GiveUp()
    {
        entity().isOpen(false);
        GameContext& game = contexts().game;
        // The session outlasts the fight, so both are checked. Without this a late tap could turn
        // a victory into a loss.
        if (!game.isBattleSession() || !game.isActiveBattle()) return;
        // Both marks are set before ActiveBattle goes, so that code reacting to its removal finds
        // them. ShowBattleOutcome shows no ribbon for a stopped session.
        game.battleSessionEntity()->isStopBattle(true);
        game.isBattleLost(true);
        game.isActiveBattle(false);
    }
    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Object> flag_{*this, "Flag"};
};

HOST_BEHAVIOUR(PauseButtonUiView);
HOST_BEHAVIOUR(PausePanelUiView);

struct PauseButtonUiCreateSystem final : GameReaction {
    explicit PauseButtonUiCreateSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity&) const override
    {
        return game.hasCurrentBattle() && IsFeatureUnlocked(game, Features::Pause);
    }
    void Execute(GameEntities) override
    {
        UiEntity& button = GetOrCreateUniqueView(ui, "PauseButtonUiView");
        button.isCleanupAfterBattle(true);
        // Without a corner the button keeps the parent it was created with.
        if (host::Object* corner = GetTopRightParent(ui)) button.gameObjectLink()->SetParent(corner);
    }
};

} // namespace

void AddPauseSystems(ecs::Feature& battle, Contexts& contexts)
{
    battle.AddNamed<FeatureInitializeSystem>("PauseFeatureInitializeSystem", contexts, Features::Pause,
                                             &GameEntity::AddMaxBattleUnlock, MaxBattleUnlocks::Pause);
    contexts.app.afterGameBarrier()->Add<PauseButtonUiCreateSystem>(contexts);
}
