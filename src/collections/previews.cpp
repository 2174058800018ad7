#include "collections/previews.h"

#include "collections/cards/cards.h"
#include "collections/companions/items.h"
#include "collections/gacha/gacha.h"
#include "collections/gacha/screens.h"

bool TryOpenRewardPreview(const GameEntity& reward)
{
    Contexts& contexts = reward.context().contexts();
    GameContext& game = contexts.game;
    if (reward.hasCardType())
        OpenDetails(contexts.ui, "CardPreviewUiView", GetCardOrPreview(game, reward.cardType()));
    else if (reward.hasCompanionItemId())
        OpenDetails(contexts.ui, "CompanionItemPreviewUiView", GetItemOrPreview(game, reward.companionItemId()));
    else
        return false;
    return true;
}
