// The mission board: records are drawn by chance, and each becomes an entity with its reward and its skip.
#pragma once

#include <memory>

class GameContext;
class GameEntity;
struct MissionSavegame;

/// A player's first missions have the difficulties that the configuration lists.
std::shared_ptr<MissionSavegame> CreateNewMissionSavegame(GameContext& game);
GameEntity& CreateMissionFromSavegame(GameContext& game, const std::shared_ptr<MissionSavegame>& record);
