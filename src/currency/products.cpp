/*
 * Finds a product's entity by its id, or throws, and looks up past purchases.
 */
#include "currency/products.h"

#include "ecs/contexts.h"
#include "host/errors.h"
#include "savegame/records/savegame.h"

GameEntity& ProductOf(const GameContext& game, int32_t iapId)
{
    if (GameEntity* product = game.GetEntityWithIapId(iapId)) return *product;
    throw host::ArgumentError("IapProducts has no product " + std::to_string(iapId));
}

// Asks the savegame alone, so it needs no product entity.
bool IsBought(const GameContext& game, int32_t iapId) { return game.iapSavegame()->BoughtIapIds.contains(iapId); }
