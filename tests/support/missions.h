// Missions: what tests do with the board's missions and the player's companions.
#pragma once

#include "collections/missions/missions.h"
#include "pilot/headless_game.h"

inline std::vector<GameEntity*> MissionsOnBoard(HeadlessGame& game)
{
    return game.game().GetGroup(GameMatcher::Mission()).entities();
}

inline std::vector<GameEntity*> OwnCompanions(HeadlessGame& game)
{
    return game.game().GetGroup(ecs::AllOf(GameMatcher::Companion(), GameMatcher::CompanionId())).entities();
}

/// Begins a mission. All are named by their place in the lists above.
inline GameEntity& SendOnMission(HeadlessGame& game, size_t mission, std::initializer_list<size_t> companions)
{
    GameEntity& begun = *MissionsOnBoard(game).at(mission);
    for (const size_t companion : companions) ToggleMissionCompanion(begun, *OwnCompanions(game).at(companion));
    begun.isApply(true);
    game.Run(0.1f);
    return begun;
}
