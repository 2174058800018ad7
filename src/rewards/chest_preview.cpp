/*
 * Opens the purchase popup for a relic chest; for a reward, the chest type is first turned into a
 * config, and a preview entity for that config takes the chest's part.
 */
#include "rewards/chest_preview.h"

#include "relics/chests/relic_chests.h"
#include "ui/unique_views.h"

namespace {

/// One for each kind of chest, kept for the next look. `Disabled` hides the popup's buttons.
GameEntity& PreviewOf(GameContext& game, const RelicChestConfig* config)
{
    // Compares addresses, so a preview is found again only while the look-up returns the same
    // config object.
    for (GameEntity& preview : game.GetGroup(ecs::AllOf(GameMatcher::RelicChestData(), GameMatcher::Preview())))
        if (preview.relicChestData() == config) return preview;
    GameEntity& preview = game.CreateEntity();
    preview.AddRelicChestData(config);
    preview.isPreview(true);
    preview.isDisabled(true);
    return preview;
}

} // namespace

void OpenChestDetails(GameEntity& chest)
{
    OpenUniqueView(chest.context().contexts().ui, "RelicChestPurchaseUiView",
                   [&](UiEntity& popup) { popup.AddGameEntityRef(chest); });
}

bool TryOpenChestPreview(const GameEntity& reward)
{
    if (!reward.hasRelicChestType()) return false;
    GameContext& game = GameOf(reward);
    OpenChestDetails(PreviewOf(game, FindRelicChestConfig(game, reward.relicChestType())));
    return true;
}
