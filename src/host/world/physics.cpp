/*
 * Couples objects of the scene to a Box2D world. A Body owns a Box2D body; a Collider, when
 * enabled, finds the nearest Body at or above its object and puts its fixtures there, each with a
 * pointer back to the collider. Physics::Advance cuts time into fixed steps: bodies first take
 * over places that objects were given from outside, then Box2D steps, then objects take the places
 * of their bodies. Contacts are collected during the step and told to listeners after it. Outlines
 * are checked before Box2D gets them.
 */
#include "host/world/physics.h"

#include "host/data/record.h"
#include "host/errors.h"
#include "host/guard.h"

#include <box2d/box2d.h>

namespace host {
namespace {

b2Vec2 To(Vec2 v) { return {v.x, v.y}; }
Vec2 From(const b2Vec2& v) { return {v.x, v.y}; }

/// One body at a NaN place would spoil every body that it touches.
b2Vec2 Checked(Vec2 v, const char* argument)
{
    if (!std::isfinite(v.x) || !std::isfinite(v.y)) throw ArgumentError(argument);
    return To(v);
}

Collider& ColliderOf(b2Fixture& fixture) { return *reinterpret_cast<Collider*>(fixture.GetUserData().pointer); }

// Outlines. Box2D ends the program when it meets one that it can't use.

constexpr float kNear = 0.01f; // corners closer than this are one

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Signed: positive when the corners run counter-clockwise, which Simplified relies on.
float GetArea(const PolygonCollider::Path& path)
{
    float twice = 0;
    for (size_t i = 0; i < path.size(); ++i) twice += Cross(path[i], path[(i + 1) % path.size()]);
    return twice / 2;
}

// Each segment must have its ends strictly on opposite sides of the other's line. Mere touching
// gives a product of 0, so edges that share a corner don't count.
bool DoCross(Vec2 a, Vec2 b, Vec2 c, Vec2 d)
{
    return Cross(b - a, c - a) * Cross(b - a, d - a) < 0 && Cross(d - c, a - c) * Cross(d - c, b - c) < 0;
}

/// What is wrong with an outline, or nothing.
std::string FaultOf(const PolygonCollider::Path& path)
{
    const size_t n = path.size();
    if (n < 3) return "has fewer than three corners";
    for (size_t i = 0; i < n; ++i) {
        if (!std::isfinite(path[i].x) || !std::isfinite(path[i].y)) return "has a corner that is no number";
        if (Distance(path[i], path[(i + 1) % n]) < kNear) return "has two corners at one place";
        for (size_t j = i + 2; j < n; ++j)
            if (DoCross(path[i], path[i + 1], path[j], path[(j + 1) % n])) return "crosses itself";
    }
    if (std::abs(GetArea(path)) < kNear * kNear) return "is flat";
    return {};
}

/// Counter-clockwise, without the corners that lie on a straight edge.
PolygonCollider::Path Simplified(PolygonCollider::Path path)
{
    if (GetArea(path) < 0) std::reverse(path.begin(), path.end());
    for (size_t i = 0; i < path.size() && path.size() > 3;) {
        const Vec2 before = path[(i + path.size() - 1) % path.size()], after = path[(i + 1) % path.size()];
        // The cross product of two unit vectors is the sine of the turn. After an erasure the next
        // corner stands at i, so i stays.
        if (std::abs(Cross(Normalized(path[i] - before), Normalized(after - path[i]))) < 1e-4f)
            path.erase(path.begin() + long(i));
        else
            ++i;
    }
    return path;
}

// Expects counter-clockwise corners without crossings, as FaultOf and Simplified leave them: then
// one turn to the right is enough to rule it out.
bool IsConvex(const PolygonCollider::Path& path)
{
    const size_t n = path.size();
    for (size_t i = 0; i < n; ++i)
        if (Cross(path[(i + 1) % n] - path[i], path[(i + 2) % n] - path[(i + 1) % n]) < 0) return false;
    return true;
}

} // namespace

HOST_BEHAVIOUR(Body);
HOST_BEHAVIOUR(CircleCollider);
HOST_BEHAVIOUR(PolygonCollider);

/// Nothing may change while Box2D takes a step, so contacts are only written down.
struct Physics::Simulation : b2ContactListener, b2ContactFilter {
    explicit Simulation(Physics& physics) : owner(physics), world({0, -9.81f})
    {
        world.SetAllowSleeping(false);
        world.SetContactListener(this);
        world.SetContactFilter(this);
    }
    void BeginContact(b2Contact* contact) override
    {
        owner.contacts_.push_back({&ColliderOf(*contact->GetFixtureA()), &ColliderOf(*contact->GetFixtureB())});
    }
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override
    {
        // Looks from one side only, which suffices because LetTouch enters a pair in both layers.
        return owner.layers_[size_t(ColliderOf(*a).layer())].touches >> ColliderOf(*b).layer() & 1;
    }

    Physics& owner;
    b2World world;
};

Physics::Physics() : simulation_(std::make_unique<Simulation>(*this)), layers_{{"Default", 1}} {}

Physics::~Physics() = default;

Vec2 Physics::gravity() const { return From(simulation_->world.GetGravity()); }

void Physics::SetLayers(std::vector<std::string> names)
{
    if (names.empty() || names.size() > 8 * sizeof(LayerMask)) throw ArgumentOutOfRangeError("names");
    layers_.clear();
    for (std::string& name : names) layers_.push_back({std::move(name), 0});
}

// Entered on both sides: LetTouch(0, 6) sets bits 1 and 2 for layer 0, and bit 0 for layers 1 and
// 2. It adds to what was allowed before.
void Physics::LetTouch(int layer, LayerMask others)
{
    layers_.at(size_t(layer)).touches |= others;
    for (size_t i = 0; i < layers_.size(); ++i)
        if (others >> i & 1) layers_[i].touches |= LayerMask(1) << layer;
}

int Physics::GetLayer(std::string_view name) const
{
    for (size_t i = 0; i < layers_.size(); ++i)
        if (layers_[i].name == name) return int(i);
    throw ArgumentError("layer " + std::string(name));
}

std::optional<RayHit> Physics::CastRay(Vec2 start, Vec2 end, LayerMask layers, const Body* ignored) const
{
    struct Nearest : b2RayCastCallback {
        Nearest(LayerMask mask, const Body* body) : layers(mask), ignored(body) {}
        float ReportFixture(b2Fixture* fixture, const b2Vec2& point, const b2Vec2&, float fraction) override
        {
            Collider& collider = ColliderOf(*fixture);
            if (!(layers >> collider.layer() & 1) || collider.body() == ignored)
                return -1; // continue as if it weren't there
            // Later reports lie no farther away, as the ray has been shortened, so overwriting
            // leaves the nearest.
            hit = RayHit{&collider, From(point)};
            return fraction; // shortens the ray to here
        }
        LayerMask layers;
        const Body* ignored;
        std::optional<RayHit> hit;
    } nearest(layers, ignored);

    const b2Vec2 a = Checked(start, "start"), b = Checked(end, "end");
    if ((b - a).LengthSquared() > 0) simulation_->world.RayCast(&nearest, a, b);
    return nearest.hit;
}

void Physics::Advance(float seconds, const std::function<void(float)>& beforeStep)
{
    rest_ += seconds;
    // Steps have one length whatever the frame rate. After the time of 2.5 steps two are taken and
    // half a step stays in rest_, over which the objects glide below.
    while (rest_ >= kStep) {
        rest_ -= kStep;
        beforeStep(kStep);
        for (Body* body : bodies_) body->FollowObject();
        // Continuous collision is the most expensive part of a crowd's step, and only bodies that are thrown need it.
        simulation_->world.SetContinuousPhysics(std::ranges::any_of(bodies_, &Body::couldPassWalls));
        simulation_->world.Step(kStep, 8, 3);
        for (Body* body : bodies_) body->MoveObject(0);
        // Comes after the objects have moved, so listeners see the places of this step, and
        // outside the loops over bodies_, which listeners may change.
        DeliverContacts();
    }
    if (rest_ > 0)
        for (Body* body : bodies_) body->MoveObject(float(rest_));
}

void Physics::DeliverContacts()
{
    // Every call may end any collider: Forget empties its contacts.
    const auto tell = [](const Object& object, const Contact& contact) {
        for (size_t i = 0; i < object.behaviours().size() && contact.a; ++i)
            if (auto* listener = dynamic_cast<IContact*>(object.behaviours()[i].get()))
                Guarded([&] { listener->OnContact(*contact.a, *contact.b); });
    };
    for (Contact& contact : contacts_) {
        // The swap gives each side its own collider first. An object that holds both the body and
        // the collider is told once.
        for (int side = 0; side < 2 && contact.a; ++side) {
            const Object &object = contact.a->object(), &bodyObject = contact.a->body()->object();
            tell(object, contact);
            if (&bodyObject != &object) tell(bodyObject, contact);
            std::swap(contact.a, contact.b);
        }
    }
    contacts_.clear();
}

// Empties the entries instead of erasing them, because DeliverContacts may be in the middle of the
// list.
void Physics::Forget(const Collider& collider)
{
    for (Contact& contact : contacts_)
        if (contact.a == &collider || contact.b == &collider) contact = {nullptr, nullptr};
}

Body::Body() : physics_(physics())
{
    b2BodyDef def;
    def.type = b2_dynamicBody;
    def.fixedRotation = true;
    def.enabled = false;
    body_ = physics_.simulation_->world.CreateBody(&def);
    RestoreMass();
}

// Each Detach takes the collider out of the list, which ends the loop. It has to come before
// DestroyBody, which frees the fixtures that colliders still point to.
Body::~Body()
{
    while (!colliders_.empty()) colliders_.back()->Detach();
    std::erase(physics_.bodies_, this);
    physics_.simulation_->world.DestroyBody(body_);
}

void Body::Describe(Fields& fields)
{
    bool fixed = isFixed();
    float mass = mass_, drag = damping(), gravity = gravityScale();
    fields("Fixed", fixed, false)("Mass", mass, 1.f)("Damping", drag, 0.f)("GravityScale", gravity, 1.f);
    SetFixed(fixed);
    SetMass(mass);
    SetDamping(drag);
    SetGravityScale(gravity);
}

void Body::OnEnable()
{
    active_ = true;
    physics_.bodies_.push_back(this);
    FollowObject();
    body_->SetEnabled(simulated_);
}

void Body::OnDisable()
{
    active_ = false;
    std::erase(physics_.bodies_, this);
    body_->SetEnabled(false);
}

void Body::SetSimulated(bool simulated)
{
    simulated_ = simulated;
    FollowObject();
    body_->SetEnabled(simulated_ && active_);
}

bool Body::isFixed() const { return body_->GetType() == b2_staticBody; }
void Body::SetFixed(bool fixed)
{
    body_->SetType(fixed ? b2_staticBody : b2_dynamicBody);
    // Changing the type makes Box2D compute the mass anew.
    RestoreMass();
}

Vec2 Body::position() const
{
    const Vec2 shown = object().worldPosition();
    return shown == shown_ ? From(body_->GetPosition()) : shown;
}

void Body::SetPosition(Vec2 position)
{
    Checked(position, "position");
    object().SetWorldPosition(position);
    FollowObject();
}

Vec2 Body::velocity() const { return From(body_->GetLinearVelocity()); }
void Body::SetVelocity(Vec2 velocity) { body_->SetLinearVelocity(Checked(velocity, "velocity")); }
float Body::damping() const { return body_->GetLinearDamping(); }
void Body::SetDamping(float damping) { body_->SetLinearDamping(damping); }
float Body::gravityScale() const { return body_->GetGravityScale(); }
void Body::SetGravityScale(float scale) { body_->SetGravityScale(scale); }
// Acts in the next step only, since Box2D clears forces after each one. An impulse changes the
// velocity at once, by 3 for an impulse of 6 on a mass of 2.
void Body::AddForce(Vec2 force) { body_->ApplyForceToCenter(Checked(force, "force"), true); }
void Body::AddImpulse(Vec2 impulse) { body_->ApplyLinearImpulseToCenter(Checked(impulse, "impulse"), true); }

void Body::SetMass(float mass)
{
    if (!(mass > 0) || !std::isfinite(mass)) throw ArgumentOutOfRangeError("mass");
    mass_ = mass;
    RestoreMass();
}

/// Box2D computes the mass again from the shapes whenever they change.
void Body::RestoreMass()
{
    // The centre of mass stays at the object's place wherever the colliders are. No inertia is
    // needed, as the rotation is fixed.
    const b2MassData mass{mass_, {0, 0}, 0};
    body_->SetMassData(&mass);
}

bool Body::couldPassWalls() const
{
    constexpr float kFast = 0.3f / Physics::kStep; // less than the radius of any fighter in a step
    return body_->GetLinearVelocity().LengthSquared() > kFast * kFast &&
           !std::ranges::all_of(colliders_, &Collider::isTrigger);
}

void Body::FollowObject()
{
    const Vec2 place = object().worldPosition();
    // A place that differs from the one last shown was set from outside. Without this test the
    // glide between steps would be fed back into the body. A place that isn't finite is not passed
    // on.
    if (place != shown_ && std::isfinite(place.x) && std::isfinite(place.y)) {
        shown_ = place;
        body_->SetTransform(To(place), 0);
    }
    for (Collider* collider : colliders_) collider->FollowObject();
}

/// Between two steps the object glides on, so that it moves smoothly at any rate of frames.
void Body::MoveObject(float secondsSinceStep)
{
    if (!simulated_ || isFixed()) return;
    ShowAt(From(body_->GetPosition()) + velocity() * secondsSinceStep + shownAside);
}

void Body::ShowAt(Vec2 place)
{
    object().SetWorldPosition(place);
    // Read back rather than copied: the way through the parents' transforms may round it, and
    // FollowObject compares exactly.
    shown_ = object().worldPosition();
}

Collider::~Collider() { Detach(); }

void Collider::Describe(Fields& fields)
{
    std::string layer = physics().LayerName(layer_);
    fields("Layer", layer)("Trigger", trigger_, false);
    layer_ = physics().GetLayer(layer);
}

void Collider::OnEnable()
{
    for (const Object* place = &object(); place && !body_; place = place->parent()) body_ = place->get<Body>();
    if (!body_) throw InvalidOperationError("The collider of " + object().name() + " has no body");
    body_->colliders_.push_back(this);
    MakeShapes();
}

void Collider::OnDisable() { Detach(); }

// May come twice, since OnDisable and the destructors of Collider and Body all call it; the second
// call does nothing. body_ is cleared last because the steps before need it.
void Collider::Detach()
{
    if (!body_) return;
    RemoveShapes();
    std::erase(body_->colliders_, this);
    body_->physics_.Forget(*this);
    body_ = nullptr;
}

void Collider::AddShape(const b2Shape& shape)
{
    b2FixtureDef def;
    def.shape = &shape;
    def.friction = 0; // crowds slide past each other and along the walls
    def.isSensor = trigger_;
    def.userData.pointer = reinterpret_cast<uintptr_t>(this);
    fixtures_.push_back(body_->body_->CreateFixture(&def));
}

void Collider::RemoveShapes()
{
    for (b2Fixture* fixture : fixtures_) body_->body_->DestroyFixture(fixture);
    fixtures_.clear();
    body_->RestoreMass();
}

void Collider::SetLayer(int layer)
{
    if (size_t(layer) >= physics().layers_.size()) throw ArgumentOutOfRangeError("layer");
    layer_ = layer;
    // Box2D asks ShouldCollide when a pair is made; this has it ask again for pairs that exist.
    for (b2Fixture* fixture : fixtures_) fixture->Refilter();
}

void Collider::SetTrigger(bool trigger)
{
    trigger_ = trigger;
    for (b2Fixture* fixture : fixtures_) fixture->SetSensor(trigger);
}

void CircleCollider::Describe(Fields& fields)
{
    Collider::Describe(fields);
    fields("Radius", radius_)("Offset", offset_, Vec2());
}

void CircleCollider::MakeShapes()
{
    b2CircleShape circle;
    circle.m_radius = radius_;
    // Offset and radius are in world units: the object's scale and rotation don't affect them,
    // unlike the corners of a polygon.
    circle.m_p = To(object().worldPosition() - body()->object().worldPosition() + offset_);
    AddShape(circle);
}

/// Keeps the contacts, which a new shape would lose.
void CircleCollider::SetRadius(float radius)
{
    if (!(radius >= 0) || !std::isfinite(radius)) throw ArgumentOutOfRangeError("radius");
    radius_ = radius;
    for (b2Fixture* fixture : fixtures()) {
        fixture->GetShape()->m_radius = radius;
        b2Body& body = *fixture->GetBody();
        body.SetTransform(body.GetPosition(), 0); // so that Box2D sees the new size
    }
}

void PolygonCollider::Describe(Fields& fields)
{
    Collider::Describe(fields);
    std::vector<Path> paths = paths_;
    fields("Paths", paths);
    for (size_t i = 0; i < paths.size() && fields.isReading(); ++i)
        if (const std::string fault = FaultOf(paths[i]); !fault.empty())
            fields.Fail("Paths[" + std::to_string(i) + "] " + fault);
    SetPaths(std::move(paths));
}

void PolygonCollider::SetPaths(std::vector<Path> paths)
{
    // All outlines are checked before one is taken over, so a failure keeps the old ones.
    for (const Path& path : paths)
        if (const std::string fault = FaultOf(path); !fault.empty()) throw ArgumentError("The outline " + fault);
    paths_ = std::move(paths);
    if (!body()) return;
    RemoveShapes();
    MakeShapes();
}

void PolygonCollider::MakeShapes()
{
    // Written down even if an outline is skipped below, so that FollowObject builds again only
    // after the place has changed.
    built_ = fromBody();
    for (Path path : paths_) {
        for (Vec2& corner : path) corner = built_(corner);
        if (!FaultOf(path).empty()) continue; // the object is scaled to nothing for now
        path = Simplified(std::move(path));
        std::vector<b2Vec2> corners;
        for (const Vec2 corner : path) corners.push_back(To(corner));
        // Convex outlines with few corners become solid polygons. Others, such as an L with its
        // one turn to the right, become a loop of edges without an inside, which wards off from
        // the outside thanks to the counter-clockwise order.
        if (path.size() <= b2_maxPolygonVertices && IsConvex(path)) {
            b2PolygonShape polygon;
            polygon.Set(corners.data(), int(corners.size()));
            AddShape(polygon);
        } else {
            b2ChainShape chain;
            chain.CreateLoop(corners.data(), int(corners.size()));
            AddShape(chain);
        }
    }
}

// The Box2D bodies have angle 0 and no scale, so only the origin is taken off; rotation, scale and
// mirroring go into the corners.
Affine PolygonCollider::fromBody() const
{
    Affine place = object().toWorld();
    const Vec2 origin = body()->object().worldPosition();
    place.tx -= origin.x;
    place.ty -= origin.y;
    return place;
}

void PolygonCollider::FollowObject()
{
    const Affine now = fromBody();
    // Rounding while the body moves must not count as a change: new shapes lose their contacts,
    // and the same touch would be told again.
    const auto differ = [](float a, float b) { return std::abs(a - b) > 1e-4f; };
    if (!differ(now.a, built_.a) && !differ(now.b, built_.b) && !differ(now.c, built_.c) && !differ(now.d, built_.d) &&
        !differ(now.tx, built_.tx) && !differ(now.ty, built_.ty))
        return;
    RemoveShapes();
    MakeShapes();
}

} // namespace host
