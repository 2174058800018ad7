// Projectiles: what flies between the armies.

#include "battle/combat/combat.h"
#include "battle/field/layers.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "config/effects.h"
#include "config/unit_config.h"
#include "host/world/figure.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "host/world/ribbon.h"
#include "sound/audio.h"
#include "ui/prefabs.h"
#include "ui/view_proxy.h"

namespace {

constexpr float kChest = 0.7f; // above the feet
// Degrees in one radian, about 57.3: multiplying turns radians into degrees, dividing turns them
// back.
constexpr float kDegrees = 180 / host::kPi;

host::Vec2 DirectionOf(float degrees) { return {std::cos(degrees / kDegrees), std::sin(degrees / kDegrees)}; }

/// Flies until it touches somebody or is past the point at which it was aimed.
class BallisticProjectileView final : public GamePrismView,
                                      public host::IPhysicsStep,
                                      public host::IFrame,
                                      public host::IContact {
public:
    /// "world/projectiles/stone"
    void SetPicture(std::string_view picture)
    {
        // `rig_` is null until this call, and `ShowImpact` reads it, so the picture must be set
        // before the shot can touch anybody. The muzzle flash also needs the start and velocity
        // from `Setup`.
        rig_ = &host::rig().Projectile(host::NameInRig(picture));
        figure_->sprite = host::FindSprite(picture, entity().isPlayer() ? host::Side::Player : host::Side::Enemy);
        figure_->glow = rig_->glow ? 1.f : 0.f;
        if (!rig_->muzzle.empty()) ShowMuzzle();
    }

    void OnPhysicsStep(float) override
    {
        if (!isFlying()) return;
        const host::Vec2 flown = body_->position() - start_;
        // Compares squares of the straight distance from the start, not of the length of the arc.
        // Aimed 10 away, the shot is a miss beyond the root of 101, about 10.05; the extra 1 lets
        // it reach its point first.
        if (host::Dot(flown, flown) > squareDistance_ + 1) Miss();
    }

    /// It flies to the feet of its target, but seems to hit the chest.
    void OnFrame(float) override
    {
        if (!isFlying()) return;
        // Only the figure is shifted; the body that collides keeps its path. Halfway the figure
        // has half the muzzle's offset plus 0.35 of height, and from the aimed distance on it
        // stays at chest height.
        const float part = host::Distance(object().position(), start_) / std::sqrt(squareDistance_);
        figure_->object().SetPosition(host::Lerp(muzzle_, {0, kChest}, std::min(1.f, part)));
    }

    void OnContact(host::Collider&, host::Collider& other) override
    {
        // The impact added below ends `isFlying`, so a shot that touches two units at once strikes
        // just the first. Contacts without a linked entity are passed over, and the shot flies on.
        if (!isFlying()) return;
        const auto* proxy = other.object().get<GamePrismViewProxy>();
        GameEntity* victim = proxy ? proxy->linkedEntity() : nullptr;
        if (!victim) return;
        entity().AddImpact(*victim);
        entity().AddPosition(body_->position());
        if (entity().hasImpactSfx()) AudioHelper::PlayImpact(entity().impactSfx());
        ShowImpact(*victim);
    }

private:
    void Setup() override
    {
        entity().isDestroyOnImpact(true);
        start_ = object().position();
        const host::Vec2 way = entity().projectileTargetPosition() - start_;
        squareDistance_ = host::Dot(way, way);
        // The prefab was placed with the firing angle as its rotation. It has to be read before
        // the rotation is reset; the reset keeps the figure's offsets upright, so that chest
        // height points up and not along the path.
        const float degrees = object().rotation();
        body_->SetVelocity(DirectionOf(degrees) * entity().projectileSpeed());
        object().SetRotation(0);
        // The shooter must still exist here and have a `Puppet`, as neither is checked.
        muzzle_ = entity().attackingUnitRef()->gameObjectLink()->get<host::Puppet>()->muzzle() - start_;
        figure_->object().SetPosition(muzzle_);
        figure_->object().SetRotation(entity().attackExecuteRotationOr(degrees));
        figure_->object().SetScale({1, body_->velocity().x < 0 ? -1.f : 1.f}); // or it would fly left upside down
    }
    bool isFlying() const { return isLinked() && !entity().isDestroyed() && !entity().hasImpact(); }

    void Miss()
    {
        entity().isDestroyed(true);
        GameEntity* explosion = entity().explosionOnHitOr(nullptr).get();
        if (!explosion) return;
        // The position must be there before `isAoeHit` is set, because `AoeHitSystem` turns down a
        // hit without one. A shot without a prepared explosion just ends.
        if (!explosion->hasPosition()) explosion->AddPosition(body_->position());
        explosion->isAoeHit(true);
    }

    void ShowMuzzle()
    {
        host::Particles& flash = host::PlayEffect(rig_->muzzle, start_ + muzzle_);
        if (body_->velocity().x < 0) flash.Mirror();
    }

    /// Bombs have an explosion of their own.
    void ShowImpact(const GameEntity& victim)
    {
        // The shooter may have gone while the shot was in the air. Then its config can't be asked,
        // and the ordinary hit effect is played.
        const GameEntity* shooter = entity().attackingUnitRef().get();
        const bool explodes = shooter && shooter->hasUnitConfig() && shooter->unitConfig()->ExplodeOnHit;
        if (!explodes) host::PlayEffect(rig_->hit, OnFigure(victim, figure_->object().worldPosition()));
    }
    /// A shot touches the ground around a fighter, and the player sees it hit the nearest part of the figure.
    static host::Vec2 OnFigure(const GameEntity& victim, host::Vec2 place)
    {
        constexpr float kEdge = 0.2f; // of the figure's size: there is mostly air around the limbs
        const auto* puppet = victim.gameObjectLink()->get<host::Puppet>();
        if (!puppet) return place;
        const host::Vec2 feet = puppet->object().worldPosition(), size = puppet->unit().box().size();
        // Keeps the place within the inner part of the box. For a figure 1 wide and 2 high this
        // allows 0.3 to either side of the feet and heights from 0.4 to 1.6.
        const float aside = size.x * (0.5f - kEdge);
        return {std::clamp(place.x, feet.x - aside, feet.x + aside),
                std::clamp(place.y, feet.y + size.y * kEdge, feet.y + size.y * (1 - kEdge))};
    }

    host::Child<host::Body> body_{*this, "."};
    host::Child<host::Figure> figure_{*this, "Figure"};
    const host::ProjectileRig* rig_ = nullptr;
    host::Vec2 start_;
    host::Vec2 muzzle_; // from there to where it is seen to leave the weapon
    float squareDistance_ = 0;
};

HOST_BEHAVIOUR(BallisticProjectileView);

/// Spins, or points along its path.
class ProjectileRotationView final : public GamePrismView, public host::IPhysicsStep {
public:
    void OnPhysicsStep(float seconds) override
    {
        if (!isLinked() || entity().hasImpact()) return;
        // The presence of the component makes the choice, not its value. Without it the velocity
        // is read as a point seen from the origin, so the figure tips over along the arc as
        // gravity bends the path.
        if (entity().hasRotationSpeed())
            figure_->SetRotation(figure_->rotation() + entity().rotationSpeed() * seconds);
        else
            figure_->SetRotation(GetStraightRotation({}, body_->velocity()));
    }

private:
    void Setup() override {}
    host::Child<host::Body> body_{*this, "."};
    host::Child<host::Object> figure_{*this, "Figure"};
};

HOST_BEHAVIOUR(ProjectileRotationView);

/// Appears at once, as long as its `AttackRadius`, and fades.
class BulletView final : public GamePrismView {
    void Setup() override
    {
        constexpr float kSeconds = 0.1f;
        GameEntity& bullet = entity();
        const host::Vec2 start = object().position(),
                         end = start + DirectionOf(object().rotation()) * bullet.attackRadius();
        // The ray looks only at the other side's layer, so friends in between don't stop it. The
        // hit is settled here in `Setup`; what follows is just the picture.
        const auto hit = host::physics().CastRay(start, end, bullet.isPlayer() ? layers::Enemy : layers::Player);
        const auto* proxy = hit ? hit->collider->object().get<GamePrismViewProxy>() : nullptr;
        if (GameEntity* victim = proxy ? proxy->linkedEntity() : nullptr) {
            bullet.AddImpact(*victim);
            bullet.AddPosition(hit->point);
        }
        line_->points = {start, end + host::Vec2{0, kChest}};
        // The colours as they were before the fade. Each step mixes from this copy; mixing from
        // the line's current colours would add up the steps and fade too fast.
        const host::Stroke drawn = line_->stroke;
        // The bullet's entity lives as long as this fade, and its completion marks the entity as
        // destroyed, whether somebody was hit or not.
        fade_ = host::Change(object(), 0, 1, kSeconds, [this, drawn](float part) {
                    line_->stroke.startColor = host::Lerp(drawn.startColor, drawn.endColor.WithAlpha(0), part);
                    line_->stroke.endColor = host::Lerp(drawn.endColor, drawn.endColor.WithAlpha(0), part);
                }).OnComplete([&bullet] { bullet.isDestroyed(true); });
    }

    host::Child<host::Ribbon> line_{*this, "."};
    Motion fade_;
};

HOST_BEHAVIOUR(BulletView);

/// Ends a shot that leaves the field.
class CleanupOnBoundsView final : public GamePrismView, public host::IContact {
public:
    void OnContact(host::Collider&, host::Collider& other) override
    {
        // Marks just the shot: unlike `Miss`, this does not set off the explosion it may carry.
        if (isLinked() && other.layer() == layers::OutOfBounds) entity().isDestroyed(true);
    }

private:
    void Setup() override {}
};

HOST_BEHAVIOUR(CleanupOnBoundsView);

/// The effect happens when a blow of the unit lands; `cause` is the shot that carries it.
void CreateEffectEntity(GameEntity& cause, GameEntity& unit, const std::shared_ptr<IEffect>& effect)
{
    GameEntity& waiting = CreateBattleSessionEntity(GameOf(unit));
    waiting.AddOnHitEffectContainer(effect);
    // The reference holds the shot and not the shooter; the shooter is the one whose landing blow
    // is awaited in the next line.
    waiting.AddAttackingUnitRef(cause);
    waiting.AddOnAttackLands(unit);
}

} // namespace

GameEntity& ShootBullet(GameEntity& initiator, host::Vec2 from, host::Vec2 to, std::optional<double> damage)
{
    GameEntity& bullet = CreateBattleSessionEntity(GameOf(initiator));
    bullet.isPlayer(initiator.isPlayer());
    bullet.AddAttackingUnitRef(initiator);
    // For a bullet this is the length of its line and not a circle. `BulletView` reads it with the
    // side and the rotation in `Setup`, so it has to be set before the prefab is added. Without
    // `damage` the bullet has no base damage, and `HitEntity` does nothing with such a source.
    bullet.AddAttackRadius(host::Distance(from, to));
    if (damage) bullet.AddBaseDamage(*damage);
    AddPrefab(bullet, "Bullet", from, GetStraightRotation(from, to));
    return bullet;
}

void AddOnHitExplosion(const GameEntity& unit, const OnHitExplosionData& data, double projectileDamage,
                       GameEntity& projectile)
{
    // Prepared in advance but asleep: it gets neither a position nor `isAoeHit` here, and
    // `AoeHitSystem` needs both. A multiplier of 0.5 on a projectile damage of 40 makes an
    // explosion of 20.
    GameEntity& explosion = CreateBattleSessionEntity(GameOf(projectile));
    explosion.AddAttackRadius(data.ImpactExplosionRadius);
    explosion.AddBaseDamage(double(data.ImpactExplosionDamageMulti) * projectileDamage);
    explosion.isPlayer(unit.isPlayer());
    if (!data.ImpactExplosionPrefab.empty()) explosion.AddPrefabId(data.ImpactExplosionPrefab);
    projectile.AddExplosionOnHit(explosion);
}

// Solves the throw for the lower of the two angles that reach the end. With a gravity of 10 and a
// speed of 10, an end 6 away on the same height gives a reach of 10, a root of 8 and atan2(20,
// 60), about 18 degrees. Gravity must pull downwards, since `fall` is a divisor.
float GetBallisticRotation(host::Vec2 start, host::Vec2 end, float speed)
{
    const host::Vec2 way = end - start;
    const float fall = -host::physics().gravity().y, square = speed * speed;
    // A target too high for this speed would put a negative number under the root; the 0 makes the
    // reach 0, and the shot goes straight up.
    const float reach = std::sqrt(std::max(square * (square - 2 * fall * way.y), 0.f)) / fall; // at that height
    // An end out of reach is replaced by the farthest point that can be reached, which also keeps
    // the next root real. In the example above, 20 becomes 10 and the angle 45 degrees, so the
    // shot falls short.
    const float distance = std::min(std::abs(way.x), reach);
    const float root = std::sqrt(reach * reach - distance * distance);
    const float elevation = std::atan2(square - fall * root, fall * distance) * kDegrees;
    // The angle was found for a throw to the right; to the left it is mirrored, 45 becoming 135.
    return way.x < 0 ? 180 - elevation : elevation;
}

float GetStraightRotation(host::Vec2 start, host::Vec2 end)
{
    return std::atan2(end.y - start.y, end.x - start.x) * kDegrees;
}

BallisticProjectileData GetBallisticProjectileData(const UnitConfig& config)
{
    BallisticProjectileData data;
    data.ProjectilePrefab = config.ProjectilePrefab;
    data.ProjectileSpeed = config.ProjectileSpeed;
    data.ProjectileDamage = config.Damage;
    data.IgnoresGravity = config.ProjectileIgnoreGravity;
    data.ImpactSfx = config.ImpactSfx;
    data.IsRotating = config.IsProjectileRotating;
    // Angles grow counter-clockwise here, so the sign is turned: a configured 90 spins the figure
    // clockwise.
    data.RotationSpeed = -config.ProjectileRotationSpeed;
    if (config.ExplodeOnHit) {
        auto explosion = std::make_shared<ExplodeEffect>();
        explosion->value.ExplosionPrefab = config.ImpactExplosionPrefab;
        explosion->value.ExplosionRadius = config.ImpactExplosionRadius;
        explosion->value.ExplosionDamagePercent = config.ImpactExplosionDamageMulti;
        data.OnHitEffects.push_back(std::move(explosion));
    }
    return data;
}

GameEntity& ShootBallisticProjectile(GameEntity& initiator, const GameEntity& target,
                                     const BallisticProjectileData& data)
{
    GameContext& game = GameOf(initiator);
    // The scaled speed goes into both the angle and the velocity. If only one of them were scaled,
    // the arc would no longer end at the target.
    const float speed = data.ProjectileSpeed * float(GetBattleSpeed(game));
    const host::Vec2 start =
        initiator.hasAttackExecutePosition() ? initiator.attackExecutePosition() : initiator.rigidbody()->position();
    // Aims at where the target is now and does not lead it; a target without a body is aimed at by
    // the place of its object.
    const host::Vec2 end =
        target.hasRigidbody() ? target.rigidbody()->position() : target.gameObjectLink()->worldPosition();

    GameEntity& projectile = CreateBattleSessionEntity(game);
    projectile.isProjectile(true);
    projectile.isPooled(true);
    projectile.AddBaseDamage(data.ProjectileDamage);
    projectile.AddAttackingUnitRef(initiator);
    projectile.isEnemy(initiator.isEnemy());
    projectile.isPlayer(initiator.isPlayer());
    projectile.AddProjectileTargetPosition(end);
    projectile.AddProjectileSpeed(speed);
    // `RotationSpeed` is left out for a shot that doesn't spin, since its mere presence would stop
    // `ProjectileRotationView` from following the path.
    if (data.IsRotating) {
        if (initiator.hasAttackExecuteRotation())
            projectile.AddAttackExecuteRotation(initiator.attackExecuteRotation());
        projectile.AddRotationSpeed(data.RotationSpeed);
    }
    for (const auto& effect : data.OnHitEffects) CreateEffectEntity(projectile, initiator, effect);
    if (data.ImpactSfx != ImpactSfx::None) projectile.AddImpactSfx(data.ImpactSfx);

    // The angle and the gravity scale set below belong together: a straight angle with gravity
    // would drop short, and a ballistic one without it would fly over the target.
    const float degrees =
        data.IgnoresGravity ? GetStraightRotation(start, end) : GetBallisticRotation(start, end, speed);
    // `Setup` reads the target position, speed, shooter and rotation from the entity, so all of
    // them are added before the prefab.
    host::Object& object = AddPrefab(projectile, "Projectile", start, degrees);
    object.get<BallisticProjectileView>()->SetPicture(data.ProjectilePrefab);
    object.get<host::Collider>()->SetLayer(layers::GetProjectileLayer(initiator.isPlayer()));
    object.get<host::Body>()->SetGravityScale(data.IgnoresGravity ? 0.f : 1.f);
    return projectile;
}
