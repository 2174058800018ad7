// Purchases: products (currency/products.h) are paid and delivered. The goods arrive exactly once, wherever the game is
// stopped:
//  1. The store numbers a paid purchase and keeps it pending.
//  2. The product is `Pending` for the few frames in which its goods reach their records. No savegame is written then.
//  3. The number joins the savegame, which is written at once: goods and number are on the disk together or not at all.
//  4. Only then the store is told. Until then it delivers the purchase again, and a known number gives nothing.
// After a log-out, and when the cloud's progress was chosen, purchases wait for the next start. While the player still
// chooses, they wait for the answer.
#pragma once

#include "ecs/system.h"

class Contexts;

class IapFeature final : public ecs::Feature {
public:
    explicit IapFeature(Contexts& contexts);
};
