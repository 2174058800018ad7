// Cards: the collection that makes the player's units stronger, in the normal game only. A card's stats are its
// children.
#pragma once

#include "config/card_collection_config.h"
#include "ecs/contexts.h"
#include "ecs/system.h"

/// nullptr when the player doesn't own it.
GameEntity* GetCardEntity(GameContext& game, CardType type);
/// Adds one copy; the first one is the card itself.
GameEntity& GetOrCreateCard(GameContext& game, CardType type);
/// The player's own, or else a preview.
GameEntity& GetCardOrPreview(GameContext& game, CardType type);

class CardsFeature final : public ecs::Feature {
public:
    explicit CardsFeature(Contexts& contexts);
};
