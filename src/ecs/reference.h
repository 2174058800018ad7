// Entity reference: points at an entity without keeping it alive.
#pragma once

#include <cstdint>
#include <functional>

namespace ecs {

/// Kept in components, views and closures. Empty once the entity is gone, even when its object is reused for another by
/// then.
template <class E>
class Ref {
public:
    Ref() = default;
    Ref(E* entity) : entity_(entity), id_(entity && entity->isEnabled() && entity->hasId() ? entity->id() : -1) {}
    Ref(E& entity) : Ref(&entity) {}

    int64_t id() const { return id_; }
    E* get() const
    {
        return id_ >= 0 && entity_->isEnabled() && entity_->hasId() && entity_->id() == id_ ? entity_ : nullptr;
    }
    E* operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }

    /// Two empty ones are not equal: they name nobody.
    friend bool operator==(const Ref& a, const Ref& b) { return a.id_ >= 0 && a.id_ == b.id_; }
    friend bool operator==(const Ref& a, const E& b) { return a.id_ >= 0 && b.hasId() && b.id() == a.id_; }

private:
    E* entity_ = nullptr;
    int64_t id_ = -1;
};

} // namespace ecs

template <class E>
struct std::hash<ecs::Ref<E>> {
    size_t operator()(const ecs::Ref<E>& ref) const { return std::hash<int64_t>()(ref.id()); }
};
