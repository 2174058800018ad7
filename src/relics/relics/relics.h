// Relics: gacha items that each belong to one of the three units. Every relic that the player owns raises one stat of
// all units; the one in a unit's slot also gives that unit its effects, which are its `ChildRefs`. An effect is
// `Locked` until the relic has reached the effect's `Level`.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct RelicCollectionSavegame;
struct RelicSavegame;

RelicCollectionSavegame& GetRelicsSavegame(const GameContext& game);

/// The configuration must know its id.
GameEntity& CreateRelic(GameContext& game, const std::shared_ptr<RelicSavegame>& record);
/// nullptr when the player doesn't own it.
GameEntity* GetRelicEntity(GameContext& game, std::string_view id);
GameEntity& GetRelicSlotEntity(GameContext& game, int32_t slotId);

class RelicsFeature final : public ecs::Feature {
public:
    explicit RelicsFeature(Contexts& contexts);
};
