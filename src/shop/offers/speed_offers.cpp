// Battle speed offers: each adds a higher speed to the battle's speed button.
#include "battle/flow/battle_speed.h"
#include "config/battle_config.h"
#include "config/iap_ids.h"
#include "currency/products.h"
#include "ecs/bases.h"
#include "savegame/records/savegame.h"
#include "shop/offers/offers.h"

// Relies on consecutive product ids: BattleSpeed1 gives 1, and the id after it gives 2.
int32_t PermanentSpeedIdOf(int32_t iapId) { return iapId - IapIds::BattleSpeed1 + 1; }

namespace {

constexpr int32_t kSpeedProducts[] = {IapIds::BattleSpeed1, IapIds::BattleSpeed2};

// Shows the product whose speed id is the next permanent one. The two ids differ, so at most one
// product is visible, and none while the speed button is locked.
void ShowNextSpeedOffer(GameContext& game)
{
    for (const int32_t iapId : kSpeedProducts)
        ProductOf(game, iapId)
            .isHidden(game.battleSpeedEntity()->isLocked() ||
                      PermanentSpeedIdOf(iapId) != GetNextPermanentBattleSpeedIndex(game));
}

struct BattleSpeedOfferShowSystem final : GameReaction, ecs::InitializeSystem {
    explicit BattleSpeedOfferShowSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Locked())) {}
    void Initialize() override
    {
        // The claim system accepts products by this flag, so it has to be set before a purchase
        // can take effect.
        for (const int32_t iapId : kSpeedProducts) ProductOf(game, iapId).isBattleSpeedIap(true);
        ShowNextSpeedOffer(game);
    }
    // Only the lock of the speed button matters here; other entities that lose theirs are ignored.
    bool Accepts(const GameEntity& entity) const override { return entity.isBattleSpeed(); }
    void Execute(GameEntities) override { ShowNextSpeedOffer(game); }
};

/// The new speed is chosen at once.
struct BattleSpeedOfferClaimSystem final : GameReaction {
    explicit BattleSpeedOfferClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& product) const override { return product.isBattleSpeedIap(); }
    void Execute(GameEntities products) override
    {
        BattleSpeedSavegame& record = game.gameSavegame()->BattleSpeedSavegame;
        // The maximum keeps a restored older purchase from lowering the speed: with 2 in the
        // record, a claim of the first product gives max(2, 1) = 2.
        for (const GameEntity* product : products)
            record.PermanentSpeedId = std::max(record.PermanentSpeedId, PermanentSpeedIdOf(product->iapId()));

        const std::vector<float>& speeds = game.battleSpeedConfig()->SpeedMultipliers;
        // With the new id in the record, the "next" permanent speed is the one that was just bought.
        const float speed = std::max(GetNextPermanentBattleSpeed(game), GetActivatedBattleSpeed(game));
        // The search compares floats exactly, so the chosen speed has to be one of the values in
        // SpeedMultipliers.
        record.AppliedSpeedIndex = int32_t(std::ranges::find(speeds, speed) - speeds.begin());
        game.battleSpeedEntity()->ReplaceMultiplier(speed);
        // Only the second product ends the remaining duration. After the first one it runs on, and
        // the maximum above keeps the activated speed if that is higher.
        if (record.PermanentSpeedId >= PermanentSpeedIdOf(IapIds::BattleSpeed2)) record.DurationLeft = 0;
        // Comes after the record is written, so the offer moves on from the product just bought.
        ShowNextSpeedOffer(game);
    }
};

} // namespace

BattleSpeedOfferFeature::BattleSpeedOfferFeature(Contexts& contexts)
{
    Add<BattleSpeedOfferShowSystem>(contexts);
    Add<BattleSpeedOfferClaimSystem>(contexts);
}
