// Views of companion items: their slots, the list of one kind, and what an item gives.

#include "app/numbers.h"
#include "collections/companions/item_slots.h"
#include "config/companions_config.h"
#include "gacha/item_view.h"
#include "gacha/slots.h"
#include "stats/total_boosts.h"
#include "ui/button.h"
#include "ui/colors.h"

namespace {

// Here `item()` is the slot and not what lies in it; the worn item is looked up with ItemIn and
// may be null.
class CompanionSlotUiView final : public GachaItemView {
    void Setup() override
    {
        placeholder_->sprite = contexts().game.companionsConfig()->GetIcon(item().gachaType());
        button_->AddClickListener([this] { OpenCompanionItemCollectionUi(contexts().ui, item()); });
        // The callback reads the whole state from the slot again, so it serves both events: an
        // item put in and an item taken out.
        Watch<IItemInSlotListener, IItemInSlotRemovedListener>(item(), [this] {
            const GameEntity* worn = ItemIn(item());
            // An empty slot goes back to white, or it would keep the rarity colour of the item
            // that was taken out.
            background_->color = worn ? GetColor(worn->rarity()) : host::kWhite;
            empty_->SetActive(!worn);
        });
    }
    // The button and the background are two components of the same object in the template.
    host::Child<PrismButton> button_{*this, "UnlockedElements"};
    host::Child<host::Image> background_{*this, "UnlockedElements"};
    host::Child<host::Object> empty_{*this, "Empty"};
    host::Child<host::Image> placeholder_{*this, "Placeholder"};
};

// The key of the title is built from the enum's name, so renaming a GachaType value also changes
// which text is looked up.
class CompanionItemsCollectionUiView final : public UiPrismView {
    void Setup() override { title_->SetKey("Items/Slot" + std::string(host::EnumName(entity().gachaType()))); }
    host::Child<host::Text> title_{*this, "Title"};
};

// Reads the selected slot from the game context, so a slot must have been selected before this
// view is set up.
class CompanionEmptySlotUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        icon_->sprite = game.companionsConfig()->GetIcon(game.currentSelectedCompanionItemSlotEntity()->gachaType());
    }
    host::Child<host::Image> icon_{*this, "Icon"};
};

/// The details end with the list from which they were opened.
class CompanionItemDetailsUiView final : public UiPrismView {
    void Setup() override
    {
        entity().isCompanionFeatureUi(true);
        entity().isCompanionCollectionUi(true);
    }
};

/// The first two things that it gives the companion.
class CompanionItemTextUiView final : public GachaItemView {
    void Setup() override
    {
        Show(*first_, 0);
        Show(*second_, 1);
    }
    // Fills one line from the child stat at `index`, or hides the line when the item has fewer
    // stats. An item with a single stat shows the first line and hides the second.
    void Show(host::Text& line, size_t index) const
    {
        const GameContext& game = contexts().game;
        line.object().SetActive(index < item().childRefs().size());
        // Has to return before the access below, which would otherwise read past the end of the
        // children.
        if (!line.object().isActive()) return;
        const GameEntity& stat = *item().childRefs()[index].get();
        line.SetText(GetEffectIcon(game, stat.statId()) + " +" +
                     FormatIncreaseFactorPercentage(stat.increaseFactor(), 2) + " " +
                     GetEffectText(game, stat.statId(), false));
    }
    host::Child<host::Text> first_{*this, "ActivesDescription1"};
    host::Child<host::Text> second_{*this, "ActivesDescription2"};
};

// Both sections are computed from the same sources: the first from the increase factors, the
// second from the multipliers.
class CompanionTotalMultiplierInfoUiView final : public TotalBoostsUiView {
    void ShowSections() override
    {
        // Selected by the CompanionItem matcher alone; this view adds no condition about being
        // equipped.
        const StatSources items = Sources(GameMatcher::CompanionItem());
        ShowSection("HeroStats", GetTotalIncreaseFactorsString(contexts().game, items, false));
        ShowSection("PassiveStats", GetTotalMultipliersString(contexts().game, items, false));
    }
};

// Every view class of this file is named in this list, and a new one belongs here too.
HOST_BEHAVIOUR(CompanionSlotUiView);
HOST_BEHAVIOUR(CompanionItemsCollectionUiView);
HOST_BEHAVIOUR(CompanionEmptySlotUiView);
HOST_BEHAVIOUR(CompanionItemDetailsUiView);
HOST_BEHAVIOUR(CompanionItemTextUiView);
HOST_BEHAVIOUR(CompanionTotalMultiplierInfoUiView);

} // namespace
