// Remembers an object of the scene without keeping it.
#pragma once

#include <cstdint>

namespace host {

class Object;

/// Empty once the object is gone. As cheap to copy as a pointer.
class ObjectRef {
public:
    ObjectRef() = default;
    ObjectRef(const Object* object);
    ObjectRef(const Object& object) : ObjectRef(&object) {}
    Object* get() const;
    explicit operator bool() const { return get() != nullptr; }
    Object* operator->() const { return get(); }
    Object& operator*() const { return *get(); }
    bool operator==(const ObjectRef& o) const { return get() == o.get(); }

private:
    uint32_t slot_ = 0;
    uint32_t generation_ = 0;
};

} // namespace host
