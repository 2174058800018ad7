// Object reference: remembers an object of the scene without keeping it alive.
#pragma once

#include <cstdint>
#include <vector>

namespace host {

class Object;

/// Empty once the object is gone. As cheap to copy as a pointer.
class ObjectRef {
public:
    ObjectRef() = default;
    ObjectRef(const Object* object);
    ObjectRef(const Object& object) : ObjectRef(&object) {}
    Object* get() const
    {
        const Slot& slot = slots_[slot_];
        return slot.generation == generation_ ? slot.object : nullptr;
    }
    explicit operator bool() const { return get() != nullptr; }
    Object* operator->() const { return get(); }
    Object& operator*() const { return *get(); }

private:
    friend class Object;

    /// Where a living object is. A slot is used again with a new generation, so old references stay empty.
    struct Slot {
        Object* object;
        uint32_t generation;
    };
    static inline std::vector<Slot> slots_{Slot{}}; // the first one is nobody's

    uint32_t slot_ = 0;
    uint32_t generation_ = 0;
};

} // namespace host
