// Decoy: three straw men roll out of the gate. They can't fight, but the enemy attacks them.

#include "battle/field/map.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "host/random.h"
#include "host/world/particles.h"
#include "skills/active/kinds/kinds.h"

namespace {

// Spends the skill if there is a base, then spawns three units at its gate. They are put together
// here component by component instead of from a unit config, and get hit points and a speed but no
// base damage. The body is given last, when the other components are in place.
void CastDecoy(GameContext& game, GameEntity& skill)
{
    if (!TryGetBase(game, true)) return;
    AudioHelper::PlaySfx(SkillSounds(game).DecoySkill);
    Spend(skill);
}

void SpawnDecoy(GameContext& game, host::Vec2 gate, double hp)
{
    constexpr float kMass = 0.01f, kSight = 10, kReach = 0.1f, kSpeed = 1.5f, kScatter = 0.1f;
    GameEntity& decoy = CreateBattleSessionEntity(game);
    decoy.isUnit(true);
    decoy.isDecoy(true);
    decoy.AddMass(kMass);
    decoy.AddTargetingRadius(kSight);
    decoy.AddAttackRadius(kReach);
    decoy.AddHp(hp);
    decoy.AddMaxHp(hp);
    decoy.isAttackDisabled(true);
    decoy.AddMoveSpeed(kSpeed * float(GetBattleSpeed(game)));
    decoy.AddMoveOffset(0);
    decoy.AddUnitType(UnitType::Decoy);
    decoy.isPlayer(true);
    // A small scatter keeps the three from starting at the very same point.
    const host::Vec2 offset{host::random().Range(-kScatter, kScatter), host::random().Range(-kScatter, kScatter)};
    GiveBody(decoy, "Decoy", gate + offset);
}

void SendDecoys(GameContext& game, GameEntity& skill)
{
    constexpr int kCount = 3; // its text says so
    skill.isActive(false);
    // There is no check for the base here; this relies on the one in `CastDecoy`.
    const host::Vec2 gate = TryGetBase(game, true)->spawnPoint();
    // The skill's value is a factor: with a value of 2 and starting hit points of 50, each decoy
    // gets 100.
    const double hp = ValueOf(skill) * GetStartingUnitHp(game.contexts());
    for (int i = 0; i < kCount; ++i) SpawnDecoy(game, gate, hp);
    host::PlayEffect("straw", gate + host::Vec2{1, 0});
}

} // namespace

DecoyActiveSkillFeature::DecoyActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Decoy)
{
    OnActivate("DecoyActivateSystem", CastDecoy);
    OnActive("DecoyEffectSystem", SendDecoys);
}
