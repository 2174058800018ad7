// Chest views: the bubble that counts the player's chests, and the popup that shows a chest's odds and opens or sells
// it.
#include "app/translate.h"
#include "collections/gacha/odds.h"
#include "currency/price_button.h"
#include "events/events.h"
#include "events/panels.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "relics/relics/relic_collection_config.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

constexpr char kChestPopup[] = "RelicChestPurchaseUiView";

/// In the order in which the player got them.
ecs::Group<GameEntity>& ownedChests(GameContext& game) { return game.GetGroup(GameMatcher::RelicChest()); }

std::string chestName(const RelicChestConfig& chest) { return Translate("Relics", host::enumName(chest.Type)); }

// Follows the group of owned chests: the icon is that of the first one, which is also the chest
// the popup shows when it opens without a reference.
class RelicChestBubbleUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, kChestPopup); });
        Watch<IAnyRelicChestListener, IAnyRelicChestRemovedListener>([this] { Show(ownedChests(contexts().game)); });
    }
    void Show(const ecs::Group<GameEntity>& chests)
    {
        if (chests.isEmpty()) return TryDestroyUniqueView(contexts().ui, entity().prefabId());
        icon_->sprite = chests.first()->relicChestData()->Icon;
        counter_->SetText(chests.size());
        // The count shown before starts at 0, so the first drawing bounces as well. It is updated
        // even when chests become fewer, or the next arrival would go unnoticed.
        if (chests.size() > std::exchange(shown_, chests.size()))
            arrival_ = BounceAppearSequence(icon_->object(), 0.3f, 1, 0.35f);
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<host::Text> counter_{*this, "Counter/Label"};
    int shown_ = 0;
    Motion arrival_;
};

/// Shows what its entity refers to: a pack of the shop, an event's chest or a mere preview. Without a reference it
/// shows the player's own chests, one after the other.
class RelicChestPurchaseUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OnClick(); });
        // Who lacks the gems is led to those in the shop, which may lie open below.
        priceButton_->AddClickListener([this] {
            if (const GameEntity* shown = chest(); shown && !shown->isAffordable()) entity().isOpen(false);
        });
        // When an opened chest is gone, the next one takes its place, and the popup closes after
        // the last. With a reference, the player's own chests make no difference.
        Watch<IAnyRelicChestListener, IAnyRelicChestRemovedListener>([this] {
            if (GameEntity* shown = chest())
                Show(*shown);
            else
                entity().isOpen(false);
        });
    }

    // A reference comes before the player's own chests. The result may be null, for instance when
    // no chest is left, so each caller checks it.
    GameEntity* chest() const
    {
        return entity().hasGameEntityRef() ? entity().gameEntityRef().get() : ownedChests(contexts().game).first();
    }
    // Runs again for each chest in turn, so it sets every part anew and leaves nothing over from
    // the chest before.
    void Show(GameEntity& chest)
    {
        const RelicChestConfig& config = *chest.relicChestData();
        icon_->sprite = config.Icon;
        name_->SetText(chestName(config));
        counter_->SetText(Translate("Relics", "XRelics", config.RelicCount));
        ShowOdds(*rarityParent_, "relics/odds_row", config.odds());

        // The cases exclude each other, and the earlier one wins: a disabled chest with an event
        // still counts as a preview and shows neither event info nor buttons. A chest the player
        // owns is none of the three and gets the button that opens it.
        const bool isPreview = chest.isDisabled();
        const bool isOfEvent = !isPreview && chest.hasEventRef();
        const bool isForSale = !isPreview && !isOfEvent && !chest.isRelicChest();
        buttonsArea_->SetActive(!isPreview);
        eventInfo_->SetActive(isOfEvent);
        // This button and the price button take turns, so only one of them is visible.
        button_->object().SetActive(!isForSale);
        buttonLabel_->SetKey(isOfEvent ? "General/Get" : "General/Open");
        price_->object().SetActive(isForSale);
        // The rest needs an entity with a price, which only a chest for sale is expected to have.
        if (!isForSale) return;
        price_->Init(chest, contexts());
        // Hides the whole button area once the pack is maxed, as there is nothing more to buy.
        Watch<IMaxedListener>(chest, [this, &chest] { buttonsArea_->SetActive(!chest.isMaxed()); });
    }
    void OnClick()
    {
        GameEntity* shown = chest();
        if (!shown) return;
        // The popup stays open after a claim. Once the chest is removed, the watch from Setup
        // shows the next one or closes the popup.
        if (shown->isRelicChest()) return shown->isClaim(true);
        // What is left here is a chest of an event, which the player doesn't own yet. The popup
        // makes way for the event's panel, if there is a story event at the moment.
        entity().isOpen(false);
        if (GameEntity* event = TryGetStoryEventEntity(contexts().game)) OpenEventPanel(contexts().ui, *event);
    }

    host::Child<host::Image> icon_{*this, "Chest"};
    host::Child<host::Text> name_{*this, "Ribbon/Title"};
    host::Child<host::Text> counter_{*this, "Counter/Label"};
    host::Child<host::Object> rarityParent_{*this, "RarityParent"};
    host::Child<host::Object> eventInfo_{*this, "EventInfo"};
    host::Child<host::Object> buttonsArea_{*this, "ButtonsArea"};
    // Shares its object with the button below: this one shows the price, the other adds the
    // popup's own answer to the click.
    host::Child<PriceButtonView> price_{*this, "PriceButton"};
    host::Child<PrismButton> priceButton_{*this, "PriceButton"};
    host::Child<PrismButton> button_{*this, "LabeledButton"};
    host::Child<host::Text> buttonLabel_{*this, "LabeledButton/Label"};
};

HOST_BEHAVIOUR(RelicChestBubbleUiView);
HOST_BEHAVIOUR(RelicChestPurchaseUiView);

} // namespace
