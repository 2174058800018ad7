// Unit skills: what relics add to units. A skill is an entity that waits for its trigger (triggers.h); each time it
// fires it makes an effect entity (`UnitSkill`), which one of the effect systems carries out in the same frame.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

class UnitSkillConfig;

/// Makes the skill's entity, which ends with the unit. `value` comes from the relic: a strength or a chance.
GameEntity& GiveUnitSkill(GameEntity& unit, const UnitSkillConfig& config, double value);

class UnitSkillsFeature final : public ecs::Feature {
public:
    explicit UnitSkillsFeature(Contexts& contexts);
};
