// Relic views outside their screen: the slot on a unit's card, the entry of the reveal, and the developers' display.
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/numbers.h"
#include "config/relic_collection_config.h"
#include "gacha/item_view.h"
#include "gacha/reveal_entry.h"
#include "gacha/slots.h"
#include "host/language/format.h"
#include "host/log.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "relics/relics/relic_screen.h"
#include "relics/relics/relics.h"
#include "savegame/records/savegame.h"
#include "stats/total_boosts.h"
#include "ui/button.h"
#include "ui/colors.h"
#include "ui/notifications.h"
#include "unlocks/unlocks.h"

namespace {

/// The cell shows the sign of the relic's unit.
void ShowRelicCell(host::Image& cell, const GameEntity& relic)
{
    const GameContext& game = GameOf(relic);
    cell.sprite = game.relicCollectionConfig()->SlotIcons(relic.unitIdx()).Background;
    cell.color = GetColor(relic.rarity());
}

class RelicBackgroundUiView final : public GachaItemView {
    void Setup() override { ShowRelicCell(*cell_, item()); }

    host::Child<host::Image> cell_{*this, "RelicBackground"};
};

class RelicSummonAnimationEntryUiView final : public SummonEntryAnimationView {
    void Init(const GameEntity& relic, bool isNew) override
    {
        SummonEntryAnimationView::Init(relic, isNew);
        ShowRelicCell(*cell_, relic);
    }

    host::Child<host::Image> cell_{*this, "LevelBackground"};
};

/// The sum of what all relics give the player's units.
class RelicTotalMultiplierInfoUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        StatSources relics;
        for (const GameEntity& relic : game.GetGroup(GameMatcher::Relic())) relics.push_back(&relic);
        ShowBoostsSection(*section_, GetTotalMultipliersString(game, relics, false));
    }

    host::Child<host::Object> section_{*this, "RelicBoosts"};
};

/// Points at the entity of the interface while that is flagged `Tutorial`.
class TutorialUiView final : public GachaItemView {
    void Setup() override
    {
        Watch<ITutorialListener, ITutorialRemovedListener>(item(), [this] { arrow_->SetActive(item().isTutorial()); });
    }

    host::Child<host::Object> arrow_{*this, "TutorialArrow"};
};

/// Points while the tutorial is at this "Step"; with "UseLinkedEntityIsTutorial", only at an entity flagged `Tutorial`.
class TutorialStepUiView final : public GachaItemView {
    void Describe(host::Fields& f) override
    {
        f("Feature", feature_)("Step", step_)("UseLinkedEntityIsTutorial", needsFlag_);
    }
    void Setup() override
    {
        host::log().Info(host::Format("Updating TutorialStepUiView for feature: {0} and step: {1}", feature_, step_));
        GameEntity& tour = *contexts().game.GetEntityWithFeature(feature_);
        const auto show = [this, &tour] {
            indicator_->SetActive(!tour.isLocked() && tour.level() == step_ && (!needsFlag_ || item().isTutorial()));
        };
        Watch<ILevelListener, ILockedRemovedListener>(tour, show);
        if (needsFlag_) Watch<ITutorialListener, ITutorialRemovedListener>(item(), show);
    }

    host::Child<host::Object> indicator_{*this, "TutorialArrow"};
    std::string feature_;
    int32_t step_ = 0;
    bool needsFlag_ = false;
};

// ---- On the card of a unit

class UnitRelicUiView : public UiPrismView {
protected:
    int32_t unitIdx() const { return entity().gameEntityRef()->unitProxy(); }
    GameEntity& slot() const { return GetRelicSlotEntity(contexts().game, unitIdx()); }
};

class OpenRelicCollectionUiView final : public UnitRelicUiView {
    void Setup() override
    {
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
        std::vector<GameEntityRef> news{slot(), game.GetEntityWithFeature(Features::RelicSummoning)};
        for (GameEntity& unit : game.GetGroup(GameMatcher::UnitProxy())) // a locked unit's card shows no badge
            if (unit.isLocked()) news.push_back(GetRelicSlotEntity(game, unit.unitProxy()));
        badge_->Init(std::move(news));
        Watch<IItemInSlotListener, IItemInSlotRemovedListener, ITutorialListener, ITutorialRemovedListener>(
            slot(), [this, &slot = slot()] { Show(slot); });
    }
    void Show(const GameEntity& slot)
    {
        const GameEntity* relic = ItemIn(slot);
        arrow_->SetActive(slot.isTutorial());
        empty_->SetActive(!relic);
        cell_->object().SetActive(relic);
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
            const bool isRevealed =
                IsGameMode(game, GameMode::Normal) && IsFeatureUnlocked(game, Features::RelicsReveal);
            locked_->SetActive(isRevealed && slot.isLocked());
            unlocked_->SetActive(isRevealed && !slot.isLocked());
        };
        Watch<ILockedListener, ILockedRemovedListener>(slot(), show);
    }

    host::Child<host::Object> locked_{*this, "RelicLock"};
    host::Child<host::Object> unlocked_{*this, "RelicButton"};
    host::Child<host::Text> unlockText_{*this, "UnlockText"};
};

// ---- For developers

class RelicShardDropChanceView final : public UiPrismView, public host::IFrame {
    void Setup() override {}
    void OnFrame(float) override
    {
        if (isLinked()) text_->SetText(FormatRarityPercentage(GetRelicsSavegame(contexts().game).DropChance, 2));
    }

    host::Child<host::Text> text_{*this, "Label"};
};

HOST_BEHAVIOUR(RelicBackgroundUiView);
HOST_BEHAVIOUR(RelicSummonAnimationEntryUiView);
HOST_BEHAVIOUR(RelicTotalMultiplierInfoUiView);
HOST_BEHAVIOUR(TutorialUiView);
HOST_BEHAVIOUR(TutorialStepUiView);
HOST_BEHAVIOUR(OpenRelicCollectionUiView);
HOST_BEHAVIOUR(RelicSlotUiView);
HOST_BEHAVIOUR(RelicSlotLockedUiView);
HOST_BEHAVIOUR(RelicShardDropChanceView);

} // namespace
