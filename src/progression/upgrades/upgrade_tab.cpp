#include "progression/upgrades/upgrade_tab.h"

#include "app/feature_names.h"
#include "currency/inline_sprites.h"
#include "currency/numbers.h"
#include "home/navigation.h"
#include "host/widgets/text.h"
#include "pilot/pilot.h"
#include "progression/stats/stat_tree.h"
#include "ui/button.h"
#include "ui/notifications.h"
#include "ui/view.h"

namespace {

class UpgradeTabFeatureInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit UpgradeTabFeatureInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& tab = game_.CreateEntity();
        tab.AddFeature(Features::UpgradeTab);
        tab.isLocked(true);
    }
    GameContext& game_;
};

/// The tab opens with its upgrades.
class UpgradeTabUnlockSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpgradeTabUnlockSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Locked()),
                         ecs::AddedOrRemoved(GameMatcher::Feature())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& feature) const override
    {
        return feature.hasFeature() && feature.feature() == Features::Upgrade;
    }
    void Execute(std::span<GameEntity* const> upgrade) override
    {
        game_.GetEntityWithFeature(Features::UpgradeTab)->isLocked(upgrade.front()->isLocked());
    }
    GameContext& game_;
};

/// The page goes with the tab.
class UpgradeTabCloseSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit UpgradeTabCloseSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::MainScreenType())),
          ui_(contexts.ui)
    {}

private:
    bool Filter(const UiEntity& screen) const override
    {
        return screen.hasMainScreenType() && screen.mainScreenType() != MainScreenType::UpgradeTab;
    }
    void Execute(std::span<UiEntity* const>) override
    {
        UiEntity* page = ui_.upgradeTabTypeEntity();
        if (!page) return;
        page->isOpen(false);
        page->isDestroyed(true);
        page->RemoveUpgradeTabType();
    }
    UiContext& ui_;
};

class UpgradeTabNotificationSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpgradeTabNotificationSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Notification())),
          game_(contexts.game)
    {}

private:
    static constexpr std::string_view kSources[]{Features::Upgrade, Features::Relics, Features::RelicSummoning,
                                                 Features::EvolveTab};

    bool Filter(const GameEntity& feature) const override
    {
        return feature.hasFeature() && std::ranges::find(kSources, feature.feature()) != std::end(kSources);
    }
    void Execute(std::span<GameEntity* const>) override
    {
        game_.GetEntityWithFeature(Features::UpgradeTab)
            ->isNotification(std::ranges::any_of(kSources, [this](std::string_view source) {
                const GameEntity* feature = game_.GetEntityWithFeature(std::string(source));
                return feature && feature->isNotification();
            }));
    }
    GameContext& game_;
};

/// One of the two tabs above the page.
class UpgradeTabUiMenuButton final : public UiPrismView, IAnyOpenListener {
    void Describe(host::Fields& fields) override { fields("Type", type_); }
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUpgradeTab(contexts().ui, type_); });
        Listen<IAnyOpenListener>(*this);
        if (UiEntity* page = contexts().ui.upgradeTabTypeEntity()) OnAnyOpen(*page);
    }
    void OnAnyOpen(UiEntity& page) override
    {
        if (!page.hasUpgradeTabType()) return;
        const bool selected = page.upgradeTabType() == type_;
        selectedHighlight_->SetActive(selected);
        label_->SetMaxSize(selected ? 42 : 30);
        badge_->ForceInactive(selected);
    }

    host::Child<host::Text> label_{*this, "Label"};
    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Object> selectedHighlight_{*this, "SelectedHighlight"};
    host::Child<NotificationView> badge_{*this, "Badge"};
    UpgradeTabType type_{};
};

/// How much stronger all units of the player are.
class TotalPowerBarUiView final : public UiPrismView, IAnyStatUpdateListener {
    void Setup() override
    {
        Listen<IAnyStatUpdateListener>(*this);
        Update();
    }
    void OnAnyStatUpdate(GameEntity&, StatType, double, double) override { Update(); }
    void Update()
    {
        damage_->SetText(factor(InlineSprites::Damage, StatType::UnitDamageMultiplier));
        health_->SetText(factor(InlineSprites::Health, StatType::UnitHealthMultiplier));
    }
    std::string factor(std::string_view icon, StatType stat) const
    {
        return std::string(icon) + " x" + FormatMultiplier3(GetTotalMultiplier(contexts().game, {stat}));
    }

    host::Child<host::Text> damage_{*this, "Damage"};
    host::Child<host::Text> health_{*this, "Health"};
};

HOST_BEHAVIOUR(UpgradeTabUiMenuButton);
HOST_BEHAVIOUR(TotalPowerBarUiView);

const PilotCommand upgrades{"upgrades", [](Contexts& contexts, const PilotCommand::Words&) {
                                OpenUpgradeTab(contexts.ui, UpgradeTabType::Upgrades);
                            }};

} // namespace

UpgradeTabFeature::UpgradeTabFeature(Contexts& contexts)
{
    Add<UpgradeTabFeatureInitializeSystem>(contexts);
    Add<UpgradeTabUnlockSystem>(contexts);
    Add<UpgradeTabCloseSystem>(contexts);
    Add<UpgradeTabNotificationSystem>(contexts);
}
