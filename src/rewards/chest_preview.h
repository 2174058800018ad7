// Chest preview: the popup with the odds of a relic chest that the player doesn't own.
#pragma once

class GameEntity;

/// For an entity with `RelicChestData`.
void OpenChestDetails(GameEntity& chest);
/// False for a reward that is no chest.
bool TryOpenChestPreview(const GameEntity& reward);
