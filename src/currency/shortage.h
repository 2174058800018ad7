// Shortage: what a player is offered who has too few coins.
#pragma once

#include "ecs/contexts.h"

ecs::Group<GameEntity>& CoinPacksOnSale(GameContext& game);

/// Offers coins to a player who lacks some for this price.
void OpenCoinsShopPopup(UiContext& ui, const GameEntity& price);
