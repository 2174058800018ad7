/*
 * Builds the relic screen and switches its tabs. `OpenRelicTab` is the way in: it closes the
 * former tab, opens the screen if needed, selects the unit's slot and attaches a new tab entity
 * with the workshop's or the unit's prefab. The selected slot and the open tab are the state that
 * the views share: the menu buttons compare themselves with the tab, and the equipment views read
 * the slot. The views then follow changes through listeners.
 */
#include "relics/relics/relic_screen.h"

#include "ages/unit_picture.h"
#include "analytics/experiments.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "config/relic_collection_config.h"
#include "config/unit_config.h"
#include "currency/counters.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "host/world/puppet.h"
#include "relics/relics/relics.h"
#include "relics/relics/relics_tutorial.h"
#include "stats/total_boosts.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/prefabs.h"
#include "ui/tabs.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

// A replaced tab may remain in the context for a while after it is marked as destroyed; leaving it
// out makes the new tab the one that is found.
UiEntity* FindOpenRelicTab(UiContext& ui)
{
    return ui.GetGroup(UiMatcher::RelicTabUi().NoneOf(UiMatcher::Destroyed())).first();
}

// Only for unit tabs, whose value is the unit's index. The workshop has no unit behind it.
const UnitConfig& UnitOfTab(const GameContext& game, RelicTabType tab)
{
    return *game.GetEntityWithUnitProxy(int32_t(tab))->unitConfig();
}

class RelicTabUiMenuButton final : public PageTabView {
    void Describe(host::Fields& f) override { f("Type", type_); }
    void Setup() override
    {
        GameContext& game = contexts().game;
        const bool isWorkshop = type_ == RelicTabType::Crafting;
        // One entity supplies both the badge and the tutorial flag: the summoning feature for the
        // workshop, the slot for a unit.
        GameEntity& subject = isWorkshop ? *game.GetEntityWithFeature(Features::RelicSummoning)
                                         : GetRelicSlotEntity(game, int32_t(type_));
        GameEntity& tutorial = *game.GetEntityWithFeature(Features::RelicsTutorial);
        label_->SetText(isWorkshop ? Translate("Relics", "Crafting") : UnitOfTab(game, type_).UnitName.Text());
        button_->AddClickListener([this] { OpenRelicTab(contexts().ui, type_); });
        badge_->Init(subject);

        // The button can be set up before or after the tab it belongs to, so it asks for the open
        // tab each time instead of remembering it. The two entities are captured by reference and
        // must outlive the listeners.
        const auto show = [=, this, &subject, &tutorial] {
            const UiEntity* open = FindOpenRelicTab(contexts().ui);
            const bool isSelected = open && open->relicTabType() == type_;
            const auto step = isWorkshop ? RelicsTutorialSteps::Craft : RelicsTutorialSteps::Equip;
            ShowOpen(isSelected);
            // The arrow leads the player to this tab, so it goes away once the tab is selected,
            // and it shows only in the step that this kind of tab serves.
            arrow_->SetActive(!isSelected && subject.isTutorial() && RelicsTutorialSteps(tutorial.level()) == step);
        };
        // Listens for any entity that opens, as selecting another tab must also unselect this
        // button.
        Watch<IAnyOpenListener>(show);
        Watch<ILevelListener>(tutorial, show);
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Object> arrow_{*this, "TutorialArrow"};
    RelicTabType type_ = RelicTabType::Crafting;
};

class RelicCraftingUiView final : public UiPrismView {
    void Setup() override
    {
        shards_->Init(contexts());
        info_->AddClickListener([this] { OpenUniqueView(contexts().ui, "RelicsInfoUiView"); });
        odds_->AddClickListener([this] { OpenUniqueView(contexts().ui, "RelicSummonLevelInfoUiView"); });
    }
    // Counterpart of `Init` in `Setup`.
    void Cleanup() override { shards_->Dispose(); }

    host::Child<CurrencyView> shards_{*this, "Shards"};
    host::Child<PrismButton> info_{*this, "InfoButton"};
    host::Child<PrismButton> odds_{*this, "OddsButton"};
};

/// The tutorial gives the view a text of its own.
class RelicsInfoUiView final : public UiPrismView {
    void Setup() override
    {
        const UnitConfig& wearer = UnitOfTab(contexts().game, RelicTabType::Unit1);
        wearer_->SetUnit(host::NameInRig(wearer.UnitPrefab), host::Side::Player);
        const bool sellsChests = !IsExperimentActive(contexts().app, Experiment::NoRelicGemChests);
        // A text on the entity wins over the general one, which in turn depends on whether the
        // experiment takes the gem chests away.
        text_->SetText(entity().hasText() ? entity().text()
                                          : Translate("Relics", sellsChests ? "RelicInfo4" : "RelicInfo4_NoGemChests"));
    }

    host::Child<host::Puppet> wearer_{*this, "Wearer"};
    host::Child<host::Text> text_{*this, "InfoText"};
};

/// The sum of what all relics give the player's units.
class RelicTotalMultiplierInfoUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        StatSources relics;
        // Takes every relic the player has, not only those in slots.
        for (const GameEntity& relic : game.GetGroup(GameMatcher::Relic())) relics.push_back(&relic);
        ShowBoostsSection(*section_, GetTotalMultipliersString(game, relics, false));
    }

    host::Child<host::Object> section_{*this, "RelicBoosts"};
};

// A unit's tab: the unit, its equipped relic and a grid of the relics that fit it. The grid is
// filled in `Setup`, while the equipped relic follows the slot.
class RelicUnitUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        GameEntity& slot = GetRelicSlotEntity(game, int32_t(entity().relicTabType()));
        unit_->Show(UnitOfTab(game, entity().relicTabType()), true);
        unit_->ComeToLife();
        for (GameEntity& relic : game.GetGroup(GameMatcher::Relic()))
            if (relic.unitIdx() == slot.slotId())
                AttachSubUi(entity(), AddEntry(entity(), "RelicGridParent", "RelicGridEntryView", relic));
        Watch<IItemInSlotListener, IItemInSlotRemovedListener>(slot, [this, &slot] {
            if (slot.isCurrentSelectedRelicSlot()) Show(ItemIn(slot)); // else the screen is closing
        });
    }
    /// The unit jumps when it gets another relic.
    void Show(GameEntity* relic)
    {
        // `shown_` tells "nothing shown yet" from "an empty slot is shown": the first is an empty
        // optional, the second an optional that holds a null reference. So the first call gets
        // past this test even for an empty slot.
        if (shown_ && shown_->get() == relic) return;
        ShowEquipped(entity(), relic, "RelicEquippedUiView", "RelicEquippedEmptyUiView");
        // Stores the relic and looks at the former value: the first display, when the tab opens,
        // has none and stays still. Later changes are animated, including a change to an empty
        // slot.
        if (!std::exchange(shown_, relic)) return;
        // Ends a change that is still running, so that a quick second one doesn't start from a
        // half-grown picture.
        change_.Complete();
        host::Sequence change = PopInSequence(*place_, 0.8f, 1, 0.3f, host::Ease::OutBack);
        // Inserted at 0, the hop starts together with the growth. Taking a relic off only pops in
        // the empty place.
        if (relic) change.Insert(0, host::Hop(unit_->object(), 70, 0.35f));
        change_ = change;
    }

    host::Child<UnitPicture> unit_{*this, "UnitImage"};
    host::Child<host::Object> place_{*this, "EquippedParent"};
    std::optional<GameEntityRef> shown_;
    Motion change_;
};

class RelicEmptyUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        // Needs a selected slot, so this view belongs on a unit's tab and never in the workshop.
        const int32_t slot = game.currentSelectedRelicSlotEntity()->slotId();
        const auto fits = [slot](const GameEntity* relic) { return relic->unitIdx() == slot; };
        const bool hasRelics = std::ranges::any_of(game.GetGroup(GameMatcher::Relic()).entities(), fits);
        icon_->sprite = game.relicCollectionConfig()->SlotIcons(slot).Icon;
        // Tells a player who has relics for this slot to choose one, and one who has none that
        // there are none.
        label_->SetKey(hasRelics ? "Relics/ChooseRelic" : "Relics/NoRelics");
    }

    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<host::Text> label_{*this, "NoRelicsLabel"};
};

HOST_BEHAVIOUR(RelicTabUiMenuButton);
HOST_BEHAVIOUR(RelicCraftingUiView);
HOST_BEHAVIOUR(RelicsInfoUiView);
HOST_BEHAVIOUR(RelicTotalMultiplierInfoUiView);
HOST_BEHAVIOUR(RelicUnitUiView);
HOST_BEHAVIOUR(RelicEmptyUiView);

} // namespace

// Calling it for the tab that is already open changes nothing. Otherwise the old tab goes first,
// so that there is one open tab at most.
void OpenRelicTab(UiContext& ui, RelicTabType type)
{
    const bool isScreenOpen = FindOpenView(ui, Screens::Relics);
    if (UiEntity* open = FindOpenRelicTab(ui)) {
        if (isScreenOpen && open->relicTabType() == type) return;
        open->isOpen(false);
        open->isDestroyed(true);
    }
    if (!isScreenOpen) TryDestroyUniqueView(ui, Screens::Relics); // it may still be closing
    UiEntity& screen = OpenUniqueView(ui, Screens::Relics);
    // Comes before the tab's prefab is added, because the views in it read the selected slot.
    SelectRelicSlot(ui.contexts().game, type);

    UiEntity& tab = ui.CreateEntity();
    tab.AddRelicTabType(type);
    tab.isRelicTabUi(true);
    // Set after the type and the flag, as the menu buttons react to opening by looking up the tab
    // and reading its type.
    tab.isOpen(true);
    AddPrefab(tab, type == RelicTabType::Crafting ? Screens::RelicCrafting : "RelicUnitUiView",
              &screen.gameObjectLink()->GetChild("ContentParent"));
    // Makes the tab part of the screen, which it shouldn't outlive.
    AttachSubUi(screen, tab);
}

void SelectRelicSlot(GameContext& game, RelicTabType type)
{
    // Clearing the former slot first keeps the selection to a single slot. For the workshop it
    // stays cleared, and `currentSelectedRelicSlotEntity()` gives null.
    if (GameEntity* selected = game.currentSelectedRelicSlotEntity()) selected->isCurrentSelectedRelicSlot(false);
    if (type != RelicTabType::Crafting) GetRelicSlotEntity(game, int32_t(type)).isCurrentSelectedRelicSlot(true);
}
