// News for whoever wants to hear them.
#pragma once

#include "host/object.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace host {

/// Listeners end with their objects, without a line of clean-up.
template <class... News>
class Event {
public:
    using Call = std::function<void(News...)>;

    void Listen(const Object& owner, Call call) { listeners_.push_back({owner, std::move(call)}); }

    /// Whoever begins to listen meanwhile hears of the next time.
    void Raise(News... news)
    {
        std::erase_if(listeners_, [](const Listener& l) { return !l.owner || l.owner->isDestroyed(); });
        const std::vector<Listener> listeners = listeners_;
        for (const Listener& listener : listeners)
            if (listener.owner && !listener.owner->isDestroyed()) listener.call(news...);
    }

private:
    struct Listener {
        ObjectRef owner;
        Call call;
    };
    std::vector<Listener> listeners_;
};

} // namespace host
