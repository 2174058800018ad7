#include "currency/shortage.h"

#include "app/feature_names.h"
#include "currency/currencies.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

ecs::Group<GameEntity>& CoinPacksOnSale(GameContext& game)
{
    return game.GetGroup(GameMatcher::CoinPack().NoneOf(GameMatcher::Hidden(), GameMatcher::Locked()));
}

void OpenCoinsShopPopup(UiContext& ui, const GameEntity& price)
{
    GameContext& game = ui.contexts().game;
    if (GetUniqueView(ui, "CoinShopPopupUiView") || !IsFeatureUnlocked(game, Features::Shop)) return;
    if (CoinPacksOnSale(game).isEmpty()) return;
    if (!price.hasPrice() || !price.hasCurrencyType(CurrencyType::Coins)) return;
    const double missing = price.price() - GetCurrencyAmountOwned(game, CurrencyType::Coins);
    if (missing < 0) return;
    const UiEntity& popup =
        OpenUniqueView(ui, "CoinShopPopupUiView", [missing](UiEntity& view) { view.AddCoinDifference(missing); });
    // It often comes unexpected: coins run out while the player taps on, or a new age has locked the unit whose relics
    // he wanted.
    IgnoreFirstTaps(popup, "Packs");
}
