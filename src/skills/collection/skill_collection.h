// Skill collection: skills are summoned for skill potions. One at its last level can ascend: it starts again at level
// 1, keeps its strength in battle, and from then on raises a stat.
#pragma once

#include "ecs/system.h"

class Contexts;
class GameEntity;
class UiEntity;

/// Shows the skill on its page, unless it is there already.
void CreateSkillProxyView(UiEntity& screen, GameEntity& skill);
/// Makes the skill a source of the stat that it raises once it has ascended.
void UpdatePassive(GameEntity& skill);

class SkillCollectionFeature final : public ecs::Feature {
public:
    explicit SkillCollectionFeature(Contexts& contexts);
};
