// Dungeons: three kinds of battles, entered with keys. Each is an entity that lives for the whole run,
// contexts.game.GetEntityWithDungeonProxy(DungeonType::Stories): `Level` is the one that the player has chosen,
// `MaxLevel` the highest one reached, `Count` the entries left and `DungeonRewards` what the next win pays. It gets
// `Claim` when the player enters.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Uses up the entry, pays the rewards and opens the next level.
void HandleDungeonWin(GameEntity& dungeon);
/// After the fight: pays a win and leads back to the dungeons.
void EndDungeonBattleSession(Contexts& contexts);
void OpenDungeonPanelAgain(GameEntity& dungeon);
UiEntity& OpenDungeonDetailsView(UiContext& ui, GameEntity& dungeon);

class DungeonFeature final : public ecs::Feature {
public:
    explicit DungeonFeature(Contexts& contexts);
};
