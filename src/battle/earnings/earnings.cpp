/*
 * Opens a cache for the coins of a numbered battle, follows the amounts of all caches while the
 * fight runs, and pays them into the player's currencies afterwards. The systems don't call each
 * other; they react to flags and components set on shared entities. When the session's timer goes,
 * the coins are either flagged Collect at once or offered in a popup. A Claim on a cache
 * multiplies every cache and then flags it Collect. Collect on any one cache starts the particles
 * and pays the whole group, so each path to payment ends in that flag.
 */
#include "battle/earnings/earnings.h"

#include "ads/ad_feature.h"
#include "ads/ad_info.h"
#include "ages/balancing.h"
#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "app/numbers.h"
#include "battle/combat/chances.h"
#include "battle/flow/battle.h"
#include "calendar/events.h"
#include "currency/currencies.h"
#include "home/navigation.h"
#include "host/world/physics.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "unlocks/unlocks.h"

// Returns the first match of a linear scan, so callers count on there being one cache per
// currency. The pointer belongs to the context; after payment the cache is flagged destroyed, so
// look it up again instead of keeping it.
GameEntity* FindBattleCache(GameContext& game, CurrencyType type)
{
    for (GameEntity& cache : game.GetGroup(GameMatcher::ActiveBattleReward()))
        if (cache.currencyType() == type) return &cache;
    return nullptr;
}

// Must run before anyone reads the coin total to decide about the popup. It needs a battle
// session, whose stop flag it reads without a null check.
void AddConsolation(GameContext& game)
{
    // Battles count from zero, so only index 0 gets past this test, and only with an empty coin
    // cache. A battle that earned even one coin keeps its own amount.
    GameEntity* coins = FindBattleCache(game, CurrencyType::Coins);
    if (!coins || coins->currencyCache() > 0 || game.currentBattle() > 0 || game.battleSessionEntity()->isStopBattle())
        return;
    // 1.275 is 1.5 times 0.85: in an event story the consolation is half as large again, before
    // rounding. With 100 coins per kill and a multiplier of 1 that is 127.5 instead of 85.
    const float share = IsEventStoryBattle(game) ? 1.275f : 0.85f;
    coins->ReplaceCurrencyCache(RoundToNearestFive(GetTotalMultiplier(game, {StatType::GoldGainedMultiplier}) *
                                                   Balancing::GetCoinsPerKill(0, 0) * share));
}

void ReportSkulls(GameContext& game)
{
    // During the season event the count is reported even when it is zero. Otherwise it goes under
    // another key, and only when there is something to report.
    GameEntity* session = game.battleSessionEntity();
    const GameEntity* cache = FindBattleCache(game, CurrencyType::Skulls);
    if (!session || !cache) return;
    if (IsSlayerSeasonEventActiveAndEnabled(game))
        ReplaceContentData(*session, {{AttachedParams::SeasonSkulls, cache->currencyCache()}});
    else if (cache->currencyCache() > 0)
        ReplaceContentData(*session, {{AttachedParams::Skulls, cache->currencyCache()}});
}

void CollectBattleRewards(GameContext& game)
{
    // Only sets the flag; the payment follows when the Collect reaction runs. The flag isn't what
    // the group matches on, so the loop doesn't change the group that it walks.
    for (GameEntity& cache : game.GetGroup(GameMatcher::ActiveBattleReward())) cache.isCollect(true);
}

namespace {

constexpr float kParticleDelay = 0.7f; // the screen is black until then

// Starts each numbered battle with a coin cache of zero. The system that opens the popup
// dereferences that cache unchecked and accepts the same kind of battle, so the two conditions
// must stay alike.
struct BattleCoinRewardCreateSystem final : GameReaction {
    explicit BattleCoinRewardCreateSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity&) const override { return IsNumberedBattle(game); }
    void Execute(GameEntities) override
    {
        GameEntity& cache = CreateCurrencyCache(game, CurrencyType::Coins, 0);
        cache.isCleanupAfterBattleSession(true);
        cache.AddAdPlacement(AdPlacements::BattleReward);
        // Pay copies this flag and the delay below to the player's currency, which is how the
        // coins come to fly only once the screen is visible again.
        cache.isParticlesSpawn(true);
        cache.AddDelay(kParticleDelay);
        // Set last, so that the cache has its currency, amount and delay before it joins the group
        // that the other systems watch.
        cache.isActiveBattleReward(true);
    }
};

// Has no filter, unlike the coin cache: the labels for fallen enemies are wanted in every battle
// that starts, numbered or not.
struct BattleRewardViewCreateSystem final : GameReaction {
    explicit BattleRewardViewCreateSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    void Execute(GameEntities) override { AddPrefab(CreateBattleSessionEntity(game), "BattleRewardView"); }
};

/// Runs when the moment after the fight is over.
struct AfterFightSystem : GameReaction {
    explicit AfterFightSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}

    bool Accepts(const GameEntity& entity) const final
    {
        // Other entities may lose a timer too, hence the test for the session. The count of
        // completed battles is checked here because a derived system reads it without asking
        // again.
        return entity.isBattleSession() && game.hasBattlesCompletedCount() && IsNumberedBattle(game);
    }
};

/// Pays at once when there is nothing to decide.
struct BattleRewardUiOpenOrInstantRewardSystem final : AfterFightSystem {
    explicit BattleRewardUiOpenOrInstantRewardSystem(Contexts& all) : AfterFightSystem(all) {}
    void Execute(GameEntities) override
    {
        // Comes first, because the test below must see the consolation; otherwise an empty first
        // battle would count as one without coins.
        AddConsolation(game);
        GameEntity& coins = *FindBattleCache(game, CurrencyType::Coins);
        const bool isBeginner = game.battlesCompletedCount() < BattleCountUnlocks::BattleRewardView;
        const GameEntity* autoBattle = game.autoBattleEntity();
        // Without coins the popup is skipped even if shards or skulls were earned. They aren't
        // lost: Collect on the empty coin cache pays them all.
        if (isBeginner || coins.currencyCache() <= 0 || (autoBattle && autoBattle->isActive()))
            coins.isCollect(true);
        else
            OpenUniqueView(ui, "BattleRewardUiView").isCleanupAfterBattleSession(true); // its event may end meanwhile
    }
};

/// Shows a cache on the battle's interface, at the place that its template gives.
struct CacheViewCreateSystem : GameReaction {
    CacheViewCreateSystem(Contexts& all, CurrencyType type, std::string_view templateId, bool onlyInDungeons)
        : GameReaction(all, Gained(GameMatcher::ActiveBattleReward())),
          type_(type),
          templateId_(templateId),
          onlyInDungeons_(onlyInDungeons)
    {}
    bool Accepts(const GameEntity& cache) const override
    {
        // The coin counter passes false and appears wherever there is a coin cache. The shard
        // counter passes true, so shards found outside a dungeon don't open it.
        return cache.currencyType() == type_ && (!onlyInDungeons_ || IsDungeonBattle(game));
    }
    void Execute(GameEntities) override
    {
        UiEntity& view = GetOrCreateUniqueView(ui, templateId_);
        view.isCleanupAfterBattleSession(true);
        if (host::Object* corner = GetTopLeftParent(ui)) view.gameObjectLink()->SetParent(corner);
    }

    const CurrencyType type_;
    // Holds no copy of the text, so whatever is passed must outlive the system. The string
    // literals given at registration do.
    const std::string_view templateId_;
    const bool onlyInDungeons_;
};

struct BattleRewardMultiplierInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        constexpr double kVideoFactor = 2;
        // Sets only the base of the stat. The popup's label and the video's payout both read the
        // computed value, so a change here reaches both.
        GetStatNode(game, {StatType::AdBoostMultiplier})->ReplaceBaseValue(kVideoFactor);
    }
};

struct RewardOnUnitDeathClaimSystem final : GameReaction {
    explicit RewardOnUnitDeathClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& unit) const override { return unit.hasReward(); }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units) {
            unit->isClaim(true);
            // The reward may be gone already, and a unit may have no body. The position is what
            // the label view needs: it shows nothing for a reward without one.
            if (GameEntity* reward = unit->reward().get(); reward && unit->hasRigidbody())
                reward->ReplacePosition(unit->rigidbody()->position());
        }
    }
};

/// Tasks and quests count coins as they are earned, not as they land in their counter: the battle may be over by then.
struct CoinsReceivedSystem final : GameReaction {
    explicit CoinsReceivedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrencyCache())) {}
    bool Accepts(const GameEntity& cache) const override
    {
        return cache.isActiveBattleReward() && cache.currencyType() == CurrencyType::Coins;
    }
    void Execute(GameEntities caches) override
    {
        const double earned = caches.front()->currencyCache();
        // Turns running totals into gains. Totals of 40 and then 65 report 40 and 25. When the
        // next battle starts at 0, the gain is -65: nothing is reported, but the remembered total
        // is back at 0.
        const double gain = earned - std::exchange(counted_, earned);
        if (gain <= 0) return; // a new battle
        GameEntity& received = game.CreateEntity();
        received.AddCurrencyReceived(gain);
        received.AddCurrencyType(CurrencyType::Coins);
    }
    double counted_ = 0;
};

struct BattleCurrencySavegameWriteSystem final : GameReaction {
    explicit BattleCurrencySavegameWriteSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrencyCache()))
    {}
    bool Accepts(const GameEntity& cache) const override { return cache.isActiveBattleReward(); }
    void Execute(GameEntities caches) override
    {
        // Writes every changed cache, whatever its currency. The video's factor is applied without
        // an event, so it doesn't lead here.
        for (const GameEntity* cache : caches) SaveCurrencyCache(game, *cache);
    }
};

/// Applies the reward of a video that was watched to its end.
struct BattleCurrencyRewardedVideoSystem final : GameReaction {
    explicit BattleCurrencyRewardedVideoSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& cache) const override { return cache.isActiveBattleReward(); }
    void Execute(GameEntities) override
    {
        // Rounded as on its button: with 2.5999999, 15 shards would be 38.
        const double factor = RoundDigits(GetStatValue(game, {StatType::AdBoostMultiplier}), 2);
        // One video counts for the whole battle, whichever cache was claimed. At a factor of 2,
        // 120 coins and 15 shards become 240 and 30, and the payment that Collect triggers reads
        // these new amounts.
        for (GameEntity& cache : caches_) {
            cache.EditCurrencyCache() *= factor; // no event: tasks count only what the fight has earned
            cache.isCollect(true);
        }
        contexts.service.trackingService()->TrackDoubleBattleReward(game.currentTimeLine(), game.currentAge(), false);
    }
    ecs::Group<GameEntity>& caches_ = game.GetGroup(GameMatcher::ActiveBattleReward());
};

/// Skulls fly to the season, relic shards to the tab with the relics.
struct CacheParticleSystem final : GameReaction {
    CacheParticleSystem(Contexts& all, CurrencyType currency, ParticleType particles)
        : GameReaction(all, Gained(GameMatcher::Collect())),
          currency_(currency),
          particles_(particles)
    {}
    bool Accepts(const GameEntity& cache) const override { return cache.isActiveBattleReward(); }
    void Execute(GameEntities) override
    {
        const GameEntity* cache = FindBattleCache(game, currency_); // all are paid together, whichever was collected
        if (!cache || cache->currencyCache() <= 0) return;
        GameEntity& burst = game.CreateEntity();
        burst.isParticlesSpawn(true);
        burst.AddParticleSpawn(particles_);
        burst.AddDelay(kParticleDelay);
        burst.AddCount(RoundToInt(cache->currencyCache()));
    }
    const CurrencyType currency_;
    const ParticleType particles_;
};

/// All caches are paid together, whichever of them was collected.
struct BattleCurrencyRewardCollectSystem final : GameReaction {
    explicit BattleCurrencyRewardCollectSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Collect())) {}
    bool Accepts(const GameEntity& cache) const override { return cache.isActiveBattleReward(); }
    void Execute(GameEntities) override
    {
        // Walks the group and not the argument: several caches may be flagged in the same pass,
        // and paying once per flagged cache would pay the group repeatedly.
        for (GameEntity& cache : caches_) Pay(cache);
    }
    void Pay(GameEntity& cache)
    {
        // Only a flag, so the amount can still be read below.
        cache.isDestroyed(true);
        const double amount = cache.currencyCache();
        if (cache.currencyType() == CurrencyType::RelicShards) TrackRelicShards(amount);
        GameEntity& currency =
            AddAmountOwned(game, cache.currencyType(), amount, CurrencySources::SharedSources::BattleReward);
        // A cache without the flag is paid just the same, only without particles. Place and delay
        // are passed on when the cache has them.
        if (!cache.isParticlesSpawn()) return;
        currency.isParticlesSpawn(true);
        if (cache.hasScreenPosition()) currency.ReplaceScreenPosition(cache.screenPosition());
        if (cache.hasDelay()) currency.ReplaceDelay(cache.delay());
    }
    void TrackRelicShards(double amount)
    {
        RelicCollectionSavegame& relics = game.gameSavegame()->RelicCollectionSavegame;
        // The amount already contains the video's factor: 15 shards doubled add 30 here. The total
        // is raised before the report, so that the report includes this battle.
        relics.TotalBattleRelicShardDropsWithAds += amount;
        contexts.service.trackingService()->TrackRelicShardDrops(
            relics.BattleShardDrops, amount, relics.DailyShardDrops, relics.TotalBattleRelicShardDrops,
            relics.TotalBattleRelicShardDropsWithAds);
    }
    ecs::Group<GameEntity>& caches_ = game.GetGroup(GameMatcher::ActiveBattleReward());
};

// Reacts to the same end of the timer that opens the popup or pays at once, and not to the popup
// being closed.
struct InterstitialOnBattleRewardClosedSystem final : AfterFightSystem {
    explicit InterstitialOnBattleRewardClosedSystem(Contexts& all) : AfterFightSystem(all) {}
    void Execute(GameEntities) override { RequestForcedInterstitial(contexts); }
};

} // namespace

BattleRewardsFeature::BattleRewardsFeature(Contexts& contexts)
{
    Add<BattleCoinRewardCreateSystem>(contexts);
    Add<BattleRewardViewCreateSystem>(contexts);
    Add<BattleRewardUiOpenOrInstantRewardSystem>(contexts);
    AddNamed<CacheViewCreateSystem>("BattleCurrencyCacheViewCreateSystem", contexts, CurrencyType::Coins,
                                    "BattleCurrencyCacheUiView", false);
    AddNamed<CacheViewCreateSystem>("DungeonCurrencyCacheViewCreateSystem", contexts, CurrencyType::RelicShards,
                                    "DungeonCurrencyCacheUiView", true);
    Add<BattleRewardMultiplierInitializeSystem>(contexts);
    Add<RewardOnUnitDeathClaimSystem>(contexts);
    AddKillChanceSystems(*this, contexts);
    Add<CoinsReceivedSystem>(contexts);
    Add<BattleCurrencySavegameWriteSystem>(contexts);
    Add<BattleCurrencyRewardedVideoSystem>(contexts);
    // Both particle systems are added before the one that pays, since they take their counts from
    // the caches that payment flags as destroyed.
    AddNamed<CacheParticleSystem>("BattleCurrencySkullsCollectPatricleSystem", contexts, CurrencyType::Skulls,
                                  ParticleType::Skull);
    AddNamed<CacheParticleSystem>("BattleCurrencyRelicShardsCollectParticleSystem", contexts, CurrencyType::RelicShards,
                                  ParticleType::RelicShards);
    Add<BattleCurrencyRewardCollectSystem>(contexts);
    Add<InterstitialOnBattleRewardClosedSystem>(contexts);
}
