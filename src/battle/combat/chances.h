// Chances: what luck adds to a fight: critical strikes, blocked blows, more gold and food for a kill. All chances are
// stats, and so is the share of a blow that heals.
#pragma once

#include "ecs/system.h"

class Contexts;

/// Critical strikes and life steal, for CombatFeature: before the damage of blows and shots reaches their targets.
void AddImpactChanceSystems(ecs::Feature& combat, Contexts& contexts);
/// More gold and food for a kill, for BattleRewardsFeature.
void AddKillChanceSystems(ecs::Feature& rewards, Contexts& contexts);

/// A unit may block all that would hit it in a frame.
class BlockFeature final : public ecs::Feature {
public:
    explicit BlockFeature(Contexts& contexts);
};
