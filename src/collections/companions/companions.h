// Companions: heroes without levels. The player owns one from the start and summons the others in a fixed order; the
// one in the slot can be called into each battle, and has the companion items.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// nullptr when the player doesn't own it.
GameEntity* FindCompanion(GameContext& game, std::string_view id);
GameEntity* TryGetEquippedCompanion(GameContext& game);
/// Adds a companion that the player doesn't own yet. nullptr for an id that the game doesn't know.
GameEntity* AddCompanion(GameContext& game, std::string_view id);
/// The same, with its reveal.
void CreateNewCompanion(GameContext& game, std::string_view id);
/// Sends the equipped one into the running battle, free of charge.
void SpawnCompanion(Contexts& contexts);
struct CompanionTip {
    std::string text;
    const GameEntity* companion = nullptr; ///< whom to call or to take along
};
/// After a defeat: what the player could do about the companion at his side. Empty when that was right.
CompanionTip GetCompanionTip(GameContext& game);

/// Also their items, and the slots for these.
class CompanionsFeature final : public ecs::Feature {
public:
    explicit CompanionsFeature(Contexts& contexts);
};
