// Summon effects: unit skills that bring new units onto the field, as strong as the player's first unit makes them.
// They also work for an owner that has just died.

#include "battle/flow/battle_speed.h"
#include "battle/units/zombies.h"
#include "config/unit_config.h"
#include "host/random.h"
#include "host/world/physics.h"
#include "skills/ornaments.h"
#include "skills/unit/effects.h"

void unit_effects::Spawn(GameContext& game, GameEntity& effect)
{
    constexpr float kAttackSpeed = 1.1f;
    const GameEntity* owner = effect.attackingUnitRef().get();
    const std::optional<UnitData> first = TryGetStartingUnitData(game.contexts(), true);
    if (!owner || !first) return;

    const SpawnUnitSkillComponent spawn = effect.spawnUnitSkill();
    const UnitStrength strength{.Hp = first->Hp * double(spawn.HpMultiplier),
                                .Damage = first->Damage * double(spawn.DamageMultiplier),
                                .MoveSpeed = first->MoveSpeed,
                                .AttackSpeedMulti = kAttackSpeed * float(GetBattleSpeed(game))};
    const float scatter = spawn.UnitConfig->BoundingBox.diameter() / 2;
    for (int32_t i = 0; i < spawn.Count; ++i) {
        const host::Vec2 place = owner->rigidbody()->position() + host::random().InUnitCircle() * scatter;
        GameEntity& minion = SpawnUnit(game.contexts(), place, *spawn.UnitConfig, strength, owner->isPlayer());
        minion.isMinion(true);
        PlayBehind(minion, "hatch");
    }
}

/// A zombie fights for the side of the unit that it rises from.
void unit_effects::Undead(GameContext& game, GameEntity& effect)
{
    std::optional<UnitData> zombie = TryGetStartingUnitData(game.contexts(), true);
    if (!zombie || !effect.hasTargets()) return;
    zombie->Hp *= double(effect.undeadUnitSkill().HpMultiplier);
    zombie->Damage *= double(effect.undeadUnitSkill().DamageMultiplier);
    zombie->MoveSpeed *= ZombieUnitUtils::kMoveSpeed;
    for (const GameEntityRef& unit : effect.targets()) {
        if (!unit || !unit->hasRigidbody()) continue;
        ZombieUnitUtils::CreateSpawnRequest(game.contexts(), unit->rigidbody()->position(), *zombie,
                                            ZombieUnitUtils::kAttackSpeed, 0)
            .isPlayer(unit->isPlayer());
    }
}
