// Shop: the tab with packs for gems and offers for money. What it sells is an entity with its `Reward` or `Rewards`,
// `Hidden` while it isn't for sale.
#pragma once

#include "ecs/system.h"

class Contexts;
class UiContext;

/// They open the tab and scroll to the gems or the coins, but not during a battle.
void OpenGemShop(UiContext& ui);
void OpenCoinShop(UiContext& ui);

class ShopFeature final : public ecs::Feature {
public:
    explicit ShopFeature(Contexts& contexts);
};
