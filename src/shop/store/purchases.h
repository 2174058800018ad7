// Purchases: what is sold for real money. A product is an entity with an `IapId`. `IapPurchase` asks to buy it, and it
// gets `Claim` when it is paid or restored. Its feature gives it `Rewards`, and `Hidden` while it isn't for sale.
//
// The goods arrive exactly once, wherever the game is stopped:
//  1. The store numbers a paid purchase and keeps it pending.
//  2. The product is `Pending` for the few frames in which its goods reach their records. No savegame is written then.
//  3. The number joins the savegame, which is written at once: goods and number are on the disk together or not at all.
//  4. Only then the store is told. Until then it delivers the purchase again, and a known number gives nothing.
// After a log-out, and when the cloud's progress was chosen, purchases wait for the next start.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameContext;
class GameEntity;

/// The product's entity exists before the game's features are made.
GameEntity& productOf(const GameContext& game, int32_t iapId);
/// Whether it was ever bought in this savegame.
bool IsBought(const GameContext& game, int32_t iapId);

class IapFeature final : public ecs::Feature {
public:
    explicit IapFeature(Contexts& contexts);
};
