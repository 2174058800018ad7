// How fast battles run: one factor in all their speeds and waits. The clock itself never changes its pace.
#pragma once

#include "ecs/contexts.h"
#include "ecs/stat_id.h"
#include "ecs/system.h"

/// Of the running battle; 1 is the normal pace. Whoever starts a wait in battle divides it by this. Another choice of
/// the player's counts from the end of its frame on, when it reaches all that runs.
double battleSpeed(const GameContext& game);
/// The total of AttackSpeed or MovementSpeed, at that pace.
double GetTotalSpeed(const GameContext& game, const StatId& id);

// What the player can choose from. He buys the faster ones for ever, or gets one for a while as a reward.

/// Seconds of rewarded speed that are left; they pass in battle only.
double GetBattleSpeedAdDuration(const GameContext& game);
bool HasAdBattleSpeed(const GameContext& game);
float GetAdBattleSpeed(const GameContext& game);
/// The rewarded one while there is one, otherwise the chosen one.
float GetActivatedBattleSpeed(const GameContext& game);
float GetCurrentBattleSpeed(const GameContext& game);
int32_t GetCurrentBattleSpeedIndex(const GameContext& game);
bool IsBattleSpeedApplied(const GameContext& game); ///< faster than normal

bool HasMaxPermanentBattleSpeed(const GameContext& game);
int32_t GetNextPermanentBattleSpeedIndex(const GameContext& game);
float GetNextPermanentBattleSpeed(const GameContext& game);

void StepToNextSpeed(GameContext& game);
void StepToNextRewardedSpeed(GameContext& game);

class BattleSpeedFeature final : public ecs::Feature {
public:
    explicit BattleSpeedFeature(Contexts& contexts);
};
