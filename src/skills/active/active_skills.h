// Active skills: the player owns them (a proxy each, `ActiveSkillProxy`), equips up to three, and casts each of those
// once in a battle (an entity each, `ActiveSkill`).
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct ActiveSkillConfig;
struct ActiveSkillSavegame;

const ActiveSkillConfig& GetActiveSkillConfig(const GameContext& game, ActiveSkill skill);

/// For a skill that the player owns. It takes its slot when the record says that it is equipped.
GameEntity& CreateActiveSkillProxy(GameContext& game, std::shared_ptr<ActiveSkillSavegame> savegame);

/// For the battle that runs, with its bubble at the end of the bar.
GameEntity& CreateBattleSkill(Contexts& contexts, ActiveSkill skill, int32_t level);
/// What a skill of this battle is worth at its level: a factor, seconds or a count, as the skill takes it.
double GetCurrentSkillValue(const GameContext& game, ActiveSkill skill);

class ActiveSkillsFeature final : public ecs::Feature {
public:
    explicit ActiveSkillsFeature(Contexts& contexts);
};
