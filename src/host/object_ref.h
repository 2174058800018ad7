// Remembers an object of the scene without keeping it.
#pragma once

#include <memory>

namespace host {

class Object;

/// Empty once the object is gone.
class ObjectRef {
public:
    ObjectRef() = default;
    ObjectRef(Object* object);
    ObjectRef(Object& object) : ObjectRef(&object) {}
    Object* get() const { return object_.lock().get(); }
    explicit operator bool() const { return !object_.expired(); }
    Object* operator->() const { return get(); }
    bool operator==(const ObjectRef& o) const { return get() == o.get(); }

private:
    std::weak_ptr<Object> object_;
};

} // namespace host
