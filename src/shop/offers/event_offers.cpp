// Event offers: a bundle for the story that runs and one for the race, each sold once in its event.
#include "analytics/experiments.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "calendar/events.h"
#include "config/iap_ids.h"
#include "config/shop_config.h"
#include "currency/products.h"
#include "currency/sources.h"
#include "ecs/bases.h"
#include "savegame/records/events.h"
#include "shop/offers/offers.h"
#include "unlocks/unlocks.h"

namespace {

/// The event that the offer belongs to, while it runs.
GameEntity* EventOfOffer(GameContext& game, int32_t iapId)
{
    // Only this one id belongs to the race; other ids fall to the story. A further race offer
    // would have to be added here, and in the shard choice at setup. The result is null when no
    // such event runs.
    return iapId == IapIds::RaceEventOffer1 ? TryGetActiveEventEntity(game, EventNames::Race)
                                            : TryGetStoryEventEntity(game);
}

/// Races run from the first day on, also for a player who can't enter them yet: that player sees no offer for them.
void UpdateEventOffers(GameContext& game)
{
    // Without access the event counts as null below, so the offer is hidden in the same way as
    // when no event runs.
    const bool canEnter = IsFeatureUnlocked(game, Features::Event);
    for (const EventOfferData& offer : game.shopConfig()->EventOfferData) {
        GameEntity& product = ProductOf(game, offer.IapId);
        GameEntity* event = canEnter ? EventOfOffer(game, offer.IapId) : nullptr;
        const EventSavegame* record = event ? GetEventSavegame(*event) : nullptr;
        // Replaced rather than added, since this runs repeatedly and the product may still refer
        // to an earlier event.
        if (record) product.ReplaceEventRef(event);
        // Purchases are looked up in the record of the running event, so a purchase hides the
        // offer for that event and not for a later one with its own record.
        product.isHidden(!record || std::ranges::count(record->PurchasedEventOfferIapIds, offer.IapId) > 0);
    }
}

struct EventOfferInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const EventOfferData& offer : game.shopConfig()->EventOfferData) {
            // Decided once at setup: the shard bundle needs both the race offer and the
            // experiment, and the other cases get the normal bundle.
            const bool givesShards =
                offer.IapId == IapIds::RaceEventOffer1 && IsExperimentActive(app, Experiment::RelicShardsInRaceOffers);
            GameEntity& product = ProductOf(game, offer.IapId);
            product.AddOfferType(OfferType::Event);
            (givesShards ? offer.RelicShardsRewardConfig : offer.RewardConfig).AddRewardsToEntity(game, product);
            // Rewards that aren't a currency have no use for a source and are passed over.
            for (const GameEntityRef& reward : product.rewards())
                if (reward->hasCurrencyType()) reward->AddCurrencySource(CurrencySources::SharedSources::OfferPurchase);
        }
        UpdateEventOffers(game);
    }
};

// Covers an event that starts or ends, and the moment when a lock is removed and the player may
// enter events.
struct EventOfferShowSystem final : GameReaction {
    explicit EventOfferShowSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::ActiveEvent()), Removed(GameMatcher::Locked()))
    {}
    void Execute(GameEntities) override { UpdateEventOffers(game); }
};

struct EventOfferClaimSystem final : GameReaction {
    explicit EventOfferClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& product) const override { return product.hasOfferType(OfferType::Event); }
    void Execute(GameEntities products) override
    {
        for (const GameEntity* product : products) {
            // The event is looked up again at the time of the claim. If it is over by then, there
            // is no record to write to, and the update below hides the product.
            const GameEntity* event = EventOfOffer(game, product->iapId());
            if (EventSavegame* record = event ? GetEventSavegame(*event) : nullptr)
                record->PurchasedEventOfferIapIds.push_back(product->iapId());
        }
        // Runs after the loop, when the bought ids are in the record, so these products disappear
        // at once.
        UpdateEventOffers(game);
    }
};

} // namespace

EventOfferFeature::EventOfferFeature(Contexts& contexts)
{
    Add<EventOfferInitializeSystem>(contexts);
    Add<EventOfferShowSystem>(contexts);
    Add<EventOfferClaimSystem>(contexts);
}
