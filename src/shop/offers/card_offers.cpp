// Card offers: a box of random cards, for as long as the collection has room for all of them.
#include "analytics/experiments.h"
#include "app/feature_names.h"
#include "collections/cards/card_draws.h"
#include "config/shop_config.h"
#include "currency/products.h"
#include "ecs/bases.h"
#include "shop/offers/offers.h"
#include "unlocks/unlocks.h"

namespace {

/// Outside the experiment too: a box that was paid for must arrive.
struct CardOfferInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const CardOfferData& offer : game.shopConfig()->CardOfferData) {
            CardsRewardConfig cards;
            cards.Amount = offer.CardAmount;
            GameEntity& product = ProductOf(game, offer.IapId);
            product.AddOfferType(OfferType::Card);
            product.AddReward(cards.CreateRewardEntity(game));
            product.isHidden(true);
        }
    }
};

struct CardOfferShowSystem final : UiReaction {
    explicit CardOfferShowSystem(Contexts& all)
        : UiReaction(all, Gained(UiMatcher::MainScreenType()), Lost(UiMatcher::Open()))
    {}
    void Execute(UiEntities) override
    {
        for (const CardOfferData& offer : game.shopConfig()->CardOfferData)
            ProductOf(game, offer.IapId)
                .isHidden(!IsFeatureUnlocked(game, Features::Cards) || RemainingCardsToSummon(game) < offer.CardAmount);
    }
};

} // namespace

CardOfferFeature::CardOfferFeature(Contexts& contexts)
{
    Add<CardOfferInitializeSystem>(contexts);
    if (IsExperimentActive(contexts.app, Experiment::DoubleCardsOffer)) Add<CardOfferShowSystem>(contexts);
}
