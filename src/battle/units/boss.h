// A boss is one huge unit that goes through a sequence of attacks.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameEntity;
struct AttackContainer;

/// Seconds from the beginning of this attack to that of the next one.
float GetAttackDuration(const AttackContainer& attack);

/// The chosen attack lands: a blow at all units around the boss, a lasting area, or minions.
void ExecuteBossAttack(GameEntity& boss);

/// The system that chooses the next attack, for CombatFeature.
void AddBossAttackSystem(ecs::Feature& combat, Contexts& contexts);
