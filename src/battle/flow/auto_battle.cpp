#include "battle/flow/auto_battle.h"

#include "app/barriers.h"
#include "battle/flow/battle.h"
#include "battle/units/unit_config.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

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
        return game.autoBattleEntity()->isActive() && proxies_.size() > 0;
    }
    void Execute(GameEntities) override
    {
        GameEntity* best = nullptr;
        for (GameEntity& proxy : proxies_)
            if (!best || rank(proxy) < rank(*best)) best = &proxy;
        if (best->isEnoughFood()) best->isTrySpawn(true);
    }
    /// The highest type, and of several the cheapest.
    static std::pair<int, int32_t> rank(const GameEntity& proxy)
    {
        return {-int(proxy.unitConfig()->UnitType), proxy.foodCost()};
    }
    ecs::Group<GameEntity>& proxies_ = game.GetGroup(
        ecs::AllOf(GameMatcher::UnitSpawnProxy(), GameMatcher::FoodCost()).NoneOf(GameMatcher::Destroyed()));
};

class AutoBattleUiView final : public UiPrismView, IActiveListener, IActiveRemovedListener {
    void Setup() override
    {
        GameEntity& autoBattle = *contexts().game.autoBattleEntity();
        Listen<IActiveListener>(*this, autoBattle);
        Listen<IActiveRemovedListener>(*this, autoBattle);
        toggle_->AddClickListener([&autoBattle] { autoBattle.isActive(!autoBattle.isActive()); });
        Show(autoBattle.isActive());
    }
    void Describe(host::Fields& f) override { f("OnColor", onColor_)("OffColor", offColor_); }
    void OnActive(GameEntity&) override { Show(true); }
    void OnActiveRemoved(GameEntity&) override { Show(false); }
    void Show(bool isOn)
    {
        face_->color = isOn ? onColor_ : offColor_;
        label_->SetText(isOn ? "Auto ON" : "Auto");
    }

    host::Child<PrismButton> toggle_{*this, "ToggleAutoBattleButton"};
    host::Child<host::Graphic> face_{*this, "ToggleAutoBattleButton/Face"};
    host::Child<host::Text> label_{*this, "ToggleAutoBattleButton/Label"};
    host::Color onColor_;
    host::Color offColor_;
};

/// On the home screen, the next battle begins by itself. Whoever leaves the screen before that switches it off.
class AutoBattleCountDownUiView final : public UiPrismView, IActiveListener, IActiveRemovedListener {
    void Setup() override
    {
        constexpr int kAfterBattle = 5;
        GameEntity& autoBattle = *contexts().game.autoBattleEntity();
        Listen<IActiveListener>(*this, autoBattle);
        Listen<IActiveRemovedListener>(*this, autoBattle);
        if (autoBattle.isActive()) StartCountDown(kAfterBattle);
    }
    void Cleanup() override
    {
        countDown_.Kill();
        if (std::exchange(canBeCancelled_, false)) contexts().game.autoBattleEntity()->isActive(false);
    }
    void OnActive(GameEntity&) override
    {
        constexpr int kAfterSwitch = 2;
        StartCountDown(kAfterSwitch);
    }
    void OnActiveRemoved(GameEntity&) override
    {
        countDown_.Kill();
        canBeCancelled_ = false;
        playButtonLabel_->SetKey("General/Battle");
    }

    void StartCountDown(int seconds)
    {
        canBeCancelled_ = true;
        countDown_.Kill();
        countDown_ = host::Sequence(object());
        for (int left = seconds; left > 0; --left)
            countDown_.Call([this, left] { playButtonLabel_->SetText("Battle in " + std::to_string(left)); }).Wait(1);
        countDown_.Call([this] {
            canBeCancelled_ = false;
            TryStartABattle(contexts(), GameMode::Normal);
        });
    }

    host::Child<host::Text> playButtonLabel_{*this, "BattleText"};
    host::Sequence countDown_;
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
