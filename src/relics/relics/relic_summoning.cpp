/*
 * Sells relic draws in two packages and keeps their state up to date. Setup creates the summoning
 * feature from the savegame and one package entity per offer. A claim on a package then draws the
 * relics, hands them to the reveal and reports the amount. New copies lead to a check of how many
 * relics remain, which marks the feature and its packages as maxed. Changes to the large package
 * decide whether the workshop shows its badge.
 */
#include "relics/relics/relic_summoning.h"

#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "config/relic_collection_config.h"
#include "currency/sources.h"
#include "ecs/bases.h"
#include "gacha/gacha.h"
#include "gacha/packages.h"
#include "gacha/reveal.h"
#include "gacha/screens.h"
#include "relics/relics/relic_draws.h"
#include "relics/relics/relics.h"
#include "savegame/records/savegame.h"
#include "unlocks/unlocks.h"

namespace {

// Fixes the gacha type, the currency and the sink, so that the offers can differ only in count and
// price.
constexpr PackageOffer RelicOffer(int32_t summons, double shards)
{
    return {GachaType::Relics, summons, shards, CurrencyType::RelicShards, CurrencySinks::RelicShardSinks::RelicSummon};
}
constexpr PackageOffer kOneRelic = RelicOffer(1, 300);
// Ten draws cost 285 shards each instead of 300, which is 5% less than ten single ones. Its count
// is also the limit by which IsLargeRelicPackage tells the packages apart.
constexpr PackageOffer kTenRelics = RelicOffer(10, 2850);

struct RelicSummoningFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Level and progress continue from the saved values, so this needs a loaded savegame.
        const RelicCollectionSavegame& saved = GetRelicsSavegame(game);
        CreateSummoningFeature(game, Features::RelicSummoning, game.relicCollectionConfig()->SummonRelicsSheetConfig,
                               saved.RelicSummoningLevel, saved.RelicSummoningProgressCount);
    }
};

struct RelicSummonPackagesCreateSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const PackageOffer& offer : {kOneRelic, kTenRelics}) {
            // The unlock condition is attached before the lock is worked out, since the lock is
            // asked of the package itself.
            GameEntity& package = GetOrCreatePackage(game, offer);
            package.AddMaxBattleUnlock(MaxBattleUnlocks::GetRelicsUnlock(contexts));
            package.isLocked(!Unlocks::ShouldBeUnlocked(package));
        }
    }
};

struct RelicSummonRewardSystem final : GameReaction {
    explicit RelicSummonRewardSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    // Other packages and rewards are claimed through the same component, so they have to be kept
    // out here.
    bool Accepts(const GameEntity& entity) const override { return IsRelicPackage(entity); }
    void Execute(GameEntities packages) override
    {
        for (GameEntity* package : packages) {
            const auto amount = int32_t(package->rewardAmount());
            // The draw is the inner call and comes first; the reveal shows what it returned. The
            // skip flag is cleared after that, so it holds for one claim and the next reveal plays
            // in full again.
            Reveal(*package, SummonRelics(game, amount), GachaType::Relics);
            package->isSkipAnimation(false);
            contexts.service.trackingService()->TrackRelicsGained(amount);
        }
    }
};

/// Reacts to every copy: the last ten may all belong to one relic.
struct RelicCopiesReaction : GameReaction {
    explicit RelicCopiesReaction(Contexts& all) : GameReaction(all, Gained(GameMatcher::Count())) {}
    // Count isn't reserved for relics, so other entities that carry it are filtered out.
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic(); }
};

struct RelicSummonFeatureMaxedSystem final : RelicCopiesReaction {
    using RelicCopiesReaction::RelicCopiesReaction;
    void Execute(GameEntities) override
    {
        // While a single draw is left nothing changes. The flags are only ever set here, so this
        // system never takes them back.
        if (RemainingRelicsToSummon(game) > 0) return;
        GameEntity& summoning = *game.GetEntityWithFeature(Features::RelicSummoning);
        summoning.isMaxed(true);
        summoning.isPotentialToMax(true);
    }
};

struct RelicSummonPackageMaxedSystem final : RelicCopiesReaction {
    using RelicCopiesReaction::RelicCopiesReaction;
    // Passes on the remaining number rather than a yes or no, since the packages differ in how
    // many draws they need.
    void Execute(GameEntities) override { UpdatePackagesMaxed(game, GachaType::Relics, RemainingRelicsToSummon(game)); }
};

struct RelicSummonNotificationSystem final : GameReaction {
    // The triggers match the terms of the badge's condition: affordability can change both ways,
    // while for the others one direction is followed.
    explicit RelicSummonNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Affordable()), Gained(GameMatcher::Discovered()),
                       Gained(GameMatcher::Maxed()), Lost(GameMatcher::Locked()))
    {}
    bool Accepts(const GameEntity& entity) const override { return IsLargeRelicPackage(entity); }
    void Execute(GameEntities) override { UpdateRelicSummoningNotification(game); }
};

} // namespace

bool IsRelicPackage(const GameEntity& entity)
{
    return entity.isSummonPackage() && IsGachaType(entity, GachaType::Relics);
}

bool IsLargeRelicPackage(const GameEntity& entity)
{
    // With kTenRelics.summons at 10, the package of one fails and that of ten passes. A larger
    // offer added later would count as large too.
    return IsRelicPackage(entity) && entity.rewardAmount() >= kTenRelics.summons;
}

void UpdateRelicSummoningNotification(GameContext& game)
{
    const GameEntity& large = GetOrCreatePackage(game, kTenRelics);
    // An open, affordable package gives a badge until it is marked as discovered; a maxed one
    // gives none even if the player has 2850 shards.
    const bool isNews = !large.isLocked() && large.isAffordable() && !large.isDiscovered() && !large.isMaxed();
    game.GetEntityWithFeature(Features::RelicSummoning)->isNotification(isNews && IsGameMode(game, GameMode::Normal));
}

RelicSummoningFeature::RelicSummoningFeature(Contexts& contexts)
{
    // The feature's entity must come first: the maxed system and the badge look it up and
    // dereference it without a check.
    Add<RelicSummoningFeatureInitializeSystem>(contexts);
    Add<RelicSummonPackagesCreateSystem>(contexts);
    AddNamed<ScreenOpenSystem>("RelicSummonPackageUiCreateSystem", contexts, Screens::RelicCrafting,
                               [](UiEntity& workshop) { CreatePackageViews(workshop, GachaType::Relics); });
    Add<RelicSummonRewardSystem>(contexts);
    Add<RelicSummonFeatureMaxedSystem>(contexts);
    Add<RelicSummonPackageMaxedSystem>(contexts);
    Add<RelicSummonNotificationSystem>(contexts);
}
