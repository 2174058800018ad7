// Companion items: each raises one stat of the whole army as soon as it is owned, and with its children those of the
// companion while it is worn. They are made again from their records whenever the game mode changes; a story event has
// only the records.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct CompanionItemSavegame;

/// Its id must be one of the configuration's.
GameEntity& CreateItem(GameContext& game, const std::shared_ptr<CompanionItemSavegame>& record);
/// nullptr when the player doesn't own it, and in a story event. The id in lower case.
GameEntity* GetItemEntity(GameContext& game, std::string_view id);
/// The player's own, or else a preview.
GameEntity& GetItemOrPreview(GameContext& game, std::string_view id);
std::vector<GameEntity*> ItemsOfKind(GameContext& game, GachaType kind);

class CompanionCollectionFeature final : public ecs::Feature {
public:
    explicit CompanionCollectionFeature(Contexts& contexts);
};
