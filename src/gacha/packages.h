// Summon packages: entities that sell so many draws for a price. A purchase gives them `Claim` for one frame. Their
// badge shows while they are affordable and the player hasn't seen that (`Discovered`). A tutorial lets the player buy
// only one of them: the others are `Disabled`.
#pragma once

#include "ecs/bases.h"
#include "ecs/contexts.h"

struct PackageOffer {
    GachaType type;
    int32_t summons;
    double price;
    CurrencyType currency;
    const char* sink;
};

GameEntity& GetOrCreatePackage(GameContext& game, const PackageOffer& offer);
std::vector<GameEntity*> PackagesOf(GameContext& game, GachaType type);
bool HasPackageWithNews(GameContext& game, GachaType type);
/// Flags the packages `Maxed` that would give more copies than are left: they show that instead of their price.
void UpdatePackagesMaxed(GameContext& game, GachaType type, int32_t remaining);
/// Puts those that aren't locked into the screen's "SummonParent". They count as seen then.
void CreatePackageViews(UiEntity& screen, GachaType type);

/// The page of a collection that sells packages.
struct CollectionPage {
    GachaType type;
    const char* feature;
    std::string_view screen;
};

/// Summoning is `PotentialToMax` when all items of the collection are: as many as its feature's `MaxCount`.
class SummoningMaxedSystem final : public GameReaction {
public:
    SummoningMaxedSystem(Contexts& all, const ecs::Matcher& items, const char* collection, const char* summoning);

private:
    void Execute(GameEntities) override;
    ecs::Group<GameEntity>& complete_;
    const char* collection_;
    const char* summoning_;
};

/// When the feature counts as unseen again, after a battle or a day, so do its packages.
class PackagesDiscoveredRemoveSystem final : public GameReaction {
public:
    PackagesDiscoveredRemoveSystem(Contexts& all, const CollectionPage& page);

private:
    bool Accepts(const GameEntity& feature) const override;
    void Execute(GameEntities) override;
    CollectionPage page_;
};

/// Packages that became affordable while the screen was open count as seen.
class PackageDiscoveredOnPanelCloseSystem final : public UiReaction {
public:
    PackageDiscoveredOnPanelCloseSystem(Contexts& all, const CollectionPage& page);

private:
    bool Accepts(const UiEntity& screen) const override;
    void Execute(UiEntities) override;
    CollectionPage page_;
};

/// A package that becomes affordable again counts as unseen.
class PackageDiscoveredOnAffordableRemoveSystem final : public GameReaction {
public:
    PackageDiscoveredOnAffordableRemoveSystem(Contexts& all, const CollectionPage& page);

private:
    bool Accepts(const GameEntity& package) const override;
    void Execute(GameEntities packages) override;
    CollectionPage page_;
};
