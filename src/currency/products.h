// Products: what is sold for real money. A product is an entity with an `IapId`. `IapPurchase` asks to buy it, and it
// gets `Claim` when it is paid or restored. Its feature gives it `Rewards`, and `Hidden` while it isn't for sale.
#pragma once

#include <cstdint>

class GameContext;
class GameEntity;

/// The product's entity exists before the game's features are made.
GameEntity& ProductOf(const GameContext& game, int32_t iapId);
/// Whether it was ever bought in this savegame.
bool IsBought(const GameContext& game, int32_t iapId);
