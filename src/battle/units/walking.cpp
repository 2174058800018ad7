// Walking: how a unit finds its way along the road.

#include "battle/combat/combat.h"
#include "battle/field/layers.h"
#include "battle/flow/battle.h"
#include "battle/units/units.h"
#include "config/boss_config.h"
#include "host/world/puppet.h"
#include "ui/view.h"

namespace {

constexpr float kDrag = 8;             // pushes a unit as much as it slows it: whatever its mass, it reaches its speed
constexpr float kLanePull = 2;         // towards its own line
constexpr float kFreeRoadX = 9;        // near the strongholds nothing pulls
constexpr float kStraightOn = 0.342f;  // the cosine of 70 degrees
constexpr float kSlimmestBody = 0.78f; // radius: bodies any nearer hide each other's faces
constexpr float kElbowRoom = 0.2f;     // around the shadow
constexpr float kSpawnSeconds = 0.3f;
constexpr float kBarGap = 0.25f; // above the head

/// A unit without a config has the puppet of its template.
std::string_view PuppetIdOf(const GameEntity& unit, const host::Puppet& puppet)
{
    if (!unit.hasBossConfig() && !unit.hasUnitConfig()) return puppet.unit().id;
    return host::NameInRig(unit.hasBossConfig() ? unit.bossConfig()->UnitPrefab : unit.unitConfig()->UnitPrefab);
}

/// Sets up the puppet and moves it: along the road, around its friends, up to its target.
class UnitView final : public GamePrismView, public host::IPhysicsStep {
public:
    void OnPhysicsStep(float) override
    {
        if (!isLinked() || entity().isDead() || entity().isMovementDisabled()) return;
        const GameEntity& unit = entity();
        const bool isOnPatrol = unit.isPlayer() && IsDungeonBattle(contexts().game, DungeonType::Stories);
        if (isOnPatrol && !unit.isPatrolActive() && !unit.isWalkBack()) return;

        const host::Vec2 place = body_->position();
        const GameEntity* target = unit.targetOr(nullptr).get();
        const bool hasGoal = target && target->hasRigidbody();
        host::Vec2 way = hasGoal ? target->rigidbody()->position() - place : laneDirection_;
        if (isOnPatrol && unit.isWalkBack()) way = {-1, 0};
        const bool facesLeft = way.x < 0;
        if (!facesLeft && HoldsLine(target)) return;
        puppet_->facesLeft = facesLeft;

        host::Vec2 force; // for each unit of mass
        const bool hasArrived = unit.isTargetInAttackRange() && !unit.isAttackDisabled();
        if (!hasArrived) force = (hasGoal ? DirectionTo(way) : way) * (unit.moveSpeed() * kDrag);
        const bool isPulled = !hasGoal && (std::abs(place.x) < kFreeRoadX || unit.isZombie());
        if (isPulled) force.y += (unit.moveOffset() - place.y) * kLanePull;
        body_->AddForce(force * unit.mass());
    }

private:
    void Setup() override
    {
        enemyStatues_ =
            &contexts().game.GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Enemy(), GameMatcher::Petrified())
                                          .NoneOf(GameMatcher::Dead()));

        puppet_->SetUnit(PuppetIdOf(entity(), *puppet_), entity().isPlayer() ? host::Side::Player : host::Side::Enemy);
        object().get<host::CircleCollider>()->SetRadius(
            std::max(puppet_->unit().shadowRadius + kElbowRoom, kSlimmestBody));
        Watch<IMassListener>([this] { body_->SetMass(entity().mass()); });
        body_->SetDamping(kDrag);
        Watch<IPlayerListener, IPlayerRemovedListener, IEnemyListener, IEnemyRemovedListener>(
            [this] { UpdateMoveDirection(); });
        puppet_->facesLeft = laneDirection_.x < 0;
        if (hpBar_) hpBar_->SetPosition({0, puppet_->unit().height + kBarGap});
        if (!entity().isClone()) puppet_->Play("spawn", kSpawnSeconds);
    }

    /// In a Zombie Rush, the player's units hold the middle and wait. They leave it for an opponent who strikes at
    /// them, at a decoy or at a statue, and for zombies of stone, which never come.
    bool HoldsLine(const GameEntity* target) const
    {
        const GameEntity& unit = entity();
        if (!unit.isPlayer() || unit.isPossessed() || !IsDungeonBattle(contexts().game, DungeonType::ZombieRush))
            return false;
        if (ReachBeyondLine(unit) <= 0) return false; // it isn't there yet
        if (unit.isDecoy()) return true;
        if (!target) return enemyStatues_->isEmpty();
        if (target->isPetrified()) return false;
        const GameEntity* struck = target->isTargetInAttackRange() ? target->targetOr(nullptr).get() : nullptr;
        const bool isThreat = struck && (struck == &unit || struck->isDecoy() || struck->isPetrified());
        return !isThreat;
    }

    void UpdateMoveDirection() { laneDirection_ = {entity().isPlayer() ? 1.f : -1.f, 0}; }

    /// A unit with a friend between itself and its target walks on along the road and doesn't push the friend, unless
    /// the target stands to the side.
    host::Vec2 DirectionTo(host::Vec2 way) const
    {
        const host::Vec2 direction = host::Normalized(way);
        if (host::Dot(direction, laneDirection_) <= kStraightOn) return direction;
        const host::LayerMask friends = entity().isPlayer() ? layers::PlayerUnitMask : layers::EnemyUnitMask;
        const host::Vec2 place = body_->position(), end = place + direction * entity().targetingRadius();
        return host::physics().CastRay(place, end, friends, body_.get()) ? laneDirection_ : direction;
    }

    host::Child<host::Puppet> puppet_{*this, "."};
    host::Child<host::Body> body_{*this, "."};
    host::Child<host::Object> hpBar_{*this, "HpBar", host::kOptional};
    host::Vec2 laneDirection_;
    ecs::Group<GameEntity>* enemyStatues_ = nullptr;
};

HOST_BEHAVIOUR(UnitView);

/// How high to shoot at a target that is so far away, in degrees.
float GetElevation(host::Vec2 way, const UnitConfig& config)
{
    way.x = std::abs(way.x);
    const bool isStraight = !config.IsBallisticProjectile || config.ProjectileIgnoreGravity;
    return isStraight ? GetStraightRotation({}, way) : GetBallisticRotation({}, way, config.ProjectileSpeed);
}

/// Raises bows, guns and cannons towards the target.
class AlightTransformWithTarget final : public GamePrismView, public host::IFrame {
public:
    void OnFrame(float seconds) override
    {
        if (!isLinked() || !puppet_->unit().aimPart || entity().isAttackDisabled()) return;
        constexpr float kQuickness = 10, kLimit = 30;
        const GameEntity* target = entity().targetOr(nullptr).get();
        float wanted = 0;
        if (target && target->hasRigidbody() && entity().isTargetInAttackRange()) {
            const host::Vec2 way = target->rigidbody()->position() - puppet_->attackPoint();
            wanted = GetElevation(way, *entity().unitConfig()) - puppet_->unit().aimAngle;
        }
        const float step = std::min(seconds * kQuickness, 1.f);
        puppet_->aim = std::clamp(host::Lerp(puppet_->aim, wanted, step), -kLimit, kLimit);
    }

private:
    void Setup() override { puppet_->aim = 0; }
    host::Child<host::Puppet> puppet_{*this, "."};
};

HOST_BEHAVIOUR(AlightTransformWithTarget);

} // namespace
