// Relic cells: how a relic looks on its screen, in the reveal and in the slot on its unit's card.
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "config/relic_collection_config.h"
#include "gacha/item_view.h"
#include "gacha/reveal_entry.h"
#include "gacha/slots.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "relics/relics/relic_screen.h"
#include "relics/relics/relics.h"
#include "ui/button.h"
#include "ui/colors.h"
#include "ui/notifications.h"
#include "unlocks/unlocks.h"

namespace {

/// The cell shows the sign of the relic's unit.
void ShowRelicCell(host::Image& cell, const GameEntity& relic)
{
    const GameContext& game = GameOf(relic);
    // The relic's unit index picks the background and its rarity the tint, so two relics of one
    // unit and rarity have the same cell.
    cell.sprite = game.relicCollectionConfig()->SlotIcons(relic.unitIdx()).Background;
    cell.color = GetColor(relic.rarity());
}

// Draws the cell behind a linked relic once, at setup; neither unit nor rarity is followed
// afterwards.
class RelicBackgroundUiView final : public GachaItemView {
    void Setup() override { ShowRelicCell(*cell_, item()); }

    host::Child<host::Image> cell_{*this, "RelicBackground"};
};

class RelicSummonAnimationEntryUiView final : public SummonEntryAnimationView {
    void Init(const GameEntity& relic, bool isNew) override
    {
        // The base class fills in the entry first, and the relic's cell goes on top of that.
        SummonEntryAnimationView::Init(relic, isNew);
        ShowRelicCell(*cell_, relic);
    }

    host::Child<host::Image> cell_{*this, "LevelBackground"};
};

// ---- On the card of a unit

class UnitRelicUiView : public UiPrismView {
protected:
    // The card is linked to a unit's proxy entity; its number is also the id of the relic slot.
    int32_t unitIdx() const { return entity().gameEntityRef()->unitProxy(); }
    GameEntity& slot() const { return GetRelicSlotEntity(contexts().game, unitIdx()); }
};

class OpenRelicCollectionUiView final : public UnitRelicUiView {
    void Setup() override
    {
        // The tab depends only on the card's unit and is fixed at setup. Whether there are relics
        // is asked at each click, so the first one summoned while the card is visible already
        // counts.
        button_->AddClickListener([this, tab = RelicTabType(unitIdx())] {
            const bool hasRelics = !contexts().game.GetGroup(GameMatcher::Relic()).isEmpty();
            OpenRelicTab(contexts().ui, hasRelics ? tab : RelicTabType::Crafting);
        });
    }

    host::Child<PrismButton> button_{*this, "RelicButton"};
};

class RelicSlotUiView final : public UnitRelicUiView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        emptyIcon_->sprite = game.relicCollectionConfig()->SlotIcons(unitIdx()).Icon;
        // The badge collects news from several entities: this slot, the workshop and the slots of
        // locked units. With unit 0 open and units 1 and 2 locked, the card of unit 0 speaks for
        // slots 0, 1 and 2.
        std::vector<GameEntityRef> news{slot(), game.GetEntityWithFeature(Features::RelicSummoning)};
        for (GameEntity& unit : game.GetGroup(GameMatcher::UnitProxy())) // a locked unit's card shows no badge
            if (unit.isLocked()) news.push_back(GetRelicSlotEntity(game, unit.unitProxy()));
        badge_->Init(std::move(news));
        // Both pairs of listeners lead to the same full redraw, so Show needn't know whether the
        // item or the tutorial mark has changed.
        Watch<IItemInSlotListener, IItemInSlotRemovedListener, ITutorialListener, ITutorialRemovedListener>(
            slot(), [this, &slot = slot()] { Show(slot); });
    }
    void Show(const GameEntity& slot)
    {
        // Null for an empty slot, which decides between the empty icon and the cell.
        const GameEntity* relic = ItemIn(slot);
        arrow_->SetActive(slot.isTutorial());
        empty_->SetActive(!relic);
        cell_->object().SetActive(relic);
        // An empty slot stops here. The cell keeps its last picture, but it's hidden and gets a
        // new one before the slot is shown filled again.
        if (!relic) return;
        ShowRelicCell(*cell_, *relic);
        ShowPicture(*icon_, *relic);
    }

    host::Child<host::Image> cell_{*this, "EquippedParent"};
    host::Child<host::Object> icon_{*this, "EquippedIcon"};
    host::Child<host::Object> empty_{*this, "EmptyParent"};
    host::Child<host::Image> emptyIcon_{*this, "EmptyIcon"};
    host::Child<host::Object> arrow_{*this, "TutorialArrow"};
    host::Child<NotificationView> badge_{*this, "RelicBadge"};
};

/// The slot shows one battle before it opens, and only in the normal game.
class RelicSlotLockedUiView final : public UnitRelicUiView {
    void Setup() override
    {
        unlockText_->SetText(Unlocks::GetBattleUnlockText(slot()));
        const auto show = [this, &slot = slot()] {
            const GameContext& game = contexts().game;
            // This gates both objects, which gives three outcomes: nothing at all before the
            // reveal or in another mode, then the lock, then the button. Lock and button never
            // show together.
            const bool isRevealed =
                IsGameMode(game, GameMode::Normal) && IsFeatureUnlocked(game, Features::RelicsReveal);
            locked_->SetActive(isRevealed && slot.isLocked());
            unlocked_->SetActive(isRevealed && !slot.isLocked());
        };
        Watch<ILockedListener, ILockedRemovedListener>(slot(), show);
    }

    host::Child<host::Object> locked_{*this, "RelicLock"};
    // OpenRelicCollectionUiView uses a child of the same name for its click, so where both views
    // sit on one card, hiding this also takes away the way into the relic screen.
    host::Child<host::Object> unlocked_{*this, "RelicButton"};
    host::Child<host::Text> unlockText_{*this, "UnlockText"};
};

HOST_BEHAVIOUR(RelicBackgroundUiView);
HOST_BEHAVIOUR(RelicSummonAnimationEntryUiView);
HOST_BEHAVIOUR(OpenRelicCollectionUiView);
HOST_BEHAVIOUR(RelicSlotUiView);
HOST_BEHAVIOUR(RelicSlotLockedUiView);

} // namespace
