// Battle: what every battle of every mode has in common. Its states are components:
//     TryStartBattle         a view asks for a battle
//     StartBattle            for one frame, in which the features make what they need
//     ActiveBattle           the fight
//     BattleWon, BattleLost  its outcome, until the next battle
//     BattleSession          from the start until the home screen is back; its entity says what kind of battle it is
// `CleanupAfterBattle` ends an entity with the fight, `CleanupAfterBattleSession` with the session.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Asks for a battle; false while there is one, and under a popup. The only way in which battles start.
bool TryStartABattle(Contexts& contexts, GameMode gameMode, std::optional<DungeonType> dungeonType = {});

// What is being fought; all false without a battle's session.
bool IsMainGameBattle(const GameContext& game); ///< races included
bool IsEventStoryBattle(const GameContext& game);
/// Either of the two: the age of the enemy is the number of the battle.
bool IsNumberedBattle(const GameContext& game);
bool IsDungeonBattle(const GameContext& game, std::optional<DungeonType> type = {});
/// The dungeon's type; nothing in other battles.
std::optional<DungeonType> DungeonOfBattle(const GameContext& game);
/// For a system that is added once for main battles and once for those of stories.
using BattleKind = bool (*)(const GameContext& game);

/// An entity that lives as long as the battle's session: rewards, effects, projectiles.
GameEntity& CreateBattleSessionEntity(GameContext& game);

/// The first feature of a frame: turns requests of the interface into battles.
class UiInputResolverFeature final : public ecs::Feature {
public:
    explicit UiInputResolverFeature(Contexts& contexts);
};

// BattleFeature adds these systems among its others.

/// Begins the fight, and the session around it.
void AddBattleStartSystems(ecs::Feature& battle, Contexts& contexts);
/// Makes the battle's interface, and destroys what was made for the fight or the session when that ends.
void AddBattleSessionSystems(ecs::Feature& battle, Contexts& contexts);
