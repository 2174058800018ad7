// Objects: they form the tree of the scene. Each has a place and behaviours.
#pragma once

#include "host/math.h"
#include "host/scene/object_ref.h"

#include <array>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace host {

class Behaviour;
class Object;

/// How an object gets its size, and how a group uses it (see layout.h).
struct Sizing {
    bool fitWidth = false;  ///< as wide as its content wants
    bool fitHeight = false; ///< as high as its content wants at its width
    bool free = false;      ///< keeps its own place inside a group
    float grow = 0;         ///< its share of the space that is left along a row or column
    Vec2 min = {};          ///< never smaller, where it fits or grows
    bool operator==(const Sizing&) const = default;
};

/// Children draw after their parent and in their order. Every object has a rectangle, held by anchors (fractions of the
/// parent's rectangle) and offsets from them; for most objects in the world, it is only a point.
class Object final {
public:
    /// Below the parent, or at the top of the scene.
    static Object& Create(std::string name, Object* parent = nullptr);
    /// Stays outside the scene, and inactive, with everything below it, until AddChild gives it a parent.
    explicit Object(std::string name);
    ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    const std::string& name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    /// The names from the top of the scene down to here: "Canvas/Shop/Close".
    std::string path() const;

    // The tree
    Object* parent() const { return parent_; } ///< nullptr only for the scene's root
    std::span<const std::unique_ptr<Object>> children() const { return children_; }
    Object& AddChild(std::unique_ptr<Object> child);
    /// Keeps the local placement. nullptr: the top of the scene. A child that leaves a parent about to be destroyed
    /// lives on.
    void SetParent(Object* parent);
    int siblingIndex() const;
    void SetSiblingIndex(int index);
    void SetLastSibling() { SetSiblingIndex(-1); }
    bool IsChildOf(const Object& ancestor) const; ///< at any depth

    /// Its own switch; an object shows and runs only when all its ancestors are active too.
    bool isActive() const { return active_; }
    bool isActiveInHierarchy() const { return activeInHierarchy_; }
    void SetActive(bool active);

    /// The object stays whole until the end of the frame, but its tweens, delayed calls and tasks end at once.
    void Destroy();
    void DestroyChildren();
    /// Whether it, or something above it, was asked to be destroyed.
    bool isDestroyed() const;

    // Behaviours. T may be a behaviour or an interface that behaviours implement.
    template <class T, class... Args>
    T& Add(Args&&... args)
    {
        auto behaviour = std::make_unique<T>(std::forward<Args>(args)...);
        T& result = *behaviour;
        Attach(std::move(behaviour));
        return result;
    }
    Behaviour& Attach(std::unique_ptr<Behaviour> behaviour);
    /// Ends it at once; its memory stays until the end of the frame, so a behaviour may remove itself.
    void Remove(Behaviour& behaviour);
    std::span<const std::unique_ptr<Behaviour>> behaviours() const { return behaviours_; }

    /// The first on this object, or nullptr.
    template <class T>
    T* get() const;
    /// All behaviours of this type on this object, in the order in which they were added.
    template <class T>
    std::vector<T*> getAll() const;
    /// The first on this object or below it, depth first, inactive ones included; or nullptr.
    template <class T>
    T* find() const;
    template <class T>
    std::vector<T*> findAll() const;
    /// The nearest descendant with this name, or "Name/Name" for one inside another; or nullptr.
    Object* FindChild(std::string_view path) const;
    /// The same for one that must be there, or for a behaviour of it: throws when it is missing.
    Object& GetChild(std::string_view path) const;
    template <class T>
    T& GetChild(std::string_view path) const;

    // Placement in the parent
    Vec2 position() const; ///< of the pivot, from the parent's pivot
    void SetPosition(Vec2 position);
    float rotation() const { return rotation_; } ///< degrees, counter-clockwise
    void SetRotation(float degrees);
    Vec2 scale() const { return scale_; }
    void SetScale(Vec2 scale);
    void SetScale(float scale) { SetScale({scale, scale}); }

    Vec2 worldPosition() const;
    void SetWorldPosition(Vec2 position);
    const Affine& toWorld() const; ///< from local points (the pivot is the origin) to the scene
    Vec2 ToLocal(Vec2 worldPoint) const { return toWorld().inverse()(worldPoint); }

    // The rectangle
    void SetAnchors(Vec2 min, Vec2 max);
    Vec2 pivot() const { return pivot_; }
    void SetPivot(Vec2 pivot);
    Vec2 anchoredPosition() const { return anchoredPosition_; } ///< of the pivot, from its place between the anchors
    void SetAnchoredPosition(Vec2 position);
    Vec2 sizeDelta() const { return sizeDelta_; } ///< the size, less the distance between the anchors
    void SetSizeDelta(Vec2 delta);
    Vec2 offsetMin() const { return anchoredPosition_ - sizeDelta_ * pivot_; } ///< lower left corner, from its anchor
    Vec2 offsetMax() const { return offsetMin() + sizeDelta_; }                ///< upper right corner, from its anchor
    void SetOffsets(Vec2 min, Vec2 max);
    Vec2 size() const;
    void SetSize(Vec2 size); ///< keeps the anchors
    const Sizing& sizing() const { return sizing_; }
    void SetSizing(const Sizing& sizing);
    /// What it contains has another size now: it and its groups are laid out again before the next picture.
    void NeedLayout();

    Rect rect() const;                        ///< in local points
    std::array<Vec2, 4> worldCorners() const; ///< lower left, upper left, upper right, lower right
    Rect worldRect() const;                   ///< the upright rectangle around them

    /// World objects draw by this number, across the tree; equal ones in the order of the tree. Interface objects keep
    /// to the tree.
    int drawOrder() const { return drawOrder_; }
    void SetDrawOrder(int order) { drawOrder_ = order; }

private:
    friend class Behaviour;
    friend class ObjectRef;
    friend class Scene;

    void Place() const;
    void Moved();
    void Resized();
    void Arrange(bool placedByGroup);
    void RefreshActive();
    void SwitchBelow(bool active, std::vector<Behaviour*>& switched);
    void CollectBehaviours(std::vector<Behaviour*>& all) const;
    std::unique_ptr<Object> Release(Object& child);
    [[noreturn]] void FailChild(std::string_view child, const std::type_info* needed = nullptr) const;

    std::string name_;
    Object* parent_ = nullptr;
    std::vector<std::unique_ptr<Object>> children_;
    std::vector<std::unique_ptr<Behaviour>> behaviours_;
    uint32_t slot_;
    int drawOrder_ = 0;
    bool active_ = true;
    bool activeInHierarchy_ = false;
    bool destroyed_ = false;
    bool needsLayout_ = true; // it or something below it; then its active ancestors do, too

    Vec2 anchoredPosition_;
    float rotation_ = 0;
    Vec2 scale_{1, 1};
    Vec2 anchorMin_{0.5f, 0.5f};
    Vec2 anchorMax_{0.5f, 0.5f};
    Vec2 pivot_{0.5f, 0.5f};
    Vec2 sizeDelta_;
    Sizing sizing_;

    // Valid until something moves. When a child's values are valid, so are its parent's.
    mutable bool placed_ = false;
    mutable Vec2 size_;
    mutable Affine toWorld_;
};

} // namespace host

#include "host/scene/behaviour.h"
