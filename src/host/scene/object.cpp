/*
 * Keeps the tree of objects: ownership, activity, lookup by name and placement. Each object
 * occupies a slot in a shared table, whose generation ties a reference to the object it was made
 * for. Placement is lazy: setters clear a flag downwards through Moved, and Place computes size
 * and matrix, parents first, when they are asked for. The layout mark travels the other way, up to
 * the root. A whole branch changes its activity before its behaviours are called, and Destroy only
 * marks and queues, so these calls may change the tree.
 */
#include "host/scene/object.h"

#include "host/errors.h"
#include "host/guard.h"
#include "host/scene/scene.h"

#include <algorithm>

namespace host {
namespace {

std::vector<uint32_t> freeSlots;

constexpr Vec2 Mix(Vec2 min, Vec2 max, Vec2 t) { return min + (max - min) * t; }

} // namespace

ObjectRef::ObjectRef(const Object* object)
{
    if (!object) return;
    slot_ = object->slot_;
    generation_ = slots_[slot_].generation;
}

Object::Object(std::string name) : name_(std::move(name))
{
    auto& slots = ObjectRef::slots_;
    if (freeSlots.empty()) {
        // With three slots and none free, index 3 is noted first and then the table grows to four.
        freeSlots.push_back(uint32_t(slots.size()));
        slots.emplace_back();
    }
    slot_ = freeSlots.back();
    freeSlots.pop_back();
    slots[slot_].object = this;
}

Object::~Object()
{
    ObjectRef::Slot& slot = ObjectRef::slots_[slot_];
    slot.object = nullptr;
    // The slot will be used again; the new generation keeps older references from matching its
    // next object.
    ++slot.generation;
    freeSlots.push_back(slot_);
}

Object& Object::Create(std::string name, Object* parent)
{
    return (parent ? *parent : scene().root()).AddChild(std::make_unique<Object>(std::move(name)));
}

// The root's name is left out: a child of the root gives "A", and a child of that "A/B".
std::string Object::path() const { return parent_ && parent_->parent_ ? parent_->path() + "/" + name_ : name_; }

// The tree

Object& Object::AddChild(std::unique_ptr<Object> child)
{
    Object& added = *child;
    children_.push_back(std::move(child));
    added.parent_ = this;
    added.Moved();
    added.NeedLayout();
    added.RefreshActive();
    return added;
}

// The child must be in children_. Its parent_ still names the old parent afterwards, until
// AddChild sets the new one.
std::unique_ptr<Object> Object::Release(Object& child)
{
    const auto place = std::ranges::find(children_, &child, &std::unique_ptr<Object>::get);
    std::unique_ptr<Object> released = std::move(*place);
    children_.erase(place);
    NeedLayout();
    return released;
}

void Object::SetParent(Object* parent)
{
    if (!parent) parent = &scene().root();
    if (parent == parent_) return SetLastSibling();
    // Below itself the object would form a ring cut off from the root. This is checked before
    // Release, so a refused call changes nothing.
    if (!parent_ || parent == this || parent->IsChildOf(*this)) throw ArgumentError("parent");
    parent->AddChild(parent_->Release(*this));
}

int Object::siblingIndex() const
{
    if (!parent_) return 0;
    return int(std::ranges::find(parent_->children_, this, &std::unique_ptr<Object>::get) - parent_->children_.begin());
}

void Object::SetSiblingIndex(int index)
{
    if (!parent_) return;
    auto& siblings = parent_->children_;
    const int last = int(siblings.size()) - 1;
    const int from = siblingIndex();
    const int to = index < 0 ? last : std::min(index, last);
    if (from == to) return;
    const auto at = siblings.begin();
    // With A B C D, going from 1 to 3 gives A C D B, and from 3 to 1 gives A D B C; the others
    // keep their order.
    if (from < to)
        std::rotate(at + from, at + from + 1, at + to + 1);
    else
        std::rotate(at + to, at + from, at + from + 1);
    parent_->NeedLayout();
}

bool Object::IsChildOf(const Object& ancestor) const
{
    for (const Object* object = parent_; object; object = object->parent_)
        if (object == &ancestor) return true;
    return false;
}

// Life

void Object::SetActive(bool active)
{
    if (active == active_) return;
    active_ = active;
    if (parent_) parent_->NeedLayout();
    RefreshActive();
}

void Object::SwitchBelow(bool active, std::vector<Behaviour*>& switched)
{
    activeInHierarchy_ = active;
    if (active) needsLayout_ = true;
    for (const auto& behaviour : behaviours_) switched.push_back(behaviour.get());
    // A child that is switched off itself stays off, with everything below it.
    for (const auto& child : children_)
        if (child->active_ && child->activeInHierarchy_ != active) child->SwitchBelow(active, switched);
}

void Object::CollectBehaviours(std::vector<Behaviour*>& all) const
{
    for (const auto& behaviour : behaviours_) all.push_back(behaviour.get());
    for (const auto& child : children_) child->CollectBehaviours(all);
}

void Object::RefreshActive()
{
    const bool active = active_ && parent_ && parent_->activeInHierarchy_;
    if (active == activeInHierarchy_) return;
    // The behaviours' calls may change the tree; what ends meanwhile stays in memory until the end of the frame.
    std::vector<Behaviour*> switched;
    SwitchBelow(active, switched);
    if (active) {
        // SwitchBelow has marked only this branch; this carries the mark to the ancestors.
        NeedLayout();
        // OnWake may ask where its object is.
        if (!std::ranges::all_of(switched, &Behaviour::woken_)) Guarded([this] { Arrange(false); });
        // A separate pass before Refresh, so that the whole branch is woken before the first
        // OnEnable.
        for (Behaviour* behaviour : switched) behaviour->Wake();
    }
    for (Behaviour* behaviour : switched) behaviour->Refresh();
}

void Object::Destroy()
{
    // An object is queued only once, and one without a parent, such as the root, not at all.
    if (destroyed_ || !parent_) return;
    destroyed_ = true;
    scene().ending_.push_back(this);
}

void Object::DestroyChildren()
{
    for (const auto& child : children_) child->Destroy();
}

bool Object::isDestroyed() const
{
    // Destroy marks only the top of a branch, so what lies below learns of its end from its
    // ancestors.
    for (const Object* object = this; object; object = object->parent_)
        if (object->destroyed_) return true;
    return false;
}

// Behaviours

Behaviour& Object::Attach(std::unique_ptr<Behaviour> behaviour)
{
    Behaviour& attached = *behaviour;
    behaviours_.push_back(std::move(behaviour));
    attached.object_ = this;
    if (parent_)
        if (const std::string missing = attached.FindChildren(); !missing.empty()) {
            behaviours_.pop_back();
            throw ArgumentError(path() + ": " + missing);
        }
    NeedLayout();
    attached.Wake();
    attached.Refresh();
    return attached;
}

void Object::Remove(Behaviour& behaviour)
{
    const auto place = std::ranges::find(behaviours_, &behaviour, &std::unique_ptr<Behaviour>::get);
    if (place == behaviours_.end()) return;
    // The scene keeps it in memory, so a behaviour may remove itself during its own call, and
    // pointers collected by RefreshActive or Tell stay valid.
    scene().removed_.push_back(std::move(*place));
    behaviours_.erase(place);
    NeedLayout();
    behaviour.End();
}

// Searches level by level, so the nearest match wins, at any depth. For "Panel/Label" a Panel
// without a Label somewhere below it is passed over and the search goes on. Inactive objects are
// found, too.
Object* Object::FindChild(std::string_view path) const
{
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    std::vector<const Object*> queue{this};
    for (size_t i = 0; i < queue.size(); ++i) {
        for (const auto& child : queue[i]->children_) {
            queue.push_back(child.get());
            if (child->name_ != name) continue;
            if (slash == path.npos) return child.get();
            if (Object* found = child->FindChild(path.substr(slash + 1))) return found;
        }
    }
    return nullptr;
}

Object& Object::GetChild(std::string_view path) const
{
    if (Object* child = FindChild(path)) return *child;
    FailChild(path);
}

// Placement

void Object::Place() const
{
    if (placed_) return;
    placed_ = true;
    Vec2 position = anchoredPosition_;
    size_ = sizeDelta_;
    if (parent_) {
        parent_->Place();
        const Vec2 outer = parent_->size_;
        // In a parent of 200 by 100 with its pivot in the middle, anchors from (0, 0) to (1, 0)
        // and a sizeDelta of (-20, 30) give a size of 180 by 30. With its own pivot in the middle,
        // it lies at (0, -50) plus anchoredPosition_.
        size_ += (anchorMax_ - anchorMin_) * outer;
        position += (Mix(anchorMin_, anchorMax_, pivot_) - parent_->pivot_) * outer;
    }
    toWorld_ = Affine::Make(position, rotation_, scale_);
    if (parent_) toWorld_ = parent_->toWorld_ * toWorld_;
}

void Object::Moved()
{
    // Place always places the parents first, so below an object that isn't placed nothing else is,
    // and the walk can stop here.
    if (!placed_) return;
    placed_ = false;
    for (const auto& child : children_) child->Moved();
}

/// Children that are held by different anchors have a new size, too.
void Object::Resized()
{
    Moved();
    NeedLayout();
    for (const auto& child : children_)
        if (child->anchorMin_ != child->anchorMax_) child->Resized();
}

void Object::NeedLayout()
{
    needsLayout_ = true;
    // Stops at the first marked ancestor, as those above it are marked already. The object's own
    // mark proves nothing, because SwitchBelow sets it without telling the parents.
    for (Object* object = parent_; object && !object->needsLayout_; object = object->parent_)
        object->needsLayout_ = true;
}

Vec2 Object::position() const
{
    if (!parent_) return anchoredPosition_;
    return anchoredPosition_ + (Mix(anchorMin_, anchorMax_, pivot_) - parent_->pivot_) * parent_->size();
}

void Object::SetPosition(Vec2 position) { SetAnchoredPosition(anchoredPosition_ + position - this->position()); }

void Object::SetRotation(float degrees)
{
    if (degrees == rotation_) return;
    rotation_ = degrees;
    Moved();
}

void Object::SetScale(Vec2 scale)
{
    if (scale == scale_) return;
    scale_ = scale;
    Moved();
}

Vec2 Object::worldPosition() const
{
    const Affine& world = toWorld();
    return {world.tx, world.ty};
}

void Object::SetWorldPosition(Vec2 position) { SetPosition(parent_ ? parent_->ToLocal(position) : position); }

const Affine& Object::toWorld() const
{
    Place();
    return toWorld_;
}

void Object::SetAnchors(Vec2 min, Vec2 max)
{
    if (min == anchorMin_ && max == anchorMax_) return;
    anchorMin_ = min;
    anchorMax_ = max;
    Resized();
}

void Object::SetPivot(Vec2 pivot)
{
    if (pivot == pivot_) return;
    pivot_ = pivot;
    Moved();
}

void Object::SetAnchoredPosition(Vec2 position)
{
    if (position == anchoredPosition_) return;
    anchoredPosition_ = position;
    Moved();
}

void Object::SetSizeDelta(Vec2 delta)
{
    if (delta == sizeDelta_) return;
    sizeDelta_ = delta;
    Resized();
}

void Object::SetOffsets(Vec2 min, Vec2 max)
{
    // Offsets count from the anchors: (10, 20) and (-10, -20) give a delta of (-20, -40), so an
    // object stretched over 200 by 100 becomes 180 by 60.
    SetSizeDelta(max - min);
    SetAnchoredPosition(Mix(min, max, pivot_));
}

Vec2 Object::size() const
{
    Place();
    return size_;
}

void Object::SetSize(Vec2 size)
{
    const Vec2 stretched = parent_ ? (anchorMax_ - anchorMin_) * parent_->size() : Vec2{};
    SetSizeDelta(size - stretched);
}

void Object::SetSizing(const Sizing& sizing)
{
    if (sizing == sizing_) return;
    sizing_ = sizing;
    NeedLayout();
}

Rect Object::rect() const
{
    const Vec2 size = this->size();
    // The pivot is the local origin: 100 by 40 with pivot (0.5, 0) begins at (-50, 0).
    return {-pivot_.x * size.x, -pivot_.y * size.y, size.x, size.y};
}

std::array<Vec2, 4> Object::worldCorners() const
{
    const Rect local = rect();
    const Affine& world = toWorld();
    return {world({local.x, local.y}), world({local.x, local.top()}), world({local.right(), local.top()}),
            world({local.right(), local.y})};
}

// The upright rectangle around all four corners, so a rotated object gets a larger one: a square
// of 100 turned by 45 degrees gives about 141.
Rect Object::worldRect() const
{
    const std::array<Vec2, 4> corners = worldCorners();
    Vec2 min = corners[0], max = min;
    for (Vec2 corner : corners) {
        min = {std::min(min.x, corner.x), std::min(min.y, corner.y)};
        max = {std::max(max.x, corner.x), std::max(max.y, corner.y)};
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

} // namespace host
