// Chest bubble: counts the player's chests.

#include "config/relic_collection_config.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

// Draws itself again whenever a chest is added or removed, and goes away with the last one.
class RelicChestBubbleUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, "RelicChestPurchaseUiView"); });
        Watch<IAnyRelicChestListener, IAnyRelicChestRemovedListener>(
            [this] { Show(contexts().game.GetGroup(GameMatcher::RelicChest())); });
    }
    void Show(const ecs::Group<GameEntity>& chests)
    {
        // Leaves before the first chest is read, since there is none.
        if (chests.isEmpty()) return TryDestroyUniqueView(contexts().ui, entity().prefabId());
        icon_->sprite = chests.first()->relicChestData()->Icon;
        counter_->SetText(chests.size());
        // Bounces only when the count has grown since the last drawing. Going from 2 to 3 bounces,
        // going back to 2 doesn't, but the 2 is remembered, so the next chest bounces again.
        if (chests.size() > std::exchange(shown_, chests.size()))
            arrival_ = BounceAppearSequence(icon_->object(), 0.3f, 1, 0.35f);
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<host::Text> counter_{*this, "Counter/Label"};
    int shown_ = 0;
    Motion arrival_;
};

HOST_BEHAVIOUR(RelicChestBubbleUiView);

} // namespace
