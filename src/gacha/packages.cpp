/*
 * Finds, creates and flags the summon packages of a gacha type, and decides which of them count as
 * seen. PackagesOf is the lookup that the rest builds on. `Discovered` is set to match
 * `Affordable` when the entries are created and when the screen closes; the other two systems take
 * it back when the feature turns unseen or a package can no longer be afforded.
 */
#include "gacha/packages.h"

#include "gacha/gacha.h"
#include "gacha/screens.h"
#include "ui/prefabs.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

void DiscoverAffordablePackages(GameContext& game, GachaType type)
{
    // A package that is too expensive is set back to unseen, so that it is news once the player
    // can pay.
    for (GameEntity* package : PackagesOf(game, type)) package->isDiscovered(package->isAffordable());
}

} // namespace

std::vector<GameEntity*> PackagesOf(GameContext& game, GachaType type)
{
    // The caller gets a list of its own and may change the packages' flags while looping over it.
    std::vector<GameEntity*> packages = game.GetGroup(GameMatcher::SummonPackage()).entities();
    std::erase_if(packages, [type](const GameEntity* package) { return !IsGachaType(*package, type); });
    return packages;
}

GameEntity& GetOrCreatePackage(GameContext& game, const PackageOffer& offer)
{
    // Type and number of draws identify a package. A match is returned as it stands, without a
    // look at the offer's price, currency or sink.
    for (GameEntity* package : PackagesOf(game, offer.type))
        if (package->rewardAmount() == offer.summons) return *package;
    GameEntity& package = game.CreateEntity();
    package.isSummonPackage(true);
    package.AddGachaType(offer.type);
    package.AddRewardAmount(offer.summons);
    package.AddPrice(offer.price);
    package.AddCurrencyType(offer.currency);
    package.AddCurrencySink(offer.sink);
    package.isMultiPurchasable(true);
    return package;
}

bool HasPackageWithNews(GameContext& game, GachaType type)
{
    // CreatePackageViews leaves locked packages out, so their news would point to an entry that
    // isn't there.
    return std::ranges::any_of(PackagesOf(game, type), [](const GameEntity* package) {
        return package->isNotification() && !package->isLocked();
    });
}

void UpdatePackagesMaxed(GameContext& game, GachaType type, int32_t remaining)
{
    // With 12 copies left, a package of 10 stays on sale and one of 30 is flagged; exactly 10 left
    // still allow the 10. The flag is also taken back when more are left again.
    for (GameEntity* package : PackagesOf(game, type)) package->isMaxed(remaining < package->rewardAmount());
}

void CreatePackageViews(UiEntity& screen, GachaType type)
{
    for (GameEntity* package : PackagesOf(GameOf(screen), type)) {
        if (package->isLocked()) continue;
        UiEntity& entry = AddEntry(screen, "SummonParent", "SummonPackageUiView", *package);
        entry.isGachaUi(true);
        AttachSubUi(screen, entry); // a tab may open in the frame in which its screen closes
        package->isDiscovered(package->isAffordable());
    }
}

// Both names are kept as pointers, so the strings have to outlive the system, as literals do.
SummoningMaxedSystem::SummoningMaxedSystem(Contexts& all, const ecs::Matcher& items, const char* collection,
                                           const char* summoning)
    : GameReaction(all, AddedOrRemoved(ecs::AllOf(items, GameMatcher::PotentialToMax()))),
      complete_(game.GetGroup(ecs::AllOf(items, GameMatcher::PotentialToMax()))),
      collection_(collection),
      summoning_(summoning)
{}

void SummoningMaxedSystem::Execute(GameEntities)
{
    // Counts the group as it is now, so the flag also goes when an item drops out.
    game.GetEntityWithFeature(summoning_)
        ->isPotentialToMax(complete_.size() == game.GetEntityWithFeature(collection_)->maxCount());
}

PackagesDiscoveredRemoveSystem::PackagesDiscoveredRemoveSystem(Contexts& all, const CollectionPage& page)
    : GameReaction(all, Lost(GameMatcher::Discovered())),
      page_(page)
{}

bool PackagesDiscoveredRemoveSystem::Accepts(const GameEntity& feature) const
{
    return IsFeature(feature, page_.feature);
}

void PackagesDiscoveredRemoveSystem::Execute(GameEntities)
{
    for (GameEntity* package : PackagesOf(game, page_.type)) package->isDiscovered(false);
}

PackageDiscoveredOnPanelCloseSystem::PackageDiscoveredOnPanelCloseSystem(Contexts& all, const CollectionPage& page)
    : UiReaction(all, Lost(UiMatcher::Open())),
      page_(page)
{}

bool PackageDiscoveredOnPanelCloseSystem::Accepts(const UiEntity& screen) const { return IsView(screen, page_.screen); }

void PackageDiscoveredOnPanelCloseSystem::Execute(UiEntities) { DiscoverAffordablePackages(game, page_.type); }

PackageDiscoveredOnAffordableRemoveSystem::PackageDiscoveredOnAffordableRemoveSystem(Contexts& all,
                                                                                     const CollectionPage& page)
    : GameReaction(all, Lost(GameMatcher::Affordable())),
      page_(page)
{}

bool PackageDiscoveredOnAffordableRemoveSystem::Accepts(const GameEntity& package) const
{
    return package.isSummonPackage() && IsGachaType(package, page_.type);
}

void PackageDiscoveredOnAffordableRemoveSystem::Execute(GameEntities packages)
{
    // With the screen open the package stays seen: that it becomes affordable again before the
    // player's eyes is no news. The system for the closing screen then settles the flag.
    for (GameEntity* package : packages) package->isDiscovered(FindOpenView(ui, page_.screen) != nullptr);
}
