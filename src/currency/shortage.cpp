#include "currency/shortage.h"

#include "home/navigation.h"
#include "host/scene/tween.h"
#include "ui/scrolling.h"

namespace {

void OpenShopAt(UiContext& ui, std::string_view packs)
{
    if (ui.contexts().game.isBattleSession()) return;
    OpenMainScreen(ui, MainScreenType::Shop);
    host::Object& shop = *GetUniqueView(ui, "ShopUiView")->gameObjectLink();
    host::ScrollView& list = *shop.findChild("List")->get<host::ScrollView>();
    // After a moment, so that the player sees where he has come to.
    host::DelayedCall(shop, 0.1f, [&list, &goal = *shop.findChild(packs)] { FocusOnItem(list, goal, 2.5f); });
}

} // namespace

void OpenGemShop(UiContext& ui) { OpenShopAt(ui, "GemPacks"); }
void OpenCoinShop(UiContext& ui) { OpenShopAt(ui, "CoinPacks"); }
