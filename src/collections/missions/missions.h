// Missions: companions go away for hours, and may come back with a reward. A mission is offered, runs (`Apply`) or has
// ended (`Complete`, with its `Result`). From its start until its companions are free again, it is `Active`.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameEntity;

bool IsMissionOffered(const GameEntity& mission);
/// `Apply` alone doesn't tell: after a restart, a mission that has ended has it, too.
bool IsMissionRunning(const GameEntity& mission);
bool IsMissionWon(const GameEntity& mission);

/// Adds the companion to those who will go, or removes it. A companion on another mission stays there.
void ToggleMissionCompanion(GameEntity& mission, GameEntity& companion);

class MissionFeature final : public ecs::Feature {
public:
    explicit MissionFeature(Contexts& contexts);
};
