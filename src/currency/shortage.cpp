#include "currency/shortage.h"

#include "app/feature_names.h"
#include "currency/currencies.h"
#include "home/navigation.h"
#include "host/scene/tween.h"
#include "ui/scrolling.h"
#include "unlocks/unlocks.h"

namespace {

void OpenShopAt(UiContext& ui, std::string_view packs)
{
    if (ui.contexts().game.isBattleSession()) return;
    OpenMainScreen(ui, MainScreenType::Shop);
    host::Object& shop = *GetUniqueView(ui, "ShopUiView")->gameObjectLink();
    host::ScrollView& list = *shop.FindChild("List")->get<host::ScrollView>();
    // After a moment, so that the player sees where he has come to.
    host::DelayedCall(shop, 0.1f, [&list, &goal = *shop.FindChild(packs)] { FocusOnItem(list, goal, 2.5f); });
}

} // namespace

void OpenGemShop(UiContext& ui) { OpenShopAt(ui, "GemPacks"); }
void OpenCoinShop(UiContext& ui) { OpenShopAt(ui, "CoinPacks"); }

void OpenCoinsShopPopup(UiContext& ui, const GameEntity& price)
{
    GameContext& game = ui.contexts().game;
    if (GetUniqueView(ui, "CoinShopPopupUiView") || !IsFeatureUnlocked(game, Features::Shop)) return;
    const ecs::Matcher offers = AllOf(GameMatcher::CoinPack()).NoneOf(GameMatcher::Hidden(), GameMatcher::Locked());
    if (game.GetGroup(offers).isEmpty()) return;
    if (!price.hasPrice() || !price.hasCurrencyType(CurrencyType::Coins)) return;
    const double missing = price.price() - GetCurrencyAmountOwned(game, CurrencyType::Coins);
    if (missing < 0) return;
    OpenUniqueView(ui, "CoinShopPopupUiView", [missing](UiEntity& popup) { popup.AddCoinDifference(missing); });
}
