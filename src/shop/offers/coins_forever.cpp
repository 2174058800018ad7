// Coins forever: the bought reward itself stays (`Active`), as a source of the coin multiplier.
#include "app/game_mode.h"
#include "config/shop_config.h"
#include "currency/products.h"
#include "ecs/bases.h"
#include "shop/offers/offers.h"

namespace {

// Gives each product its rewards even when it was bought long ago, because the reward entity
// itself carries the multiplier and has to exist in each run.
struct CoinsForeverOfferInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const CoinsForeverOfferData& offer : game.shopConfig()->CoinsForeverOfferData) {
            GameEntity& product = ProductOf(game, offer.IapId);
            product.AddOfferType(OfferType::CoinsForever);
            offer.RewardConfig.AddRewardsToEntity(game, product);
            // A product that isn't bought keeps its reward without Active, so the game mode system
            // below passes over it.
            if (!IsBought(game, offer.IapId)) continue;
            product.isClaimed(true);
            product.isHidden(true);
            for (const GameEntityRef& reward : product.rewards()) {
                if (reward->rewardType() != RewardType::CoinsForever) continue;
                // Active puts the reward into the group that follows the game mode. Apply is set
                // here as well, for the mode in which the game starts.
                reward->isActive(true);
                reward->isApply(IsGameMode(game, GameMode::Normal));
            }
        }
    }
};

// Takes the product off sale as soon as it is claimed; in later runs the IsBought check at setup
// does this.
struct CoinsForeverOfferSoldSystem final : GameReaction {
    explicit CoinsForeverOfferSoldSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& product) const override { return product.hasOfferType(OfferType::CoinsForever); }
    void Execute(GameEntities products) override
    {
        for (GameEntity* product : products) product->isHidden(true);
    }
};

// Switches the multiplier on in the normal mode and off in the others, without touching Active.
struct CoinsForeverApplyOnGameModeChangeSystem final : GameReaction {
    explicit CoinsForeverApplyOnGameModeChangeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode()))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& reward : active_)
            if (reward.rewardType() == RewardType::CoinsForever) reward.isApply(IsGameMode(game, GameMode::Normal));
    }
    // The group is live, so a reward that becomes active during play is included at the next
    // change of mode.
    ecs::Group<GameEntity>& active_ = game.GetGroup(ecs::AllOf(GameMatcher::RewardType(), GameMatcher::Active()));
};

} // namespace

CoinsForeverOfferFeature::CoinsForeverOfferFeature(Contexts& contexts)
{
    Add<CoinsForeverOfferInitializeSystem>(contexts);
    Add<CoinsForeverOfferSoldSystem>(contexts);
    Add<CoinsForeverApplyOnGameModeChangeSystem>(contexts);
}
