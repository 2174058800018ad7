// Coin packs: for gems, as many coins as the player earns with a number of kills.
#include "app/barriers.h"
#include "config/shop_config.h"
#include "ecs/bases.h"
#include "shop/packs/packs.h"
#include "ui/unique_views.h"

namespace {

// Both closing systems find the popup by this name, so it has to match the name of the view.
constexpr char kCoinPopup[] = "CoinShopPopupUiView";

struct CoinPackInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Numbers the packs from 0 in the order of the config, so reordering the config changes
        // their indexes.
        int32_t index = 0;
        for (const CoinPackData& data : game.shopConfig()->CoinPackData) {
            GameEntity& coins = data.Reward->CreateRewardEntity(game);
            // The source belongs to the coins that are given, while the sink further down belongs
            // to the pack that is paid for.
            coins.AddCurrencySource(data.CurrencySource);
            GameEntity& pack = game.CreateEntity();
            pack.isCoinPack(true);
            pack.AddIndex(index++);
            pack.AddReward(coins);
            pack.AddCurrencyType(CurrencyType::Gems);
            pack.AddPrice(data.GemCost);
            pack.AddCurrencySink(data.CurrencySource); // the sink of the gems has the name of the coins' source
            pack.isMultiPurchasable(true);
        }
    }
};

// Lets the popup give way as soon as another view opens.
struct CoinShopPopupCloseOnOtherOpenSystem final : UiReaction {
    explicit CoinShopPopupCloseOnOtherOpenSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Open())) {}
    // Without this filter the popup would react to its own opening and close again at once.
    bool Accepts(const UiEntity& view) const override { return !IsUniqueView(view, kCoinPopup); }
    void Execute(UiEntities) override { TryCloseUniqueView(ui, kCoinPopup); }
};

// Closes the popup once one of its packs is claimed; claims of other entities leave it open.
struct CoinShopPopupCloseOnClaimSystem final : GameReaction {
    explicit CoinShopPopupCloseOnClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isCoinPack(); }
    void Execute(GameEntities) override { TryCloseUniqueView(ui, kCoinPopup); }
};

} // namespace

CoinShopFeature::CoinShopFeature(Contexts& contexts)
{
    Add<CoinPackInitializeSystem>(contexts);
    // Only the creation of the packs belongs to this feature itself; both closing systems are
    // added to the app's after-game barrier.
    contexts.app.afterGameBarrier()->Add<CoinShopPopupCloseOnOtherOpenSystem>(contexts);
    contexts.app.afterGameBarrier()->Add<CoinShopPopupCloseOnClaimSystem>(contexts);
}
