// Shop: the tab with packs for gems and offers for money. What it sells is an entity with its `Reward` or `Rewards`,
// `Hidden` while it isn't for sale.
#pragma once

#include "ecs/system.h"

class Contexts;

class ShopFeature final : public ecs::Feature {
public:
    explicit ShopFeature(Contexts& contexts);
};
