// Effects of unit skills, for UnitSkillsFeature. An effect entity has its component, its owner (`AttackingUnitRef`)
// and, where the skill picks some, its `Targets`. Explosions, ice, fire and poison are the battle's own combat effects.
#pragma once

#include "battle/units/units.h"
#include "ecs/bases.h"

/// nullptr when the owner has fallen.
inline GameEntity* LivingOwnerOf(const GameEntity& effect)
{
    GameEntity* owner = effect.attackingUnitRef().get();
    return IsAliveUnit(owner) ? owner : nullptr;
}

/// The living units among its `Targets`.
inline std::vector<GameEntity*> LivingTargetsOf(const GameEntity& effect)
{
    std::vector<GameEntity*> living;
    if (!effect.hasTargets()) return living;
    for (const GameEntityRef& target : effect.targets())
        if (IsAliveUnit(target)) living.push_back(target.get());
    return living;
}

/// Carries out effects of one kind that last only one frame.
struct EffectSystem final : GameReaction {
    using Apply = void (*)(GameContext& game, GameEntity& effect);
    EffectSystem(Contexts& all, const ecs::Matcher& component, Apply apply)
        : GameReaction(all, Gained(component)),
          apply_(apply)
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isUnitSkill(); }
    void Execute(GameEntities effects) override
    {
        for (GameEntity* effect : effects) {
            effect->isDestroyed(true);
            apply_(game, *effect);
        }
    }
    const Apply apply_;
};

namespace unit_effects {

// attacks.cpp
void MultiAttack(GameContext& game, GameEntity& effect);
void Push(GameContext& game, GameEntity& effect);
void Rush(GameContext& game, GameEntity& effect);
void InstaKill(GameContext& game, GameEntity& effect);
void DamageRecoil(GameContext& game, GameEntity& effect);
// boosts.cpp
void Heal(GameContext& game, GameEntity& effect);
void Buff(GameContext& game, GameEntity& effect);
void Berserk(GameContext& game, GameEntity& effect);
void CritCombo(GameContext& game, GameEntity& effect);
void Weaken(GameContext& game, GameEntity& effect);
// summons.cpp
void Spawn(GameContext& game, GameEntity& effect);
void Undead(GameContext& game, GameEntity& effect);

} // namespace unit_effects

/// Counts the attacks of a unit with `MultiAttack`, and starts each next one at once.
struct UnitMultiAttackProcessSystem final : GameReaction {
    explicit UnitMultiAttackProcessSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ExecuteAttack())) {}
    bool Accepts(const GameEntity& unit) const override { return unit.hasMultiAttack(); }
    void Execute(GameEntities units) override;
};

/// An extra shot makes its owner wind up, and is fired with the next attack. Until then it is `Pending`, and the owner
/// has its component, too.
struct FireProjectileUnitSkillSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override;
    ecs::Group<GameEntity>& shots_ =
        game.GetGroup(ecs::AllOf(GameMatcher::FireProjectile(), GameMatcher::AttackingUnitRef()));
};

/// Its targets run faster until its timer has run out. Each has a `BattleCry` with the speed that it gained.
struct UnitBattleCrySystem final : GameReaction {
    explicit UnitBattleCrySystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::BattleCry()), Lost(GameMatcher::Timer()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isUnitSkill() && entity.hasBattleCry(); }
    void Execute(GameEntities cries) override;
};
