/*
 * Fills the two kinds of chest tile from the chest's config. Both Init methods use the shared Show
 * for picture, title and details button. The pack's tile then adds count, price and a state that
 * follows the entity, the story's tile a countdown to its event.
 */
#include "shop/tab/chest_tiles.h"

#include "app/translate.h"
#include "config/relic_collection_config.h"
#include "rewards/chest_preview.h"
#include "ui/colors.h"

HOST_BEHAVIOUR(ChestPackView);
HOST_BEHAVIOUR(EventChestView);

void ChestTile::Show(GameEntity& chest, PrismButton& details)
{
    const RelicChestConfig& config = *chest.relicChestData();
    object().SetName(std::string(host::EnumName(config.Type)));
    picture_->sprite = config.Icon;
    title_->SetText(Translate("Relics", host::EnumName(config.Type)));
    // The chest may be gone by the time of the click, so the listener holds a reference that it
    // can test; without a chest the click does nothing.
    details.AddClickListener([shown = GameEntityRef(chest)] {
        if (shown) OpenChestDetails(*shown.get());
    });
}

void ChestPackView::Init(Contexts& contexts, GameEntity& pack)
{
    const RelicChestConfig& config = *pack.relicChestData();
    Show(pack, *info_);
    // With 3 colors, type 4 takes the one at index 1. The list must not be empty, since the
    // remainder by 0 is undefined.
    plate_->color = colors_.at(size_t(config.Type) % colors_.size());
    count_->SetText(Translate("Relics", "XRelics", config.RelicCount));
    buy_->Init(pack, contexts);
    subscriptions_.Watch<IMaxedListener>(pack, [this, &pack] {
        buy_->object().SetActive(!pack.isMaxed());
        max_->SetActive(pack.isMaxed());
    });
}

void EventChestView::Init(GameEntity& chest)
{
    const GameEntity& event = *chest.eventRef().get();
    Show(chest, *chances_);
    // Without a color config for the event the plate keeps its color from the template.
    if (const UiColorConfig* colors = TryGetEventColorConfig(GameOf(chest), event))
        plate_->color = colors->UiBackgroundHighlight;
    countdown_.Follow(&event, *timer_, CountdownText::Sentence);
}
