/*
 * Puts the shop together: its feature entity with an unlock by battle count, the systems of packs
 * and offers, the tab's badge and a check of the products' goods. Screen and badge meet in the
 * shop's Discovered flag: opening the tab sets it, the refill of the free gems clears it, and both
 * changes make the badge be worked out again.
 */
#include "shop/tab/shop.h"

#include "app/barriers.h"
#include "app/feature_names.h"
#include "ecs/bases.h"
#include "shop/offers/offers.h"
#include "shop/packs/packs.h"
#include "unlocks/unlocks.h"

namespace {

/// The tab has a badge for free gems until the player has looked, and again on the next day.
struct ShopNotificationSystem final : GameReaction {
    // Discovered counts in both directions, since setting it takes the badge away and clearing it
    // can bring the badge back.
    explicit ShopNotificationSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Count()), Lost(GameMatcher::Locked()),
                       AddedOrRemoved(GameMatcher::Discovered()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::Shop) || IsFeature(entity, Features::FreeGemPack);
    }
    // The changed entities only give the signal. The badge is worked out from the present state of
    // both feature entities, so it doesn't matter which of them changed.
    void Execute(GameEntities) override
    {
        GameEntity& shop = *game.GetEntityWithFeature(Features::Shop);
        const GameEntity* freeGems = game.GetEntityWithFeature(Features::FreeGemPack);
        // Without a free pack there is no badge, and its count isn't read. With 3 packs left in an
        // unlocked shop the badge shows until the tab is opened, then stays away although packs
        // remain.
        shop.isNotification(!shop.isLocked() && !shop.isDiscovered() && freeGems && freeGems->count() > 0);
    }
};

struct ShopDiscoveredSystem final : UiReaction {
    explicit ShopDiscoveredSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::MainScreenType())) {}
    bool Accepts(const UiEntity& screen) const override { return screen.mainScreenType() == MainScreenType::Shop; }
    void Execute(UiEntities) override { game.GetEntityWithFeature(Features::Shop)->isDiscovered(true); }
};

/// Every product must give something. Runs after all features, since they give the products their rewards.
struct ProductGoodsCheckSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Battle speed is exempt, as it is marked by a flag of its own instead of a reward. The
        // first product without goods throws during setup, before a player could pay for nothing.
        for (const GameEntity& product : game.GetGroup(GameMatcher::IapId()))
            if (!product.hasReward() && !product.hasRewards() && !product.isBattleSpeedIap())
                throw host::DataError("ShopConfig lacks the goods of IapId " + std::to_string(product.iapId()));
    }
};

} // namespace

ShopFeature::ShopFeature(Contexts& contexts)
{
    AddNamed<FeatureInitializeSystem>("ShopInitializeSystem", contexts, Features::Shop,
                                      &GameEntity::AddBattleCountUnlock, BattleCountUnlocks::Shop);
    Add<GemPackFeature>(contexts);
    Add<CoinShopFeature>(contexts);
    Add<RelicPackFeature>(contexts);
    Add<EventOfferFeature>(contexts);
    Add<CardOfferFeature>(contexts);
    Add<CoinsForeverOfferFeature>(contexts);
    Add<BattleSpeedOfferFeature>(contexts);
    Add<ShopDiscoveredSystem>(contexts);
    Add<ShopNotificationSystem>(contexts);
    contexts.app.afterGameBarrier()->Add<ProductGoodsCheckSystem>(contexts);
}
