// Skill slots: the three places for the skills that the player takes into battle. The collection fills them.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

inline constexpr int32_t kSkillSlots = 3; ///< game.GetEntityWithActiveSkillSlotIdx(0) is the first

class SkillSlotFeature final : public ecs::Feature {
public:
    explicit SkillSlotFeature(Contexts& contexts);
};
