// Medusa: the player's own units turn to stone, a wall with many hit points, for the rest of the battle.

#include "battle/combat/combat.h"
#include "battle/units/units.h"
#include "host/clock.h"
#include "skills/active/kinds/kinds.h"

namespace {

void CastMedusa(GameContext& game, GameEntity& skill)
{
    auto& units = UnitsOf(game, GameMatcher::Player(),
                          {GameMatcher::Boss(), GameMatcher::CompanionUnit(), GameMatcher::Petrified()});
    if (units.isEmpty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).MedusaSkill);
    skill.isUsed(true);
    for (GameEntity& unit : units) unit.isPetrified(true);
}

/// Also handles the clone of a statue.
struct PetrifiedSystem final : GameReaction {
    explicit PetrifiedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Petrified())) {}
    void Execute(GameEntities units) override
    {
        constexpr float kLeastMass = 2;
        for (GameEntity* unit : units) {
            MultiplyHp(*unit, GetCurrentSkillValue(game, ActiveSkill::Medusa));
            if (unit->hasBaseDamage()) unit->ReplaceBaseDamage(0);
            unit->ReplaceMass(std::max(unit->mass(), kLeastMass));
            unit->isFrozen(false);
            unit->isHealing(false);
            UpdateHold(*unit);
            UpdateLayer(*unit);
            BreakOffAttack(*unit);
        }
    }
};

/// A possessed statue goes back to the enemy's side. Inside the enemy's stronghold no unit could reach it.
struct MovePetrifiedUnitsToBattleRangeSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        constexpr float kWithinReachX = 9.4f;
        for (const GameEntity& statue : statues_)
            if (const host::Vec2 place = PlaceOf(statue); place.x >= kWithinReachX)
                statue.rigidbody()->SetPosition({place.x - host::clock().delta(), place.y});
    }
    ecs::Group<GameEntity>& statues_ =
        game.GetGroup(ecs::AllOf(GameMatcher::Petrified(), GameMatcher::Enemy(), GameMatcher::Rigidbody()));
};

} // namespace

MedusaActiveSkillFeature::MedusaActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Medusa)
{
    OnActivate("MedusaSkillActivateSystem", CastMedusa);
    Add<PetrifiedSystem>(contexts);
    Add<MovePetrifiedUnitsToBattleRangeSystem>(contexts);
}
