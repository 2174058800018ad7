// Kinds: the active skills, one file for each.
#pragma once

#include "skills/active/kinds/skill_feature.h"

// Gives the active skills a feature type each, so that whoever puts them together needs only this
// header and none of the systems inside. Each type adds nothing to `SkillFeature` but a
// constructor that takes the contexts. In Buff, Champion and Clone, for example, it passes the
// matching `ActiveSkill` to the base and then registers the steps and reactions of that skill.
struct BlackHoleActiveSkillFeature final : SkillFeature {
    explicit BlackHoleActiveSkillFeature(Contexts& contexts);
};
struct BuffActiveSkillFeature final : SkillFeature {
    explicit BuffActiveSkillFeature(Contexts& contexts);
};
struct ChampionActiveSkillFeature final : SkillFeature {
    explicit ChampionActiveSkillFeature(Contexts& contexts);
};
struct CloneActiveSkillFeature final : SkillFeature {
    explicit CloneActiveSkillFeature(Contexts& contexts);
};
// Its effect step clears `Active` itself, so it needs no step for the end of a timer.
struct DecoyActiveSkillFeature final : SkillFeature {
    explicit DecoyActiveSkillFeature(Contexts& contexts);
};
struct ExplodeActiveSkillFeature final : SkillFeature {
    explicit ExplodeActiveSkillFeature(Contexts& contexts);
};
// It has no effect step: the cast creates the freeze and starts the timer.
struct FreezeActiveSkillFeature final : SkillFeature {
    explicit FreezeActiveSkillFeature(Contexts& contexts);
};
struct HealActiveSkillFeature final : SkillFeature {
    explicit HealActiveSkillFeature(Contexts& contexts);
};
struct MedusaActiveSkillFeature final : SkillFeature {
    explicit MedusaActiveSkillFeature(Contexts& contexts);
};
// The enum value behind it is the singular `ActiveSkill::Meteorite`.
struct MeteoritesActiveSkillFeature final : SkillFeature {
    explicit MeteoritesActiveSkillFeature(Contexts& contexts);
};
struct MinesActiveSkillFeature final : SkillFeature {
    explicit MinesActiveSkillFeature(Contexts& contexts);
};
struct MoraleActiveSkillFeature final : SkillFeature {
    explicit MoraleActiveSkillFeature(Contexts& contexts);
};
struct NecromancyActiveSkillFeature final : SkillFeature {
    explicit NecromancyActiveSkillFeature(Contexts& contexts);
};
struct PossessActiveSkillFeature final : SkillFeature {
    explicit PossessActiveSkillFeature(Contexts& contexts);
};
struct PredatorMissileActiveSkillFeature final : SkillFeature {
    explicit PredatorMissileActiveSkillFeature(Contexts& contexts);
};
struct PushActiveSkillFeature final : SkillFeature {
    explicit PushActiveSkillFeature(Contexts& contexts);
};
struct RecoverActiveSkillFeature final : SkillFeature {
    explicit RecoverActiveSkillFeature(Contexts& contexts);
};
struct VengeanceActiveSkillFeature final : SkillFeature {
    explicit VengeanceActiveSkillFeature(Contexts& contexts);
};
