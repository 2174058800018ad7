// Vengeance: for some seconds, an enemy that hurts one of the player's units or the stronghold takes the same damage.

#include "battle/combat/hit_points.h"
#include "battle/field/map.h"
#include "battle/flow/battle_speed.h"
#include "skills/active/kinds/kinds.h"

namespace {

void CastVengeance(GameContext& game, GameEntity& skill)
{
    AudioHelper::PlaySfx(SkillSounds(game).VengeanceSkill);
    Spend(skill);
    // Shortened by the battle speed: a value of 10 lasts 5 seconds at double speed.
    skill.AddTimer(ValueOf(skill) / GetBattleSpeed(game));
    skill.ReplaceElapsedTime(0);
    for (GameEntity& unit : UnitsOf(game, GameMatcher::Player())) unit.isVengeance(true);
    // The stronghold is not among the units above, so it is marked separately, if there is one.
    if (GameEntity* stronghold = TryGetBase(game, true)) stronghold->isVengeance(true);
}

// Covers units that join while the skill acts; the cast could mark only those present at that
// moment.
struct VengeanceActivateOnSpawnSystem final : GameReaction {
    explicit VengeanceActivateOnSpawnSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Unit())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        return unit.isPlayer() && IsActing(game, ActiveSkill::Vengeance);
    }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units) unit->isVengeance(true);
    }
};

// Goes by the mark and not by the side, so the stronghold is included. `Active` is already off by
// now, so no unit that spawns later is marked again.
void EndVengeance(GameContext& game, GameEntity&)
{
    for (GameEntity& avenger : game.GetGroup(GameMatcher::Vengeance())) avenger.isVengeance(false);
}

/// This damage names no attacking unit, so it never causes vengeance itself.
struct VengeanceEffectSystem final : GameReaction {
    explicit VengeanceEffectSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::VengeanceHit())) {}
    void Execute(GameEntities hits) override
    {
        for (GameEntity* entity : hits) {
            // Each record is used up here, even if it leads to no damage.
            entity->isDestroyed(true);
            const VengeanceHitComponent& hit = entity->vengeanceHit();
            // No more is returned than the target had: a hit of 50 on a target with 30 returns 30.
            // With -5 the result is negative, and the check below drops it.
            const double damage = std::min(hit.TargetHp, hit.DamageValue); // a weakened unit may have a negative number
            // The attacker may be gone by now; then nobody is hit.
            if (GameEntity* attacker = hit.HitInitiator.get(); attacker && damage > 0)
                HitEntity(*attacker, damage, hit.HitTarget.get());
        }
    }
};

} // namespace

VengeanceActiveSkillFeature::VengeanceActiveSkillFeature(Contexts& contexts)
    : SkillFeature(contexts, ActiveSkill::Vengeance)
{
    OnActivate("VengeanceActivateSystem", CastVengeance);
    Add<VengeanceActivateOnSpawnSystem>(contexts);
    OnTimeUp("VengeanceDeactivateSystem", EndVengeance);
    Add<VengeanceEffectSystem>(contexts);
}
