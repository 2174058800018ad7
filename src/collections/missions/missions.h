// Missions: companions go away for hours, and may come back with a reward. A mission is offered, runs (`Apply`) or has
// ended (`Complete`, with its `Result`).
#pragma once

#include "ecs/system.h"

class Contexts;
class GameEntity;

bool IsMissionOffered(const GameEntity& mission);
bool IsMissionRunning(const GameEntity& mission);
bool IsMissionWon(const GameEntity& mission);

/// Adds the companion to those who will go, or removes it. A companion on another mission stays there.
void ToggleMissionCompanion(GameEntity& mission, GameEntity& companion);

class MissionFeature final : public ecs::Feature {
public:
    explicit MissionFeature(Contexts& contexts);
};
