// Battle speed: one factor in all speeds and waits of a battle. The clock itself never changes its speed.
#pragma once

#include "ecs/contexts.h"
#include "ecs/stat_id.h"
#include "ecs/system.h"

/// The speed of the running battle; 1 is normal. Code that starts a wait in battle divides it by this. A new choice of
/// the player's reaches everything that runs at the end of its frame.
double GetBattleSpeed(const GameContext& game);
/// The total of AttackSpeed or MovementSpeed at this battle speed.
double GetTotalSpeed(const GameContext& game, const StatId& id);

// The speeds that the player can choose. Faster ones are bought for ever, or come for a while as a reward.

/// Seconds of rewarded speed that are left; they pass in battle only.
double GetBattleSpeedAdDuration(const GameContext& game);
/// The rewarded one while there is one, otherwise the chosen one.
float GetActivatedBattleSpeed(const GameContext& game);
float GetCurrentBattleSpeed(const GameContext& game); ///< the chosen one
int32_t GetCurrentBattleSpeedIndex(const GameContext& game);
bool IsBattleSpeedApplied(const GameContext& game); ///< faster than normal

bool HasMaxPermanentBattleSpeed(const GameContext& game);
int32_t GetNextPermanentBattleSpeedIndex(const GameContext& game); ///< the `PermanentSpeedId` that can be bought next
float GetNextPermanentBattleSpeed(const GameContext& game);        ///< the fastest that the player has for ever

void StepToNextSpeed(GameContext& game);

class BattleSpeedFeature final : public ecs::Feature {
public:
    explicit BattleSpeedFeature(Contexts& contexts);
};
