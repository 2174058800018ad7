// Gem packs: the store's, and the free one.
#include "ads/ad_info.h"
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "config/shop_config.h"
#include "currency/products.h"
#include "ecs/bases.h"
#include "savegame/records/savegame.h"
#include "shop/packs/packs.h"
#include "unlocks/unlocks.h"

namespace {

// Savegame and entity change together: the record is what the next start reads, the entity's count
// is what the claim, the badge and the view read. Changing only one would let them drift apart.
void SetFreePacksLeft(GameContext& game, GameEntity& pack, int32_t count)
{
    game.gameSavegame()->ShopSavegame.FreeGemPackCount = count;
    pack.ReplaceCount(count);
}

// An entry with an IapId adds its reward to the product's own entity, found by ProductOf. An entry
// without one is the free pack: it gets a new entity and must have a MaxCount.
struct GemPackInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const GemPackData& data : game.shopConfig()->GemPackData) {
            GameEntity& pack = data.IapId ? ProductOf(game, *data.IapId) : CreateFreePack(data.MaxCount.value());
            GameEntity& gems = data.Reward->CreateRewardEntity(game);
            gems.AddCurrencySource(data.CurrencySource);
            pack.isGemPack(true);
            pack.AddReward(gems);
        }
    }
    GameEntity& CreateFreePack(int32_t packsADay)
    {
        GameEntity& pack = game.CreateEntity();
        pack.AddFeature(Features::FreeGemPack);
        pack.AddAdPlacement(AdPlacements::FreeGems);
        pack.AddMaxCount(packsADay);
        // The saved count may be above a daily number that has since been lowered: with 5 a day, 8
        // becomes 5, and -1 becomes 0. The daily number itself must not be negative.
        pack.AddCount(std::clamp(game.gameSavegame()->ShopSavegame.FreeGemPackCount, 0, packsADay));
        pack.isResetDaily(true);
        pack.isShowRemainingSeconds(true);
        return pack;
    }
};

// Fills the free pack up on a new day. Packs left from the day before aren't added: with 2 of 5
// left the count becomes 5, not 7.
struct FreeGemPackNewDaySystem final : GameReaction {
    explicit FreeGemPackNewDaySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::NewDay())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::FreeGemPack); }
    void Execute(GameEntities packs) override
    {
        GameEntity& pack = *packs.front();
        // Taken back at once, since the system reacts to the flag being gained and the next day
        // must be able to set it again.
        pack.isNewDay(false);
        SetFreePacksLeft(game, pack, pack.maxCount());
        game.GetEntityWithFeature(Features::Shop)->isDiscovered(false); // its badge comes back
    }
};

/// Runs before the rewards are granted, and removes the claim when no pack is left.
struct FreeGemPackClaimSystem final : GameReaction {
    explicit FreeGemPackClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::FreeGemPack); }
    void Execute(GameEntities packs) override
    {
        GameEntity& pack = *packs.front();
        if (pack.count() <= 0) {
            pack.isClaim(false);
            return;
        }
        // Tracked before the count drops, so the number is that of the packs taken before this
        // one: with 3 of 5 left it is 2, and for the first claim 0.
        contexts.service.trackingService()->TrackDailyGemsClaim(pack.maxCount() - pack.count());
        SetFreePacksLeft(game, pack, pack.count() - 1);
    }
};

} // namespace

GemPackFeature::GemPackFeature(Contexts& contexts)
{
    Add<GemPackInitializeSystem>(contexts);
    Add<FreeGemPackNewDaySystem>(contexts);
    Add<FreeGemPackClaimSystem>(contexts);
}
