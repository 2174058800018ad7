// Packs: products that the shop always has, and that can be bought again and again.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Gems for money, and a few each day for a video: the feature entity "FreeGemPack" counts those that are left.
class GemPackFeature final : public ecs::Feature {
public:
    explicit GemPackFeature(Contexts& contexts);
};

/// Coins for gems, in the tab and in the popup that opens when the player has too few coins.
class CoinShopFeature final : public ecs::Feature {
public:
    explicit CoinShopFeature(Contexts& contexts);
};

/// Relic chests for gems. An entity with `RelicChestData` and `EventRef` stands for the chest of the running story.
class RelicPackFeature final : public ecs::Feature {
public:
    explicit RelicPackFeature(Contexts& contexts);
};

/// For players of an experiment: takes the two general relic chests out of the shop.
void AddGemChestRemovalSystem(ecs::Feature& experiment, Contexts& contexts);
