// Products: what is sold for real money. A product is an entity with an `IapId`. `IapPurchase` asks to buy it, and it
// gets `Claim` when it is paid or restored; whoever sells it gives it its `Rewards`, and `Hidden` while it isn't for
// sale.
#pragma once

#include <cstdint>

class GameContext;
class GameEntity;

/// Exists from before the game's features are made.
GameEntity& productOf(const GameContext& game, int32_t iapId);
/// At any time in this savegame.
bool IsBought(const GameContext& game, int32_t iapId);
