// Physics: bodies that walk, push and touch each other in the plane of the world.
#pragma once

#include "host/scene/behaviour.h"
#include "host/service.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class b2Body;
class b2Fixture;
class b2Shape;

namespace host {

class Body;
class Collider;

/// A set of collision layers, one bit each.
using LayerMask = uint32_t;

struct RayHit {
    Collider* collider;
    Vec2 point;
};

/// Called on the object of the collider and on that of its body, after the physics step in which the touch began.
struct IContact {
    virtual void OnContact(Collider& own, Collider& other) = 0;

protected:
    ~IContact() = default;
};

class Physics : public Service<Physics> {
public:
    static constexpr float kStep = 1 / 60.f;

    Physics();
    ~Physics();

    Vec2 gravity() const;

    /// The game names its layers before it makes the first collider. They touch nothing until LetTouch says so.
    void SetLayers(std::vector<std::string> names);
    void LetTouch(int layer, LayerMask others);
    int GetLayer(std::string_view name) const; ///< throws when there is none
    const std::string& LayerName(int layer) const { return layers_[size_t(layer)].name; }

    /// The nearest collider on the way. A ray that begins inside one doesn't hit it.
    std::optional<RayHit> CastRay(Vec2 from, Vec2 to, LayerMask layers, const Body* ignored = nullptr) const;

    /// Takes as many whole steps as fit into the time that has passed, each after `beforeStep`; then the contacts.
    void Advance(float seconds, const std::function<void(float seconds)>& beforeStep);

private:
    friend class Body;
    friend class Collider;
    struct Simulation;
    struct Layer {
        std::string name;
        LayerMask touches;
    };
    struct Contact { // both nullptr once one of them is gone
        Collider* a;
        Collider* b;
    };

    void DeliverContacts();
    void Forget(const Collider& collider);

    std::unique_ptr<Simulation> simulation_;
    std::vector<Layer> layers_;
    std::vector<Body*> bodies_;
    std::vector<Contact> contacts_;
    double rest_ = 0; // seconds not yet simulated
};

inline Physics& physics() { return Physics::current(); }

/// Moves its object, and follows when something else moves that. Bodies never turn.
class Body final : public Behaviour {
public:
    Body();
    ~Body() override;
    void Describe(Fields& fields) override;

    Vec2 position() const;
    void SetPosition(Vec2 position);
    Vec2 velocity() const;
    void SetVelocity(Vec2 velocity);
    float mass() const { return mass_; }
    void SetMass(float mass);
    float damping() const;
    void SetDamping(float damping); ///< the part of its speed that it loses in a second
    float gravityScale() const;
    void SetGravityScale(float scale);

    void AddForce(Vec2 force);     ///< for the coming step
    void AddImpulse(Vec2 impulse); ///< at once; the lighter the body, the faster it goes

    /// A fixed one is never pushed: walls and strongholds.
    bool isFixed() const;
    void SetFixed(bool fixed);
    /// One that isn't simulated stands still and touches nothing.
    void SetSimulated(bool simulated);

    Vec2 shownAside;         ///< how far its object stands from the body
    void ShowAt(Vec2 place); ///< moves the object alone, until the next step

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Physics;
    friend class Collider;
    bool couldPassWalls() const;
    void FollowObject();
    void MoveObject(float secondsSinceStep);
    void RestoreMass();

    Physics& physics_;
    b2Body* body_;
    std::vector<Collider*> colliders_;
    float mass_ = 1;
    bool simulated_ = true;
    bool active_ = false; // between OnEnable and OnDisable
    Vec2 shown_;          // where the body last left or found its object
};

/// A shape of the nearest body on its object or above it.
class Collider : public Behaviour {
public:
    ~Collider() override;
    void Describe(Fields& fields) override;

    Body* body() const { return body_; }
    int layer() const { return layer_; }
    void SetLayer(int layer);
    /// A trigger reports contacts but pushes nothing.
    bool isTrigger() const { return trigger_; }
    void SetTrigger(bool trigger);

    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual void MakeShapes() = 0;
    void AddShape(const b2Shape& shape);
    void RemoveShapes();
    std::span<b2Fixture* const> fixtures() const { return fixtures_; }

private:
    friend class Body;
    virtual void FollowObject() {}
    void Detach();

    Body* body_ = nullptr; // while the collider is enabled
    std::vector<b2Fixture*> fixtures_;
    int layer_ = 0;
    bool trigger_ = false;
};

/// Its radius and offset are in world units, whatever the scale of the object.
class CircleCollider final : public Collider {
public:
    void Describe(Fields& fields) override;
    float radius() const { return radius_; }
    void SetRadius(float radius);

private:
    void MakeShapes() override;

    float radius_ = 0.5f;
    Vec2 offset_;
};

/// One or several closed outlines in the local points of the object. Moves and mirrors with it.
class PolygonCollider final : public Collider {
public:
    using Path = std::vector<Vec2>;

    void Describe(Fields& fields) override;
    std::span<const Path> paths() const { return paths_; }
    /// Throws when a path has too few corners, no area, or crosses itself.
    void SetPaths(std::vector<Path> paths);

private:
    void MakeShapes() override;
    void FollowObject() override;
    Affine fromBody() const;

    std::vector<Path> paths_;
    Affine built_; // fromBody() when the shapes were made
};

} // namespace host
