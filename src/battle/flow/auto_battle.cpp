/*
 * Lets the game play on by itself: it buys units during a battle and starts the next battle from
 * the home screen. The AutoBattle entity is shared by all parts here; Active on it means switched
 * on, and Used that the player has touched the switch. The button in battle flips Active, and the
 * spawn system and the countdown react to it.
 */
#include "battle/flow/auto_battle.h"

#include "app/barriers.h"
#include "app/translate.h"
#include "battle/flow/battle.h"
#include "config/unit_config.h"
#include "host/scene/input.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/colors.h"
#include "ui/view.h"

namespace {

// Creates the entity that the spawn system and both views use without a test for null, so it must
// run before them. Auto battle exists from then on, but isn't switched on by this.
struct AutoBattleInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { game.isAutoBattle(true); }
};

/// Buys one kind of unit only, the most special one, and waits until there is enough food for it.
struct AutoBattleSpawnSystem final : GameReaction {
    explicit AutoBattleSpawnSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::EnoughFood()),
                       Added(AllOf(GameMatcher::AutoBattle(), GameMatcher::Active())))
    {}
    bool Accepts(const GameEntity&) const override
    {
        // Execute relies on there being at least one proxy, as it uses the best one without a
        // test.
        return game.autoBattleEntity()->isActive() && proxies_.size() > 0;
    }
    void Execute(GameEntities) override
    {
        GameEntity* best = nullptr;
        for (GameEntity& proxy : proxies_)
            if (!best || Rank(proxy) < Rank(*best)) best = &proxy;
        // Whether there is food is asked after the choice, not during it. Otherwise a cheap unit
        // would be bought again and again, and the food for the best one would never add up.
        if (best->isEnoughFood()) best->isTrySpawn(true);
    }
    /// The highest type, and of several the cheapest.
    static std::pair<int, int32_t> Rank(const GameEntity& proxy)
    {
        // Pairs compare by their first part, then by the second, and the smallest wins. Types 2, 2
        // and 1 with costs 50, 30 and 10 give (-2, 50), (-2, 30) and (-1, 10), so the second is
        // chosen.
        return {-int(proxy.unitConfig()->UnitType), proxy.foodCost()};
    }
    ecs::Group<GameEntity>& proxies_ = game.GetGroup(
        ecs::AllOf(GameMatcher::UnitSpawnProxy(), GameMatcher::FoodCost()).NoneOf(GameMatcher::Destroyed()));
};

class AutoBattleUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& autoBattle = *contexts().game.autoBattleEntity();
        toggle_->object().SetActive(!waitsHidden_ || autoBattle.isUsed());
        toggle_->AddClickListener([&autoBattle] {
            autoBattle.isActive(!autoBattle.isActive());
            autoBattle.isUsed(true);
        });
        // Watches the entity rather than the click, so the button also follows a change made
        // elsewhere, such as by the countdown's Cleanup.
        Watch<IActiveListener, IActiveRemovedListener>(autoBattle, [&] { Show(autoBattle.isActive()); });
    }
    void Describe(host::Fields& f) override { f("WaitsHidden", waitsHidden_); }
    void Show(bool isOn)
    {
        face_->color = InCurrentColors(contexts().game, host::Color::Hex(isOn ? 0xF9595F : 0x3F7BFF));
        label_->SetKey(isOn ? "General/AutoBattleOn" : "General/AutoBattle");
    }

    host::Child<PrismButton> toggle_{*this, "ToggleAutoBattleButton"};
    host::Child<host::Graphic> face_{*this, "ToggleAutoBattleButton/Face"};
    host::Child<host::Text> label_{*this, "ToggleAutoBattleButton/Label"};
    bool waitsHidden_ = false; // until the player has used it; then it stays, to be switched on again
};

/// On the home screen, the next battle begins by itself. Leaving the screen before that switches it off.
class AutoBattleCountDownUiView final : public UiPrismView, public host::IFrame {
    void Setup() override
    {
        constexpr int kAfterBattle = 5, kAfterSwitch = 2;
        GameEntity& autoBattle = *contexts().game.autoBattleEntity();
        Listen<IActiveListener>(autoBattle, [this] { StartCountDown(kAfterSwitch); });
        Listen<IActiveRemovedListener>(autoBattle, [this] { CancelCountDown(); });
        // If auto battle is already on when the screen appears, the countdown takes 5 seconds;
        // switching it on here takes 2.
        if (autoBattle.isActive()) StartCountDown(kAfterBattle);
    }
    void Cleanup() override
    {
        // The flag is set just while a countdown is pending. When the countdown itself has started
        // a battle, it is already cleared, and auto battle stays on for that battle.
        if (canBeCancelled_) contexts().game.autoBattleEntity()->isActive(false);
    }
    void CancelCountDown()
    {
        // Killed before the label is reset, as a later step would write the remaining seconds over
        // it.
        countDown_.Kill();
        canBeCancelled_ = false;
        playButtonLabel_->SetKey("General/Battle");
        chevrons_->SetActive(true);
    }

    /// It waits while a popup, or anything else, would keep a finger from the button.
    void OnFrame(float) override
    {
        if (!canBeCancelled_) return;
        if (host::input().IsInReach(playButtonLabel_->object()))
            countDown_.Play();
        else
            countDown_.Pause();
    }

    // Used for the first countdown and for retries. The label is set at once, then the steps
    // repeat it: for 2 seconds they show 2, wait, show 1, wait, and try to start.
    void StartCountDown(int seconds)
    {
        const auto show = [this](int left) { playButtonLabel_->SetText(Translate("General", "BattleIn", left)); };
        canBeCancelled_ = true;
        chevrons_->SetActive(false); // the longer text would lie on them
        show(seconds);
        host::Sequence steps(object());
        for (int left = seconds; left > 0; --left) steps.Call([=] { show(left); }).Wait(1);
        countDown_ = steps.Call([this] {
            // Cleared before the attempt: if starting a battle takes this screen away, Cleanup
            // must not read that as the player leaving.
            canBeCancelled_ = false;
            // If no battle could be started, it tries again a second later, and can be cancelled
            // in the meantime.
            if (!TryStartABattle(contexts(), contexts().game.gameMode())) StartCountDown(1);
        });
    }

    host::Child<host::Text> playButtonLabel_{*this, "BattleText"};
    host::Child<host::Object> chevrons_{*this, "Chevrons"};
    Motion countDown_;
    bool canBeCancelled_ = false;
};

HOST_BEHAVIOUR(AutoBattleUiView);
HOST_BEHAVIOUR(AutoBattleCountDownUiView);

} // namespace

AutoBattleFeature::AutoBattleFeature(Contexts& contexts)
{
    contexts.app.beforeGameBarrier()->Add<AutoBattleSpawnSystem>(contexts);
    Add<AutoBattleInitializeSystem>(contexts);
}
