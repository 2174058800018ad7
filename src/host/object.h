// The scene: a tree of objects, each with a place and behaviours.
#pragma once

#include "host/math.h"
#include "host/object_ref.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace host {

class Behaviour;
class Object;

/// Children draw after their parent and in their order. World objects have a plain position; interface objects have a
/// rectangle too, held by anchors (fractions of the parent's rectangle) and offsets from them.
class Object final : public std::enable_shared_from_this<Object> {
public:
    static Object& Create(std::string name, Object* parent = nullptr);
    ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    const std::string& name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }

    // The tree
    Object* parent() const { return parent_; }
    std::span<const std::shared_ptr<Object>> children() const { return children_; }
    /// Keeps the local placement. nullptr: the root of the scene.
    void SetParent(Object* parent);
    int siblingIndex() const;
    void SetSiblingIndex(int index);
    void SetLastSibling();
    bool isChildOf(const Object& ancestor) const;

    /// Its own switch; an object shows and runs only when all its ancestors are active too.
    bool isActive() const { return active_; }
    bool isActiveInHierarchy() const { return activeInHierarchy_; }
    void SetActive(bool active);

    /// The object stays whole until the end of the frame, but its tweens, delayed calls and tasks end at once.
    void Destroy();
    void DestroyChildren();
    bool isDestroyed() const { return destroyed_; }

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
    void Remove(Behaviour& behaviour);
    std::span<const std::unique_ptr<Behaviour>> behaviours() const { return behaviours_; }

    /// The first on this object, or nullptr.
    template <class T>
    T* get() const;
    /// All on this object, in the order in which they were added.
    template <class T>
    std::vector<T*> getAll() const;
    /// The first on this object or below it, depth first, sleeping ones included; or nullptr.
    template <class T>
    T* find() const;
    template <class T>
    std::vector<T*> findAll() const;
    /// The nearest descendant with this name, or "Name/Name" for one inside another; or nullptr.
    Object* findChild(std::string_view path) const;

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
    Vec2 toLocal(Vec2 worldPoint) const { return toWorld().inverse()(worldPoint); }

    // The rectangle of an interface object
    bool hasRect() const { return hasRect_; }
    void MakeRect() { hasRect_ = true; }
    Vec2 anchorMin() const { return anchorMin_; }
    Vec2 anchorMax() const { return anchorMax_; }
    void SetAnchors(Vec2 min, Vec2 max);
    Vec2 pivot() const { return pivot_; }
    void SetPivot(Vec2 pivot);
    Vec2 anchoredPosition() const { return anchoredPosition_; } ///< of the pivot, from its place between the anchors
    void SetAnchoredPosition(Vec2 position);
    Vec2 sizeDelta() const { return sizeDelta_; } ///< the size, less the distance between the anchors
    void SetSizeDelta(Vec2 delta);
    Vec2 offsetMin() const; ///< lower left corner, from the lower left anchor
    Vec2 offsetMax() const;
    void SetOffsets(Vec2 min, Vec2 max);
    Rect rect() const; ///< in local points
    Rect worldRect() const; ///< the upright rectangle around its corners

private:
    friend class Scene;
    explicit Object(std::string name);
    void Moved();
    void RefreshActive();

    std::string name_;
    Object* parent_ = nullptr;
    std::vector<std::shared_ptr<Object>> children_;
    std::vector<std::unique_ptr<Behaviour>> behaviours_;
    bool active_ = true;
    bool activeInHierarchy_ = false;
    bool destroyed_ = false;
    bool hasRect_ = false;

    Vec2 anchoredPosition_; // the position of an object without a rectangle
    float rotation_ = 0;
    Vec2 scale_{1, 1};
    Vec2 anchorMin_{0.5f, 0.5f};
    Vec2 anchorMax_{0.5f, 0.5f};
    Vec2 pivot_{0.5f, 0.5f};
    Vec2 sizeDelta_;
    mutable Affine toWorld_;
    mutable bool toWorldKnown_ = false;
};

} // namespace host

#include "host/behaviour.h"
