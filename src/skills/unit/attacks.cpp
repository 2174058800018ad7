// Attack effects: unit skills that change how a unit strikes, or what a blow does.

#include "battle/combat/combat.h"
#include "battle/combat/hit_points.h"
#include "battle/field/layers.h"
#include "config/effects.h"
#include "host/world/puppet.h"
#include "skills/ornaments.h"
#include "skills/unit/effects.h"

namespace {

/// A unit in ice, of stone or still under the ground can't use the skills of its relics.
bool CanAct(const GameEntity& unit) { return !IsHeld(unit) && !unit.isIgnore(); }

/// Returns the seconds that the attack takes.
float ForceWindUp(GameEntity& unit)
{
    const float seconds = float(unit.baseAttackCooldown()) / unit.attackSpeedMultiplierOr(1);
    unit.ReplaceTimer(seconds);
    unit.isWindingUpAttack(false); // restarts a clip that has begun
    unit.isWindingUpAttack(true);
    unit.isTargetInAttackRange(true);
    return seconds;
}

/// The targets of the effect; without any, the present target of its owner, which may be a stronghold.
std::vector<GameEntity*> VictimsOf(const GameEntity& effect, const GameEntity& owner)
{
    if (effect.hasTargets()) return LivingTargetsOf(effect);
    GameEntity* target = owner.targetOr(nullptr).get();
    if (!target || target->isDead() || target->isDestroyed()) return {};
    return {target};
}

void MultiplyAttackSpeed(GameEntity& unit, float factor)
{
    unit.ReplaceAttackSpeedMultiplier(unit.attackSpeedMultiplier() * factor);
    if (unit.hasTimer()) unit.ReplaceTimer(unit.timer() / double(factor));
}

/// The body moves along the ground, through its friends; only the puppet is in the air.
void Leap(GameEntity& unit, host::Vec2 landing, float seconds)
{
    constexpr float kHeight = 1, kStreakWidth = 0.9f;
    const GameEntityRef leaper = unit;
    const host::Vec2 start = unit.rigidbody()->position();
    host::Puppet& puppet = PuppetOf(unit);
    puppet.object().get<host::Collider>()->SetLayer(layers::GetSpecialLayer(unit.isPlayer()));
    const auto fly = [&puppet, body = unit.rigidbody(), start, landing](float t) {
        body->SetPosition(host::Lerp(start, landing, t));
        puppet.look.lift = 4 * kHeight * t * (1 - t);
    };
    const host::Tween leap =
        host::Change(puppet.object(), 0, 1, seconds, fly).With(host::Ease::Linear).OnComplete([leaper] {
            if (IsAliveUnit(leaper)) UpdateLayer(*leaper.get());
        });
    host::PlayEffect("spawn", start);
    DrawStreak(kStreakWidth, [leaper, leap]() -> std::optional<host::Vec2> {
        if (!IsAliveUnit(leaper) || leap.isComplete()) return {};
        return PlaceOn(*leaper.get(), kChestHeight);
    });
}

void BeginExtraShot(GameEntity& shot, GameEntity& owner)
{
    if (owner.hasFireProjectile() || !CanAct(owner)) return shot.isDestroyed(true);
    shot.isPending(true);
    owner.AddFireProjectile(shot.fireProjectile());
    ForceWindUp(owner);
    owner.isAttackDisabled(true);
}

void ReleaseExtraShot(GameEntity& shot, GameEntity& owner)
{
    constexpr float kLarger = 1.2f, kStreakWidth = 0.25f;
    shot.isDestroyed(true);
    owner.RemoveFireProjectile();
    owner.isTargetInAttackRange(false);
    const std::vector<GameEntity*> targets = LivingTargetsOf(shot);
    if (targets.empty()) return;

    BallisticProjectileData data = *shot.fireProjectile();
    data.ProjectileDamage = owner.baseDamage() * (1 + data.ProjectileDamage);
    const GameEntityRef projectile = ShootBallisticProjectile(owner, *targets.front(), data);
    host::Object& figure = projectile->gameObjectLink()->GetChild("Figure");
    projectile->gameObjectLink()->SetScale(kLarger);
    DrawStreak(kStreakWidth, [projectile, &figure]() -> std::optional<host::Vec2> {
        if (!projectile || projectile->isDestroyed()) return {};
        return figure.worldPosition();
    });
}

} // namespace

void unit_effects::MultiAttack(GameContext&, GameEntity& effect)
{
    GameEntity* owner = LivingOwnerOf(effect);
    if (!owner || owner->hasMultiAttack()) return;
    const auto [speed, blows] = effect.multiAttack();
    owner->AddMultiAttack(speed, blows);
    MultiplyAttackSpeed(*owner, speed);
}

void UnitMultiAttackProcessSystem::Execute(GameEntities units)
{
    for (GameEntity* unit : units) {
        const bool fightsOn = unit->isTargetInAttackRange() && !unit->isCancelAttack();
        if (fightsOn && --unit->EditMultiAttack().MaxNumberOfSuccessiveAttacks > 0) {
            unit->ReplaceTimer(0);
            continue;
        }
        MultiplyAttackSpeed(*unit, 1 / unit->multiAttack().AttackSpeedMultiplier);
        unit->RemoveMultiAttack();
    }
}

void unit_effects::Push(GameContext&, GameEntity& effect)
{
    constexpr float kNearHomeX = 5, kSkidSeconds = 0.3f; // there the push is half as strong
    const GameEntity* owner = effect.attackingUnitRef().get();
    if (!owner) return;
    for (const GameEntity* victim : VictimsOf(effect, *owner)) {
        if (!victim->isUnit()) continue;
        const host::Vec2 place = victim->rigidbody()->position();
        const bool isNearHome = (victim->isPlayer() ? -place.x : place.x) > kNearHomeX;
        const float force = isNearHome ? effect.push() / 2 : effect.push();
        victim->rigidbody()->AddImpulse(host::Normalized(place - owner->rigidbody()->position()) * force);
        Skid(*victim, kSkidSeconds);
    }
}

/// The unit lands at the moment of its blow. It keeps `Rush` until that blow has used it up.
void unit_effects::Rush(GameContext&, GameEntity& effect)
{
    GameEntity* owner = LivingOwnerOf(effect);
    const std::vector<GameEntity*> targets = LivingTargetsOf(effect);
    if (!owner || owner->hasRush() || !CanAct(*owner) || targets.empty()) return;
    GameEntity& target = *targets.front();
    owner->AddRush(effect.rush());
    owner->ReplaceTarget(target);

    const host::PuppetClip& clip = *GetAttackAnimationClip(*owner);
    const float seconds = ForceWindUp(*owner) * clip.hit.value_or(clip.length) / clip.length;
    const float reach = owner->attackRadius() + target.unitRadius();
    const host::Vec2 expected = target.rigidbody()->position() + target.rigidbody()->velocity() * seconds;
    Leap(*owner, expected - host::Vec2{owner->isPlayer() ? reach : -reach, 0}, seconds);
}

void unit_effects::InstaKill(GameContext&, GameEntity& effect)
{
    GameEntity* owner = LivingOwnerOf(effect);
    if (!owner) return;
    for (GameEntity* victim : VictimsOf(effect, *owner)) {
        if (victim->isBase() || victim->hp() / victim->maxHp() > effect.instaKillUnitSkill()) continue;
        victim->TryRemoveProcessedHitDamage(); // so that only one number shows
        HitEntity(*victim, std::max(victim->hp(), owner->baseDamageOr(0)), owner);
        victim->isInstaKillHit(true);
        host::PlayEffect("hit", PlaceOn(*victim, kChestHeight)).size = 1.6f;
    }
}

void FireProjectileUnitSkillSystem::Execute()
{
    for (GameEntity& shot : shots_) {
        GameEntity* owner = LivingOwnerOf(shot);
        if (!owner) {
            shot.isDestroyed(true);
        } else if (!shot.isPending()) {
            BeginExtraShot(shot, *owner);
        } else if (!owner->isWindingUpAttack()) {
            // Also when the wind-up was cancelled: then the shot waits for the owner's next attack.
            owner->isAttackDisabled(!CanAct(*owner) || !game.isActiveBattle());
            if (owner->isExecuteAttack()) ReleaseExtraShot(shot, *owner);
        }
    }
}

/// Damage that a unit doesn't deal by an attack, such as InstaKill or another recoil, names no attacker and doesn't
/// come back.
void unit_effects::DamageRecoil(GameContext&, GameEntity& effect)
{
    if (!effect.hasTargets()) return;
    for (const GameEntityRef& struck : effect.targets()) {
        if (!struck || !struck->hasProcessedHitDamage()) continue;
        const auto [damage, source] = struck->processedHitDamage();
        if (!source || !source->hasAttackingUnitRef() || !IsAliveUnit(source->attackingUnitRef())) continue;
        HitEntity(*source->attackingUnitRef().get(), damage * effect.damageRecoilUnitSkill(), struck.get());
        if (IsAliveUnit(struck)) PlayOn(*struck.get(), "thorns", kChestHeight);
    }
}
