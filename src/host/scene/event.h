// Event: calls everything that listens to it.
#pragma once

#include "host/scene/object.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace host {

/// Listeners end with their objects; nothing has to remove them.
template <class... News>
class Event {
public:
    using Call = std::function<void(News...)>;

    void Listen(const Object& owner, Call call)
    {
        ForgetTheDead();
        listeners_.push_back({owner, std::move(call)});
    }

    /// A listener that is added meanwhile is first called the next time.
    void Raise(News... news)
    {
        ForgetTheDead();
        const std::vector<Listener> listeners = listeners_;
        for (const Listener& listener : listeners)
            if (listener.isAlive()) listener.call(news...);
    }

private:
    struct Listener {
        ObjectRef owner;
        Call call;
        bool isAlive() const { return owner && !owner->isDestroyed(); }
    };
    void ForgetTheDead()
    {
        std::erase_if(listeners_, [](const Listener& listener) { return !listener.isAlive(); });
    }

    std::vector<Listener> listeners_;
};

} // namespace host
