// Skill draws: which skills a summon gives. New ones come by chance, and for certain after enough copies; the first of
// them in a fixed order.
#pragma once

#include "gacha/draws.h"

/// As long as any skill isn't complete, every draw gives one.
SummonResults SummonSkills(GameContext& game, int32_t amount);
/// Copies for a skill that was complete become gems.
SummonResults SummonSkillType(GameContext& game, ActiveSkill skill, int32_t amount);

/// Copies until all skills are at their last level: now, or after all but their last ascension.
int32_t RemainingSkillsToSummon(GameContext& game, bool excludeAscension);
