// Buff: the next unit that the player sends is a giant. Until then the skill waits, `Active` but not `Used`, and can be
// cancelled.

#include "skills/active/kinds/kinds.h"
#include "skills/buffed_view.h"
#include "skills/ornaments.h"

namespace {

// Arms a skill that then stays active until a fitting unit of the player appears, which may be
// much later. The cast only plays a sound and sets `Active`; the reaction to a gained `Unit` swaps
// `Active` for `Used` and makes that unit stronger and larger. Decoys, clones, champions and the
// like don't use the skill up.
void AwaitNextUnit(GameContext& game, GameEntity& skill)
{
    AudioHelper::PlaySfx(SkillSounds(game).BuffUseSkill);
    skill.isActive(true);
}

struct BuffEffectSystem final : GameReaction {
    explicit BuffEffectSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Unit())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        return unit.isPlayer() && !unit.isDead() && !unit.isDecoy() && !unit.isCompanionUnit() && !unit.isChampion() &&
               !unit.isClone() && !unit.isRisen() && IsActing(game, ActiveSkill::Buff);
    }
    void Execute(GameEntities units) override
    {
        GameEntity& skill = *game.GetEntityWithActiveSkill(ActiveSkill::Buff);
        skill.isUsed(true);
        skill.isActive(false);

        // Only the first unit of the batch gets the buff. The skill is spent by now, so others
        // that came with it stay as they are.
        GameEntity& unit = *units.front();
        MultiplyStrength(unit, ValueOf(skill));
        unit.isBuffed(true);
        PaintWeaponRed(unit);
        ChangeSize(unit, {.Scale = kBuffedScale, .WaitsForTheField = true, .Boasts = true});
    }
};

} // namespace

BuffActiveSkillFeature::BuffActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Buff)
{
    OnActivate("BuffActivateSystem", AwaitNextUnit);
    Add<BuffEffectSystem>(contexts);
}
