/*
 * Stages an endless fight between two armies, to show maps, strongholds, puppets, shots and
 * effects in motion. Start() builds the scene, and from then on the objects act by themselves. A
 * Fighter pushes itself along in physics steps, and looks for targets and begins attacks in
 * frames; the blow falls when the puppet's clip reports its hit. Then it either hurts the target
 * directly or launches a Shot, which does so on contact. Fighters find each other through one
 * shared list, and a fallen one isn't destroyed but goes back to its gate with full health.
 */
#include "playground/world_playground.h"

#include "host/random.h"
#include "host/scene/screen.h"
#include "host/scene/tween.h"
#include "host/world/battlefield.h"
#include "host/world/draw_order.h"
#include "host/world/figure.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "host/world/ribbon.h"
#include "host/world/stronghold.h"

namespace host {
namespace {

// The values are used as bit positions in the masks for LetTouch, and their order must match the
// names given to SetLayers.
enum Layer { kPlayer, kEnemy, kPlayerShot, kEnemyShot };

constexpr float kBaseX = 10;
constexpr float kRoad = 2; // half its width
// Both the damping of a body and a factor of the force that drives it. The two balance at a pace
// of about speed_ for a mass of 1, reached within a fraction of a second.
constexpr float kDrag = 8;
// Repetition sets the mix: of seven units, four are "-0", two "-1" and one "-2". The age goes in
// front, as in "clay-0".
constexpr const char* kSlots[] = {"-0", "-0", "-1", "-0", "-0", "-1", "-2"}; // the kinds of units in an army

Vec2 DirectionOf(Side side) { return {side == Side::Player ? 1.f : -1.f, 0}; }

class Fighter;
// Doesn't own them. The constructor and destructor of Fighter keep it up to date.
std::vector<Fighter*> fighters;

/// Flies to where its target was.
class Shot final : public Behaviour, public IContact, public IPhysicsStep {
public:
    Shot(const ProjectileRig& rig, Side side) : rig_(rig), side_(side) {}
    void OnPhysicsStep(float seconds) override
    {
        const Vec2 velocity = object().get<Body>()->velocity();
        // A spinning shot turns clockwise for the player and the other way for the enemy. Others
        // point along their flight: a velocity of (1, 1) gives 45 degrees.
        const float turn = rig_.spin > 0 ? object().rotation() - DirectionOf(side_).x * rig_.spin * seconds
                                         : std::atan2(velocity.y, velocity.x) * 180 / kPi;
        object().SetRotation(turn);
        // One unit below the road's lower edge, a falling shot has missed.
        if (object().position().y < -kRoad - 1) object().Destroy();
    }
    void OnContact(Collider&, Collider& other) override;

private:
    const ProjectileRig& rig_;
    const Side side_;
};

/// Walks to the next opponent, strikes, falls, and comes again out of the gate.
class Fighter final : public Behaviour, public IPhysicsStep, public IFrame, public IClipEvents {
public:
    Fighter(Side side, float range) : side_(side), range_(range) { fighters.push_back(this); }
    ~Fighter() override { std::erase(fighters, this); }

    void OnWake() override
    {
        puppet_ = object().get<Puppet>();
        body_ = object().get<Body>();
        lane_ = body_->position().y;
        puppet_->Rest("walk");
    }

    void OnPhysicsStep(float) override
    {
        // Without a target it marches towards the other side, and is pulled back to its lane: 0.5
        // above it, the pull is 8 * -0.5 = -4.
        if (!target_)
            return body_->AddForce({DirectionOf(side_).x * kDrag * speed_, kDrag * (lane_ - body_->position().y)});
        const Vec2 way = target_->body_->position() - body_->position();
        puppet_->facesLeft = way.x < 0;
        // Within range there is no push, and the damping brings it to a halt.
        if (GetLength(way) > range_) body_->AddForce(Normalized(way) * kDrag * speed_);
    }

    void OnFrame(float seconds) override
    {
        untilLook_ -= seconds;
        if (untilLook_ <= 0) Look();
        // The subtraction comes first, so the cooldown also runs without a target, and a rested
        // fighter can strike as soon as it has one.
        if ((cooldown_ -= seconds) > 0 || !target_) return;
        // The pushing stops at range_, so without some slack a fighter jostled just beyond it
        // would stand there and not strike.
        if (Distance(target_->body_->position(), body_->position()) > range_ + 0.1f) return;
        cooldown_ = random().Range(1.f, 1.4f);
        puppet_->Play("attack");
    }

    void OnClipHit(const PuppetClip&) override
    {
        // Some time passes between the start of the clip and its hit, and Look() may have dropped
        // the target meanwhile.
        if (!target_) return;
        if (puppet_->unit().projectile.empty())
            target_->Hurt("hit");
        else
            Shoot();
    }

    void Hurt(std::string_view effect)
    {
        const Vec2 at = body_->position();
        // The effect appears 0.3 in front of the body at half its height: for a player's unit at x
        // = 2 that is 2.3, for an enemy 1.7.
        PlayEffect(effect, {at.x - DirectionOf(side_).x * -0.3f, at.y + puppet_->unit().height / 2}, side_);
        puppet_->Flinch();
        Change(object(), 0.4f, 0, 0.2f, [this](float strength) { puppet_->look.flash = strength; }).With(Ease::Linear);
        if (--health_ > 0) return;
        PlayEffect("death", at, side_);
        // The player's units return to x = -10, the enemy's to 10, each in its old lane. Pursuers
        // keep the target until their next look.
        body_->SetPosition(DirectionOf(side_) * -kBaseX + Vec2{0, lane_});
        health_ = 6;
    }

private:
    void Look()
    {
        untilLook_ = 0.3f;
        target_ = nullptr;
        // How far a fighter can see. Each closer opponent lowers the limit for the rest.
        float nearest = 7;
        for (Fighter* other : fighters) {
            const float away = Distance(other->body_->position(), body_->position());
            if (other->side_ == side_ || away > nearest) continue;
            nearest = away;
            target_ = other;
        }
        puppet_->Rest(!target_ || nearest > range_ ? "walk" : "idle");
    }

    void Shoot()
    {
        const std::string& name = puppet_->unit().projectile;
        const ProjectileRig& shot = rig().Projectile(name);
        const Vec2 from = puppet_->attackPoint(), to = target_->body_->position() + Vec2{0, 0.8f};
        Object& object = Object::Create(name);
        object.SetPosition(from);
        object.SetDrawOrder(draw_order::StandingAt(body_->position().y));
        auto& figure = object.Add<Figure>();
        figure.sprite = FindSprite("world/projectiles/" + name, side_);
        figure.glow = shot.glow ? 1 : 0;
        auto& body = object.Add<Body>();
        // Distance over speed gives the flight time, and an arc starts with enough upward speed to
        // undo the fall in that time. Over 6 units at speed 6 it takes 1 second; with a gravity of
        // -10 the extra is 5 upwards, and 5 * 1 - 10 * 1 / 2 = 0, so it arrives at the aim.
        const float seconds = Distance(from, to) / shot.speed, fall = shot.arc ? -physics().gravity().y : 0;
        body.SetGravityScale(shot.arc ? 1 : 0);
        body.SetVelocity((to - from) / seconds + Vec2{0, fall * seconds / 2});
        auto& circle = object.Add<CircleCollider>();
        circle.SetRadius(0.1f);
        // It reports contacts but pushes nobody.
        circle.SetTrigger(true);
        circle.SetLayer(side_ == Side::Player ? kPlayerShot : kEnemyShot);
        object.Add<Shot>(shot, side_);
    }

    const Side side_;
    const float range_;
    Puppet* puppet_ = nullptr;
    Body* body_ = nullptr;
    // Refreshed only every 0.3 seconds, which relies on fighters staying alive as objects when
    // they fall.
    Fighter* target_ = nullptr;
    float lane_ = 0;
    float speed_ = random().Range(0.9f, 1.1f);
    // A random start spreads the searches, each over all fighters, across different frames.
    float untilLook_ = random().Range(0.f, 0.3f);
    float cooldown_ = 0;
    int health_ = 6;
};

void Shot::OnContact(Collider&, Collider& other)
{
    // A shot may touch several fighters in one step, but only the first is hurt.
    if (object().isDestroyed()) return;
    if (auto* victim = other.object().get<Fighter>()) victim->Hurt(rig_.hit);
    object().Destroy();
}

void MakeFighter(std::string_view unit, Side side, Vec2 position)
{
    Object& object = Object::Create(std::string(unit));
    object.SetPosition(position);
    auto& puppet = object.Add<Puppet>();
    puppet.SetUnit(unit, side);
    puppet.facesLeft = side == Side::Enemy;
    auto& body = object.Add<Body>();
    body.SetGravityScale(0);
    body.SetDamping(kDrag);
    auto& circle = object.Add<CircleCollider>();
    circle.SetRadius(0.45f * puppet.unit().shadowRadius); // small, since the road is overfull
    circle.SetLayer(side == Side::Player ? kPlayer : kEnemy);
    // Comes last, since OnWake needs the puppet, the body and the final position. Two equal
    // circles touch at twice their radius, so a radius of 0.45 gives a melee range of 1.2.
    object.Add<Fighter>(side, puppet.unit().projectile.empty() ? 2 * circle.radius() + 0.3f : 4.5f);
}

} // namespace

void WorldPlayground::Start()
{
    physics().SetLayers({"Player", "Enemy", "PlayerShot", "EnemyShot"});
    // Units collide with both armies but only with the other side's shots, so no one is hit by
    // friends.
    physics().LetTouch(kPlayer, 1 << kPlayer | 1 << kEnemy | 1 << kEnemyShot);
    physics().LetTouch(kEnemy, 1 << kEnemy | 1 << kPlayerShot);

    Object& eye = Object::Create("Camera");
    eye.SetPosition(Battlefield::kViewCenter);
    auto& camera = eye.Add<Camera>();
    // Makes the view 20 wide, the distance between the strongholds.
    camera.halfHeight = kBaseX / camera.aspect();
    Object& field = Object::Create("Battlefield");
    field.SetDrawOrder(draw_order::kField);
    field.Add<Battlefield>().SetMap("world/maps/" + enemyAge_);
    for (const Side side : {Side::Player, Side::Enemy}) {
        Object& base = Object::Create("Stronghold");
        base.SetPosition(DirectionOf(side) * -kBaseX);
        base.SetScale({DirectionOf(side).x, 1});
        base.Add<Stronghold>().SetPicture("world/bases/" + (side == Side::Player ? age_ : enemyAge_), side);
    }
    Object& road = Object::Create("Road");
    // Two fixed walls leave only the strip from -kRoad to kRoad open.
    road.Add<Body>().SetFixed(true);
    road.Add<PolygonCollider>().SetPaths(
        {{{-20, kRoad}, {20, kRoad}, {20, 9}, {-20, 9}}, {{-20, -9}, {20, -9}, {20, -kRoad}, {-20, -kRoad}}});

    for (int i = 0; i < puppets_; ++i) {
        const Side side = i % 2 ? Side::Enemy : Side::Player;
        // Halving i gives both sides the same mix: 4 and 5 both lead to slot 2, a "-1".
        const char* slot = kSlots[size_t(i / 2) % std::size(kSlots)];
        MakeFighter((side == Side::Player ? age_ : enemyAge_) + slot, side,
                    {DirectionOf(side).x * random().Range(-kBaseX, -0.5f), random().Range(-kRoad, kRoad)});
    }
}

} // namespace host
