/*
 * Runs the upgrade tab around its page: sets up its unlocking and notifications, closes the page
 * when the tab is left, and drives the tab buttons and the bar of total multipliers. The open page
 * is the UI entity with an UpgradeTabType; the buttons read from it which of them is active, and
 * the close system takes it away.
 */
#include "progression/upgrades/upgrade_tab.h"

#include "app/feature_names.h"
#include "app/numbers.h"
#include "currency/inline_sprites.h"
#include "home/navigation.h"
#include "host/widgets/text.h"
#include "stats/stat_tree.h"
#include "ui/button.h"
#include "ui/tabs.h"
#include "ui/view.h"
#include "unlocks/tabs.h"

namespace {

/// The page closes with the tab, also when a battle begins.
struct UpgradeTabCloseSystem final : UiReaction {
    explicit UpgradeTabCloseSystem(Contexts& all) : UiReaction(all, AddedOrRemoved(UiMatcher::MainScreenType())) {}
    // Looks at the state of the screen and not at the entity, so a change to another screen and
    // the loss of the screen lead to the same result.
    bool Accepts(const UiEntity&) const override { return !IsMainScreenTypeOpen(ui, MainScreenType::UpgradeTab); }
    void Execute(UiEntities) override
    {
        UiEntity* page = ui.upgradeTabTypeEntity();
        if (!page) return;
        page->isOpen(false);
        page->isDestroyed(true);
        // Without the type the entity is no longer found as the page, so a second run ends at the
        // test above.
        page->RemoveUpgradeTabType();
    }
};

/// One of the two tabs above the page.
class UpgradeTabUiMenuButton final : public PageTabView {
    void Describe(host::Fields& fields) override { fields("Type", type_); }
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUpgradeTab(contexts().ui, type_); });
        Listen<IAnyOpenListener>([this](const UiEntity& opened) { Show(opened); });
        // The page may have opened before this button was set up, and then no event would tell the
        // button.
        if (const UiEntity* page = contexts().ui.upgradeTabTypeEntity()) Show(*page);
    }
    void Show(const UiEntity& page)
    {
        // The listener hears of other opened UI entities too; those without the type are no pages
        // and leave the button as it is.
        if (page.hasUpgradeTabType()) ShowOpen(page.upgradeTabType() == type_);
    }

    host::Child<PrismButton> button_{*this, "Button"};
    UpgradeTabType type_{};
};

/// How much stronger all units of the player are.
class TotalPowerBarUiView final : public UiPrismView {
    void Setup() override
    {
        Watch<IAnyStatUpdateListener>([this] { Update(); });
    }
    void Update()
    {
        damage_->SetText(Factor(InlineSprites::Damage, StatType::UnitDamageMultiplier));
        health_->SetText(Factor(InlineSprites::Health, StatType::UnitHealthMultiplier));
    }
    std::string Factor(std::string_view icon, StatType stat) const
    {
        return std::string(icon) + " x" + FormatMultiplier3(GetTotalMultiplier(contexts().game, {stat}));
    }

    host::Child<host::Text> damage_{*this, "Damage"};
    host::Child<host::Text> health_{*this, "Health"};
};

HOST_BEHAVIOUR(UpgradeTabUiMenuButton);
HOST_BEHAVIOUR(TotalPowerBarUiView);

} // namespace

UpgradeTabFeature::UpgradeTabFeature(Contexts& contexts)
{
    using namespace Features;
    AddNamed<TabInitializeSystem>("UpgradeTabFeatureInitializeSystem", contexts, UpgradeTab);
    AddNamed<TabUnlockSystem>("UpgradeTabUnlockSystem", contexts, UpgradeTab, Upgrade);
    Add<UpgradeTabCloseSystem>(contexts);
    AddNamed<TabNotificationSystem>("UpgradeTabNotificationSystem", contexts, UpgradeTab,
                                    std::vector<std::string>{Upgrade, Relics, RelicSummoning, EvolveTab});
}
