// Event: news for whoever wants to hear them.
#pragma once

#include "host/scene/object.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace host {

/// Listeners end with their objects, without a line of clean-up.
template <class... News>
class Event {
public:
    using Call = std::function<void(News...)>;

    void Listen(const Object& owner, Call call)
    {
        ForgetTheDead();
        listeners_.push_back({owner, std::move(call)});
    }

    /// Whoever begins to listen meanwhile hears of the next time.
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
