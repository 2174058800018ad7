// Service: how the parts of the host find each other.
#pragma once

#include "host/errors.h"

#include <typeinfo>

namespace host {

/// There is one at a time, found from everywhere: the last one made. The engine makes them all; a test makes those
/// that it needs.
template <class T>
class Service {
public:
    Service(const Service&) = delete;
    Service& operator=(const Service&) = delete;

    static T& current()
    {
        if (!current_) throw InvalidOperationError(std::string("no living ") + typeid(T).name());
        return static_cast<T&>(*current_);
    }
    static bool exists() { return current_ != nullptr; }

protected:
    Service() : former_(current_) { current_ = this; }
    ~Service() { current_ = former_; }

private:
    Service* former_;
    static inline Service* current_ = nullptr;
};

} // namespace host
