// Chest popup: shows a relic chest's odds, and opens or sells it.

#include "app/game_mode.h"
#include "app/translate.h"
#include "config/relic_collection_config.h"
#include "currency/price_button.h"
#include "events/panels.h"
#include "gacha/odds.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

/// Shows what its entity refers to: a pack of the shop, an event's chest or only a preview. Without a reference it
/// shows the player's own chests, one after the other, the oldest first.
class RelicChestPurchaseUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OnClick(); });
        // A player without enough gems is led to the shop, which may be open below.
        priceButton_->AddClickListener([this] {
            if (const GameEntity* shown = chest(); shown && !shown->isAffordable()) entity().isOpen(false);
        });
        Watch<IAnyRelicChestListener, IAnyRelicChestRemovedListener>([this] {
            if (GameEntity* shown = chest())
                Show(*shown);
            else
                entity().isOpen(false);
        });
    }

    GameEntity* chest() const
    {
        return entity().hasGameEntityRef() ? entity().gameEntityRef().get()
                                           : contexts().game.GetGroup(GameMatcher::RelicChest()).first();
    }
    void Show(GameEntity& chest)
    {
        const RelicChestConfig& config = *chest.relicChestData();
        icon_->sprite = config.Icon;
        name_->SetText(Translate("Relics", host::EnumName(config.Type)));
        counter_->SetText(Translate("Relics", "XRelics", config.RelicCount));
        ShowOdds(*rarityParent_, "relics/odds_row", config.odds());

        const bool isPreview = chest.isDisabled();
        const bool isOfEvent = !isPreview && chest.hasEventRef();
        const bool isForSale = !isPreview && !isOfEvent && !chest.isRelicChest();
        buttonsArea_->SetActive(!isPreview);
        eventInfo_->SetActive(isOfEvent);
        button_->object().SetActive(!isForSale);
        buttonLabel_->SetKey(isOfEvent ? "General/Get" : "General/Open");
        price_->object().SetActive(isForSale);
        if (!isForSale) return;
        price_->Init(chest, contexts());
        Watch<IMaxedListener>(chest, [this, &chest] { buttonsArea_->SetActive(!chest.isMaxed()); });
    }
    void OnClick()
    {
        GameEntity* shown = chest();
        if (!shown) return;
        if (shown->isRelicChest()) return shown->isClaim(true);
        entity().isOpen(false);
        if (GameEntity* event = TryGetStoryEventEntity(contexts().game)) OpenEventPanel(contexts().ui, *event);
    }

    host::Child<host::Image> icon_{*this, "Chest"};
    host::Child<host::Text> name_{*this, "Ribbon/Title"};
    host::Child<host::Text> counter_{*this, "Counter/Label"};
    host::Child<host::Object> rarityParent_{*this, "RarityParent"};
    host::Child<host::Object> eventInfo_{*this, "EventInfo"};
    host::Child<host::Object> buttonsArea_{*this, "ButtonsArea"};
    host::Child<PriceButtonView> price_{*this, "PriceButton"};
    host::Child<PrismButton> priceButton_{*this, "PriceButton"};
    host::Child<PrismButton> button_{*this, "LabeledButton"};
    host::Child<host::Text> buttonLabel_{*this, "LabeledButton/Label"};
};

HOST_BEHAVIOUR(RelicChestPurchaseUiView);

} // namespace
