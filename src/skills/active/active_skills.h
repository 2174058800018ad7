// Active skills: the player owns them (a proxy each, `ActiveSkillProxy`), equips up to three, and casts each of those
// once in a battle (an entity each, `ActiveSkill`).
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct ActiveSkillConfig;
struct ActiveSkillSavegame;

const ActiveSkillConfig& GetActiveSkillConfig(const GameContext& game, ActiveSkill skill);

/// Makes the entity of a skill that the player owns, and puts it into its slot when the record says so.
GameEntity& CreateActiveSkillProxy(GameContext& game, std::shared_ptr<ActiveSkillSavegame> savegame);

/// Makes the entity of a skill in the running battle, with a bubble at the end of the bar.
GameEntity& CreateBattleSkill(Contexts& contexts, ActiveSkill skill, int32_t level);
/// The value of a skill of this battle at its level: a factor, seconds or a count, depending on the skill.
double GetCurrentSkillValue(const GameContext& game, ActiveSkill skill);

class ActiveSkillsFeature final : public ecs::Feature {
public:
    explicit ActiveSkillsFeature(Contexts& contexts);
};
